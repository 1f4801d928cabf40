import { expect, test } from 'vitest'
import { createApp, h, nextTick, resolveDirective, shallowRef, withDirectives } from 'vue'
import { I18nViewPlugin, type TranslatedText } from './I18nViewPlugin'

test('components translate with $t and with the directive, which writes plain text once', async () => {
  const value = shallowRef<TranslatedText>({ text: 'DIGITAL_COPY' })
  const app = createApp({
    render() {
      return [
        h('h1', this.$t('SEASON_INFO_NUMBER', { NUMBER: 2 })),
        withDirectives(h('p'), [[resolveDirective('translate')!, value.value]]),
      ]
    },
  }).use(I18nViewPlugin)
  const root = document.createElement('div')
  app.mount(root)
  expect(root.querySelector('h1')?.textContent).toBe('Saison 2')
  expect(root.querySelector('p')?.textContent).toBe('<b>Copie numérique</b> incluse')

  value.value = { text: 'OK' }
  await nextTick()
  expect(root.querySelector('p')?.textContent).toBe('<b>Copie numérique</b> incluse')
  app.unmount()
})
