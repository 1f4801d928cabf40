/*
 * Takes a user from a scrolled list to a second screen and back, by keyboard, and checks scroll
 * position and focus at both ends. The router keeps its history in memory, so the address of the
 * test page does not change.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { createMemoryHistory, createRouter, useRouter } from 'vue-router'
import { show } from '@/renderer/testing/show'
import MainView from './MainView.vue'

/** Rows that lead to the other screen. */
const List = {
  setup() {
    const router = useRouter()
    const row = (place: number) =>
      h('button', { style: 'display: block; height: 100px', onClick: () => router.push('/title') }, place)
    return () =>
      h(
        'div',
        { class: 'view__container', style: 'height: 300px' },
        Array.from({ length: 50 }, (_, i) => row(i)),
      )
  },
}

test('who comes back to a screen finds the place where he left it; a new one begins at its top', async () => {
  // Each route gets its own copy of the component. With one shared object the router would reuse
  // the mounted instance, and no new screen would appear.
  const routes = ['/', '/title'].map((path) => ({ path, component: { ...List } }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  const root = show(
    () => h(MainView),
    (app) => app.use(router),
  )
  const list = () => root.querySelector('.view__container')!
  await vi.waitFor(() => expect(list()).not.toBeNull())

  list().scrollTo(0, 2500)
  await userEvent.tab()
  const row = page.getByRole('button', { name: '26' })
  // At 2500 pixels the list shows rows 25 to 27, each 100 high, so row 26 is in view.
  while (document.activeElement !== row.element()) await userEvent.tab()
  // Read only now, since moving the focus may itself have scrolled the list.
  const scrolled = list().scrollTop
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/title'))
  await vi.waitFor(() => expect(list().scrollTop).toBe(0))
  // The row that had the focus went with its screen, so the focus falls to the main area.
  expect(document.activeElement).toBe(root.querySelector('.main'))

  router.back()
  await vi.waitFor(() => expect(list().scrollTop).toBe(scrolled))
  expect(document.activeElement).toBe(row.element())
})
