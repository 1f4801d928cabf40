/*
 * Checks that a link inside a translated text goes through the router when it points to a screen,
 * and is left to the browser when it points to the web. The second case is observed from the root
 * element, which the click reaches after the component.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { i18n } from '@/i18n'
import { show } from '@/renderer/testing/show'
import DynamicLink from './DynamicLink.vue'

test('a link of a text changes the screen; one to the web leaves the window as any other does', async () => {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:screen*', component: { render: () => null } }],
  })
  const root = show(
    () => [
      h(DynamicLink, { text: i18n.t('NO_VIDEO_MESSAGE_DOWNLOAD', { LINK: '/myvideos' }) }),
      h(DynamicLink, { text: i18n.t('VIDEO_LIST_SUBTITLE', { LINK: 'https://portal.example/' }) }),
    ],
    (app) => app.use(router),
  )
  await userEvent.click(page.getByRole('link', { name: 'Mes vidéos' }))
  await expect.poll(() => router.currentRoute.value.path).toBe('/myvideos')

  // Notes whether the component has let the click through, then prevents it, since following the
  // link would take the test page away.
  const left = vi.fn((event: Event) => {
    const isLeft = !event.defaultPrevented
    event.preventDefault()
    return isLeft
  })
  root.addEventListener('click', left)
  await userEvent.click(page.getByRole('link', { name: /portail/ }))
  expect(left).toHaveReturnedWith(true)
  expect(router.currentRoute.value.path).toBe('/myvideos')
})
