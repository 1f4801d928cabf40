/*
 * Runs the message box and the folder chooser in a real browser and checks what their promises
 * give. The tests open a page with `openTestPage`, ask `ui` for a dialog, drive it by keys or
 * clicks, and await the answer last, since it settles only once the dialog has ended. The folder
 * tests hand `testDisk` to the page in place of a real disk. `ui` is shared, so each test must set
 * it before `afterEach` destroys it.
 */
import { afterEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { FolderListing, ShellUi } from './index'
import { focusedText, item, openTestPage } from './testing/page'

let ui: ShellUi
afterEach(() => ui.destroy())

const press = (keys: string) => userEvent.keyboard(keys)
const button = (name: string) => page.getByRole('button', { name, exact: true })
const question = {
  type: 'warning',
  title: 'Mise à jour',
  message: 'Installer ?',
  buttons: ['Oui', 'Non', 'Plus tard'],
} as const

// The last column is the place of the button in `question.buttons`. Focus starts on "Non" (1), so
// two Tabs go to "Plus tard" (2) and round to "Oui" (0).
test.each([
  ['Enter presses the default button', '{Enter}', 1],
  ['Escape presses the last button', '{Escape}', 2],
  ['Tab goes round inside the box', '{Tab}{Tab}{Enter}', 0],
])('message box: %s', async (_, keys, chosen) => {
  const opened = openTestPage()
  ui = opened.ui
  ui.setMenu([item('Aide', {}, [item('Changer', { accelerator: 'Ctrl+D' })])])
  const answer = ui.messageBox({ ...question, buttons: [...question.buttons], defaultButton: 1 })
  await expect.poll(focusedText).toBe('Non')
  await expect
    .element(page.getByRole('alertdialog', { name: 'Mise à jour' }))
    .toHaveAccessibleDescription('Installer ?')
  // Neither the page nor the menu can be used meanwhile.
  opened.field.focus()
  // Ctrl+D is the accelerator of "Changer", so `activate` would be called if the menu still took
  // keys.
  await press('{Control>}d{/Control}')
  await press(keys)
  expect(await answer).toBe(chosen)
  expect(opened.activate).not.toHaveBeenCalled()
  expect(document.activeElement).toBe(opened.field)
})

test('message boxes wait in turn and show markup as text', async () => {
  ui = openTestPage().ui
  const first = ui.messageBox({ type: 'info', message: '<b>Un</b>', buttons: ['OK'] })
  const second = ui.messageBox({ type: 'error', message: 'Deux', buttons: ['Oui', 'Non'] })
  await expect.element(page.getByRole('heading', { name: '<b>Un</b>' })).toBeVisible()
  expect(page.getByRole('alertdialog').elements()).toHaveLength(1)
  await userEvent.click(button('OK'))
  // The second box appears only after the first has ended, so this click has to wait for its
  // button.
  await userEvent.click(button('Non'))
  expect(await Promise.all([first, second])).toEqual([0, 1])
})

/** A small disk: the folders that can be read, by path. */
function testDisk() {
  const folders = new Set([
    '/',
    '/home',
    '/home/marie',
    '/home/marie/Films',
    '/home/marie/Séries',
    '/home/marie/Séries/Été',
  ])
  // "/home/marie" gives "/home", and "/home" gives an empty string and therefore "/". Only "/" has
  // no parent.
  const parentOf = (path: string) => (path === '/' ? undefined : path.replace(/\/[^/]*$/, '') || '/')
  return {
    listFolder(path = '/home/marie'): Promise<FolderListing> {
      const parent = parentOf(path)
      if (!folders.has(path))
        return Promise.resolve({ path, parent, refusal: path === '/root' ? 'refused' : 'missing' })
      const inside = [...folders].filter((folder) => parentOf(folder) === path)
      return Promise.resolve({
        path,
        parent,
        folders: inside.map((folder) => ({ name: folder.split('/').at(-1)!, path: folder })),
      })
    },
    createFolder(parent: string, name: string) {
      const path = `${parent}/${name}`
      if (folders.has(path)) return Promise.resolve({ refusal: 'exists' as const })
      folders.add(path)
      return Promise.resolve({ path })
    },
  }
}

test('chooses a folder by the keyboard alone, from the nearest one that exists', async () => {
  ui = openTestPage(testDisk()).ui
  // Neither "Vidéos/wnx" nor "Vidéos" is on the disk, so the chooser climbs twice and stops at
  // "/home/marie".
  const chosen = ui.chooseFolder('/home/marie/Vidéos/wnx')
  const path = page.getByRole('textbox', { name: 'Chemin du dossier' })
  await expect.element(path).toHaveValue('/home/marie')
  await press('s{Enter}')
  await expect.element(path).toHaveValue('/home/marie/Séries')
  await press('{ArrowDown}')
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent('Été')
  // From the list, the first Tab reaches "Nouveau dossier" and the second "Choisir".
  await press('{Tab}{Tab}{Enter}')
  expect(await chosen).toBe('/home/marie/Séries/Été')
})

test('creates a folder, says why one cannot be opened, and gives nothing on Escape', async () => {
  ui = openTestPage(testDisk()).ui
  const chosen = ui.chooseFolder()
  await userEvent.click(button('Nouveau dossier'))
  await press('Films{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('Ce nom est déjà pris dans ce dossier.')
  // The refused name stays in the field with the focus, so typing " 2" makes it "Films 2".
  await press(' 2{Enter}')
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent('Films 2')

  await userEvent.fill(page.getByRole('textbox', { name: 'Chemin du dossier' }), '/root')
  await userEvent.click(button('Choisir'))
  await expect
    .element(page.getByRole('status').first())
    .toHaveTextContent('Vous n’avez pas le droit d’ouvrir ce dossier.')
  // "/root" is now the shown path and no longer counts as typed, and a refused folder cannot be
  // chosen, so nothing is left to choose.
  await expect.element(button('Choisir')).toBeDisabled()
  await press('{Escape}')
  expect(await chosen).toBeUndefined()
})
