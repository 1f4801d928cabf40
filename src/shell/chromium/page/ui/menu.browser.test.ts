/*
 * Drives the menu bar, its accelerators and the context menu with real key presses and pointer
 * moves in a browser. Before each test the window gets a fixed size and a fresh page gets the menu
 * from `model`; the tests then check which key reaches `activate`, where the focus ends and which
 * events the page still sees. `ui`, `activate` and `field` are shared and replaced before each
 * test, and `ui` is destroyed after it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { ShellUi, UiHost, UiMenuEntry, UiMenuItem } from './index'
import { focusedText, item, openTestPage } from './testing/page'

let ui: ShellUi
let activate: UiHost['activate']
let field: HTMLElement

/**
 * Builds the menu anew for a given state, so that a test can pass a changed model to `setMenu`. By
 * default "Actualiser" is disabled and "Par défaut" is checked.
 */
const model = ({ sorted = 'Par défaut', refresh = false } = {}): UiMenuItem[] => [
  item('&Lecteur', {}, [
    item('Préférences', {}, [item('Stockage'), item('Affichage')]),
    null,
    item('Quitter'),
  ]),
  item('&Présentation', {}, [
    item('Actualiser', { accelerator: 'CommandOrControl+R', enabled: refresh }),
    item('Trier par', {}, [
      item('Par défaut', { checked: sorted === 'Par défaut' }),
      item('Ordre alphabétique', { checked: sorted === 'Ordre alphabétique' }),
    ]),
  ]),
  item('Aide', { accelerator: 'F1' }, [
    item('Changer', { accelerator: 'CmdOrCtrl+Shift+C' }),
    item('Copier', { accelerator: 'CmdOrCtrl+C' }),
  ]),
]

beforeEach(async () => {
  await page.viewport(680, 320)
  // A window that changes its size closes the menu, and learns of the change only with its next picture.
  await expect.poll(() => innerWidth).toBe(680)
  // Lets the resize take effect before a menu opens; otherwise it could close the menu in the
  // middle of a test.
  await new Promise(requestAnimationFrame)
  ;({ ui, activate, field } = openTestPage())
  ui.setMenu(model())
})
afterEach(() => ui.destroy())

const press = (keys: string) => userEvent.keyboard(keys)
const menuItem = (name: string) => page.getByRole('menuitem', { name, exact: true })
const barHeight = () => document.documentElement.style.getPropertyValue('--shell-menu-bar-height')

// In the third case Alt+P opens "Présentation", "t" opens "Trier par", End goes to its last item
// and Enter chooses "Ordre alphabétique".
test.each([
  ['Alt alone, then the arrows', '{Alt}{ArrowDown}{ArrowRight}{ArrowDown}{Enter}', 'Affichage'],
  ['F10 and letters', '{F10}lq', 'Quitter'],
  ['Alt with a letter', '{Alt>}p{/Alt}t{End}{Enter}', 'Ordre alphabétique'],
  ['over to the neighbour and back round', '{Alt>}l{/Alt}{ArrowLeft}{ArrowRight}{End}{Enter}', 'Quitter'],
  ['out of a submenu', '{Alt>}l{/Alt}{ArrowRight}{Escape}{ArrowUp}{Enter}', 'Quitter'],
  ['the accelerator of a menu', '{F1}{Enter}', 'Changer'],
])('reaches an item by the keyboard: %s', async (_, keys, chosen) => {
  const seen: string[] = []
  field.addEventListener('keydown', ({ key }) => seen.push(key))
  await press(keys)
  expect(activate).toHaveBeenCalledExactlyOnceWith(chosen)
  // Focus must be back in the field that had it before the menu opened.
  expect(document.activeElement).toBe(field)
  // What is typed in a menu stays there.
  expect(seen.filter((key) => key !== 'Alt')).toEqual([])
  expect(field).toHaveValue('')
})

test('after Escape or Alt the menu bar has lost the focus, even when nothing had it before', async () => {
  for (const leave of ['{Escape}', '{Alt}']) {
    field.blur()
    await press(`{Alt}${leave}`)
    expect(document.activeElement).toBe(document.body)
  }
})

test('reaches an item by the pointer, and a click beside the menu only closes it', async () => {
  let clicks = 0
  // Counts the presses that reach the page. It must stay at 0, both for clicks in the menu and for
  // the one that closes it.
  document.body.addEventListener('pointerdown', () => clicks++)
  await userEvent.click(menuItem('Lecteur'))
  await userEvent.hover(menuItem('Présentation'))
  await userEvent.hover(menuItem('Trier par'))
  await userEvent.click(page.getByRole('menuitemcheckbox', { name: 'Ordre alphabétique' }))
  expect(activate).toHaveBeenCalledExactlyOnceWith('Ordre alphabétique')

  await userEvent.click(menuItem('Lecteur'))
  // The point lies inside the 680 x 320 window but away from the open menu. `force` skips the
  // check that the element itself would receive the click.
  await userEvent.click(document.documentElement, { position: { x: 600, y: 300 }, force: true })
  await expect.element(menuItem('Quitter')).not.toBeInTheDocument()
  expect(clicks).toBe(0)
  expect(document.activeElement).toBe(field)
})

