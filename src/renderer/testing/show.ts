import { type App, createApp, nextTick, type VNodeChild } from 'vue'
import { onTestFinished } from 'vitest'
import { ElementsPlugin } from '@/renderer/components/elements/ElementsPlugin'
import { I18nViewPlugin } from '@/renderer/utils/i18n/I18nViewPlugin'
import '@/renderer/styles/global.css'

/**
 * Shows components as the window does, in its element "app" and with its styles, until the test ends. `render` runs
 * again when the reactive values that it reads change.
 */
export function show(render: () => VNodeChild, prepare?: (app: App) => void): HTMLElement {
  const root = document.createElement('div')
  root.id = 'app'
  root.className = 'win'
  document.body.append(root)
  const app = createApp({ render }).use(I18nViewPlugin).use(ElementsPlugin)
  prepare?.(app)
  app.mount(root)
  onTestFinished(async () => {
    app.unmount()
    root.remove()
    await nextTick()
  })
  return root
}
