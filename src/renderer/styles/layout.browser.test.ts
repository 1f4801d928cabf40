/*
 * Measures in a real browser what the global styles make of the window. The tests mount elements
 * through `show`, which supplies the root element and the stylesheet, then change a condition
 * around them: the width of the viewport, the classes and shell property that make room for bars,
 * or the forced colours. After that they read positions and computed styles again.
 */
import { expect, onTestFinished, test } from 'vitest'
import { cdp, page } from 'vitest/browser'
import { h } from 'vue'
import ContentGrid from '@/renderer/components/elements/ContentGrid.vue'
import JexButton from '@/renderer/components/elements/JexButton.vue'
import { show } from '@/renderer/testing/show'

test('the window lays out its screens, lines of cards and grids by its width', async () => {
  const cells = (count: number, name = '') =>
    Array.from({ length: count }, (_, index) => h('li', { class: name, key: index }, String(index)))
  const root = show(() =>
    h('div', { class: 'view__container' }, [
      h('ul', { class: 'list-view__list list-view__strip' }, cells(10, 'list-view__content')),
      h('ul', { class: 'list-view__list' }, cells(10, 'list-view__content')),
      h(ContentGrid, () => cells(9)),
      h(JexButton, { class: 'list-view__button' }, () => 'Tout afficher'),
    ]),
  )
  /** How many items stand in each line of the list. */
  const lines = (list: Element) => {
    // Items with an equal top stand in one line. Hidden ones are left out, because the strip hides
    // the cards that do not fit.
    const tops = [...list.children]
      .filter((item) => item.checkVisibility())
      .map((item) => (item as HTMLElement).offsetTop)
    // The tops 0, 0, 0, 50 give [3, 1]: the set keeps the order of first appearance, so lines
    // count from the top.
    return [...new Set(tops)].map((top) => tops.filter((other) => other === top).length)
  }
  // At 1700 px the button's text has 16 px and the container's padding 180 px. The strip shows 6
  // of its 10 cards in a single line, the list breaks them into 6 and 4, and the grid its 9 cells
  // into 8 and 1.
  const cases: [width: number, text: number, padding: number, ...lists: number[][]][] = [
    [1700, 16, 180, [6], [6, 4], [8, 1]],
    [1400, 16, 105, [5], [5, 5], [6, 3]],
    [1100, 16, 66, [4], [4, 4, 2], [5, 4]],
    [1000, 14, 45, [3], [3, 3, 3, 1], [5, 4]],
    [900, 14, 40.5, [3], [3, 3, 3, 1], [4, 4, 1]],
    [700, 14, 27, [3], [3, 3, 3, 1], [4, 4, 1]],
  ]
  for (const [width, ...expected] of cases) {
    await page.viewport(width, 700)
    const { paddingLeft } = getComputedStyle(root.firstElementChild!)
    const { fontSize } = getComputedStyle(root.querySelector('button')!)
    // `parseFloat` drops the unit: "40.5px" becomes 40.5.
    const sizes = [fontSize, paddingLeft].map(parseFloat)
    expect([...sizes, ...[...root.querySelectorAll('ul')].map(lines)], `${width} px`).toEqual(expected)
  }
})

test('what covers the window starts below the title bar of macOS and the menu bar of the shell', () => {
  const root = show(() => [h('main'), h('div', { class: 'jex-modal__mask' })])
  const tops = () => [...root.children].map((element) => element.getBoundingClientRect().top)
  expect(tops()).toEqual([0, 0])
  // Set on the document's element, outside what `show` removes, so the test has to take it back
  // itself.
  document.documentElement.style.setProperty('--shell-menu-bar-height', '30px')
  expect(tops()).toEqual([30, 30])
  document.documentElement.style.removeProperty('--shell-menu-bar-height')

  // The class alone moves nothing; the room is made only once a title bar is there.
  root.className = 'mac'
  expect(tops()).toEqual([0, 0])
  // The bar becomes the first child, so from here on the tops are those of the bar, `main` and the
  // mask.
  root.insertAdjacentHTML('afterbegin', '<div class="mac-title-bar"></div>')
  expect(tops()).toEqual([0, 26, 26])
  const main = root.querySelector('main')!
  // The player begins one pixel higher than the mask, at 25 instead of 26.
  main.className = 'player'
  expect(tops()).toEqual([0, 25, 26])
  // The player gives up height for the bar instead of reaching below the window's edge.
  expect(main.getBoundingClientRect().bottom).toBe(innerHeight)
})

test('a theme of high contrast leaves in sight which tab, choice and button are on', async () => {
  // Forced colours are a setting of the system that a page cannot switch on, so the browser's
  // DevTools protocol emulates them.
  const browser = cdp() as unknown as { send(method: string, parameters: object): Promise<void> }
  const setTheme = (value: string) =>
    browser.send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] })
  const root = show(() => [
    h(
      'div',
      { class: 'modal-tabs' },
      [true, false].map((on) => h('b', { role: 'tab', 'aria-selected': on })),
    ),
    h(
      'div',
      [true, false].map((checked) => h('input', { type: 'radio', checked })),
    ),
    [false, true].map((disabled) => h(JexButton, { disabled })),
  ])
  // The emulation belongs to the page, not to the mounted elements, and has to end even when an
  // expectation fails.
  onTestFinished(() => setTheme('none'))
  await setTheme('active')
  await expect.poll(() => matchMedia('(forced-colors: active)').matches).toBe(true)
  // The elements come in document order, two of each kind. Computed styles are live, so the polls
  // below see later values without asking for them again.
  const [chosenTab, otherTab, chosen, other, button, disabled] = [
    ...root.querySelectorAll('b, input, button'),
  ].map((each) => getComputedStyle(each))
  // A transition can lead from the accent to the theme's colour.
  await expect.poll(() => [chosenTab!.color, chosenTab!.borderBottomColor]).not.toContain('rgb(255, 122, 43)')
  expect(otherTab!.borderBottomColor).toBe('rgba(0, 0, 0, 0)')
  // The chosen radio button is marked by a background image, which the other lacks.
  expect([chosen!.backgroundImage, other!.backgroundImage]).toEqual([
    expect.stringMatching('gradient'),
    'none',
  ])
  await expect.poll(() => disabled!.backgroundColor).toBe('rgba(0, 0, 0, 0)')
  expect(button!.backgroundColor).not.toBe(disabled!.backgroundColor)
})