test('shows a changed model in the open menu at once', async () => {
  await press('{Alt>}p{/Alt}t')
  await expect
    .element(page.getByRole('menuitemcheckbox', { checked: true }))
    .toHaveAccessibleName('Par défaut')
  await expect.element(menuItem('Actualiser')).toHaveAttribute('aria-disabled', 'true')
  ui.setMenu(model({ sorted: 'Ordre alphabétique', refresh: true }))
  await expect
    .element(page.getByRole('menuitemcheckbox', { checked: true }))
    .toHaveAccessibleName('Ordre alphabétique')
  await expect.element(menuItem('Actualiser')).not.toHaveAttribute('aria-disabled')
  // The new model must leave the focus on "Par défaut", the first item, so that one ArrowDown
  // reaches "Ordre alphabétique".
  await press('{ArrowDown}{Enter}')
  expect(activate).toHaveBeenCalledExactlyOnceWith('Ordre alphabétique')
})

test('follows accelerators, but for disabled items and the keys of a text field', async () => {
  await press('{Control>}r{/Control}')
  expect(activate).not.toHaveBeenCalled()
  ui.setMenu(model({ refresh: true }))
  // Three shortcuts but two calls: Ctrl+C belongs to the text field while that has the focus, so
  // "Copier" is not activated until the field is blurred below.
  await press('{Control>}r{/Control}{Control>}{Shift>}C{/Shift}c{/Control}')
  expect(activate).toHaveBeenCalledTimes(2)
  expect(activate).toHaveBeenCalledWith('Actualiser')
  expect(activate).toHaveBeenCalledWith('Changer')
  field.blur()
  await press('{Control>}c{/Control}')
  expect(activate).toHaveBeenLastCalledWith('Copier')
})

test('keeps the browser from reloading, leaving or enlarging the page', async () => {
  const refused: string[] = []
  // Records only the keys whose default action was already stopped when they reached the field.
  field.addEventListener('keydown', (event) => event.defaultPrevented && refused.push(event.key))
  await press('{Control>}rtc+-0{/Control}{F5}{F11}{Alt>}{ArrowLeft}{/Alt}{ArrowLeft}f+0')
  // Ctrl+C is missing because copying must go on working. The last four keys, pressed without Ctrl
  // or Alt, are missing too, as they are ordinary input.
  expect(refused).toEqual(['r', 't', '+', '-', '0', 'F5', 'F11', 'ArrowLeft'])

  // `dispatchEvent` returns false when a listener called `preventDefault`, so false means that the
  // zoom was refused.
  const turnWheel = (ctrlKey: boolean) =>
    field.dispatchEvent(new WheelEvent('wheel', { ctrlKey, bubbles: true, cancelable: true }))
  await press('{Control>}')
  expect(turnWheel(true)).toBe(false)
  await press('{/Control}')
  expect(turnWheel(false)).toBe(true)
})

test('keeps long menus inside a small window', async () => {
  // Forty items are far too many for a height of 320, so the last one can be inside the window
  // only if the menu scrolls.
  const many = Array.from({ length: 40 }, (_, at): UiMenuEntry => item(`Titre ${at}`))
  ui.setMenu([item('Long', {}, [item('Autres', {}, many)])])
  await press('{F10}{Enter}{Enter}{End}')
  await expect.poll(focusedText).toBe('Titre 39')
  const { bottom, right } = menuItem('Titre 39').element().getBoundingClientRect()
  expect(bottom).toBeLessThanOrEqual(320)
  expect(right).toBeLessThanOrEqual(680)
})

test('tells the page how much room the bar takes', () => {
  // A bar that is hidden, by full screen or by `setMenuBarVisible`, must report 0px so that the
  // page can use the room.
  expect(barHeight()).toBe('30px')
  ui.setFullScreen(true)
  expect(barHeight()).toBe('0px')
  ui.setFullScreen(false)
  ui.setMenuBarVisible(false)
  expect(barHeight()).toBe('0px')
})

test('opens a context menu and gives the place of the chosen entry', async () => {
  const chosen = ui.popup(['Copier', null, 'Tout & plus'])
  await userEvent.click(menuItem('Tout & plus'))
  // Separators count too: "Copier" is 0, the `null` is 1 and "Tout & plus" is 2.
  expect(await chosen).toBe(2)
  const refused = ui.popup(['Copier'])
  // The menu opens after a wait, so Escape pressed at once could come too early to close it.
  await expect.element(menuItem('Copier')).toBeVisible()
  await press('{Escape}')
  expect(await refused).toBeUndefined()
  expect(document.activeElement).toBe(field)
})
