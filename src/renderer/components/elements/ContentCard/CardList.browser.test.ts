/*
 * Checks a list that draws only the cards near what is in sight while taking up the room of all of
 * them. Each list is shown in a scrolling container with a store and a router around it. The tests
 * scroll that container or move the focus, then poll until the drawn cards have caught up, since
 * drawing follows scrolling with a delay.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, shallowRef } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { type AnyContent, ContentStore } from '@/renderer/model/contents/ContentStore'
import { Serie } from '@/renderer/model/contents/Serie'
import { Video } from '@/renderer/model/contents/Video'
import { createLibraryStore } from '@/renderer/testing/library-store'
import { show } from '@/renderer/testing/show'
import CardList from './CardList.vue'
import ContentCard from './ContentCard.vue'

/** Films, then series. */
const titles = (films: number, series: number): AnyContent[] => [
  ...Array.from({ length: films }, (_, index) => new Video(`film ${index}`, `Film ${index}`, '')),
  ...Array.from({ length: series }, (_, index) => new Serie(`serie ${index}`, `Série ${index}`)),
]

function showLists(render: () => unknown) {
  const screen = { render: () => null }
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: screen }] })
  const root = show(
    () => h('div', { class: 'view__container' }, render() as []),
    (app) => app.use(createLibraryStore(new ContentStore(), {})).use(router),
  )
  return root.querySelector('.view__container')!
}

const cards = (root: Element) => [...root.querySelectorAll('.content-card')]

// The same 105 titles are drawn twice: once in full as a plain list, which serves as the measure,
// and once by `CardList`.
test('a list has only the cards around what is in sight, each where it would be if all were there', async () => {
  await page.viewport(1400, 800)
  const contents = titles(63, 42)
  const plain = () =>
    contents.map((content) => h('li', { class: 'list-view__content' }, h(ContentCard, { content })))
  // The list begins far below what is in sight.
  const view = showLists(() => [h('ul', { class: 'list-view__list' }, plain()), h(CardList, { contents })])
  const [whole, list] = view.querySelectorAll('ul') as unknown as [HTMLElement, HTMLElement]
  // Positions are taken relative to the list's own corner, so scrolling and the place of the list
  // on the page cancel out.
  const place = (card: Element, from: Element) => {
    const [{ left, top, height }, start] = [card.getBoundingClientRect(), from.getBoundingClientRect()]
    return [left - start.left, top - start.top, height].map(Math.round)
  }
  for (const [width, scrolled] of [
    [1400, 0],
    [1400, 0.5],
    [1000, 0.9],
  ] as const) {
    view.scrollTop = 0
    // Starting from the top each time proves that cards drawn for the previous round are given up
    // again.
    await expect.poll(() => cards(list).length).toBeLessThan(2)
    await page.viewport(width, 800)
    // The height must agree although hardly a card is drawn, or the scrollbar would jump as cards
    // come and go.
    await expect.poll(() => Math.abs(list.offsetHeight - whole.offsetHeight)).toBeLessThan(3)
    view.scrollTop += list.getBoundingClientRect().top + scrolled * list.offsetHeight
    // Works out from the full list which cards would be visible if that list stood where the other
    // one is.
    const inSight = () =>
      cards(whole).filter((card) => {
        const [, top, height] = place(card, whole) as [number, number, number]
        const shown = top + list.getBoundingClientRect().top
        return shown + height > 0 && shown < 700
      })
    await expect
      .poll(() => {
        const there = new Map(cards(list).map((card) => [card.id, place(card, list)]))
        // A card that is not drawn yet gives undefined, which counts as a failure and keeps the
        // poll going.
        return inSight().every((card) => {
          const wanted = place(card, whole)
          return there.get(card.id)?.every((value, index) => Math.abs(value - wanted[index]!) < 3)
        })
      })
      .toBe(true)
    // `every` holds for an empty list as well, so there must be cards in sight for the comparison
    // to mean anything.
    expect(inSight().length).toBeGreaterThan(5)
    expect(cards(list).length).toBeLessThan(45)
  }
})

test('the focus stays on its card while the list is scrolled, and the list follows its titles', async () => {
  await page.viewport(1000, 700)
  const contents = shallowRef<AnyContent[]>([])
  const view = showLists(() => [h(CardList, { contents: contents.value })])
  expect(cards(view)).toEqual([])
  contents.value = titles(5000, 0)
  const first = page.getByRole('button', { name: 'Télécharger Film 0', exact: true })
  await expect.element(first).toBeInTheDocument()
  ;(first.element() as SVGElement).focus()
  view.scrollTop = 100_000
  // Before scrolling, film 8 is the last card drawn; another last card shows that the list has
  // moved on.
  await expect.poll(() => cards(view).at(-1)?.id).not.toBe('film 8')
  // Removing a focused element from the page loses the focus, so the first card must stay although
  // it is far out of sight.
  await expect.element(first).toHaveFocus()
  expect(cards(view).length).toBeLessThan(30)

  // The list shrinks from 5000 titles to 2 while scrolled far down, and must still draw both.
  contents.value = titles(2, 0)
  await expect.poll(() => cards(view).map(({ id }) => id)).toEqual(['film 0', 'film 1'])
})

test('the keyboard finds the cards of a list that is out of sight, from both of its ends', async () => {
  await page.viewport(1000, 700)
  const contents = titles(50, 0)
  const aside = (name: string) => h('button', { style: 'display: block; margin-bottom: 3000px' }, name)
  // The margin below the first button keeps the list out of sight, so no card exists until the
  // focus moves.
  showLists(() => [aside('before'), h(CardList, { contents }), aside('after')])
  await expect.poll(() => document.querySelectorAll('.content-card').length).toBe(0)
  const focused = () => document.activeElement?.closest('.content-card')?.id
  const press = async (name: string, key: string) => {
    ;(page.getByRole('button', { name }).element() as HTMLElement).focus()
    await userEvent.keyboard(key)
  }
  await press('before', '{Tab}')
  await expect.poll(focused).toBe('film 0')
  // Going backwards must land in the last card, so the end of the list has to be reachable as well
  // as its beginning.
  await press('after', '{Shift>}{Tab}{/Shift}')
  await expect.poll(focused).toBe('film 49')
})
