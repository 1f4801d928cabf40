/*
 * Opens the information and languages pop-overs of a playing film in a real browser, then checks
 * the focus, the events the host hears and what is left on the page. Each test starts a player of
 * its own with `playFilm`, whose `told` list gathers the events in order. Since a pop-over fades
 * in and out, the tests wait with `soon` for the focus to reach the cross before they press
 * further keys, and for the dialog to go before they look at the focus again.
 */
import { beforeAll, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { UserEvents } from '../..'
import { playFilm, press, type ShownPlayer, soon } from '../../testing/player'

const { INFO_PANEL_SHOW, INFO_PANEL_HIDE, LANGUAGES_PANEL_SHOW, LANGUAGES_PANEL_HIDE, AUDIO_CHANGE } =
  UserEvents
/** Large enough for the pointer to reach all of the player. */
beforeAll(() => page.viewport(1280, 600))

const panel = (root: Element) => root.querySelector('[role=dialog]')
/** The focus enters a pop-over once it has faded in. */
const entered = ({ control }: ShownPlayer) =>
  soon(() => expect(document.activeElement).toBe(control('Fermer')))
/**
 * Leaves out playback and other events, so that whole lists can be compared.
 */
const heard = ({ told }: ShownPlayer) =>
  told.filter(([name]) => /infopanel|language|audio.change/.test(String(name)))

test('the language is changed by keyboard alone, and the focus returns to where it came from', async () => {
  const shown = await playFilm()
  const { player, root, control } = shown
  control('Langues').focus()
  await userEvent.keyboard('{Enter}')
  await entered(shown)

  // The arrow alone chooses the track: no Enter is needed before 'eng' is selected.
  await userEvent.keyboard('{Tab}{ArrowDown}')
  await soon(() => expect(document.activeElement?.textContent).toBe('Anglais'))
  expect(player.getSelectedTrackForType('audio')?.lang).toBe('eng')

  // Tab goes round and round in the pop-over, never out of it.
  await userEvent.keyboard('{Tab}')
  expect(document.activeElement?.textContent).toBe('Désactivés')
  // At most three more Tabs: should the focus never reach the cross, the loop still ends and the
  // checks below fail.
  for (let i = 0; document.activeElement !== control('Fermer') && i < 3; i++)
    await userEvent.keyboard('{Tab}')
  await userEvent.keyboard('{Enter}')
  await soon(() => expect(panel(root)).toBeNull())
  expect(document.activeElement).toBe(control('Langues'))

  expect(heard(shown)).toEqual([
    [LANGUAGES_PANEL_SHOW, 'button_click'],
    [AUDIO_CHANGE, { track: expect.objectContaining({ lang: 'eng' }), origin: 'key_press' }],
    [LANGUAGES_PANEL_HIDE, 'key_press'],
  ])
})

test('a pop-over closes by its cross, its button, Escape and whatever is used elsewhere', async () => {
  const shown = await playFilm({ content: { title: 'Trois clés' } })
  const { player, root, control } = shown
  // Each row has the way to close, the origin told with it and the place of the focus afterwards.
  // They are functions because every round opens the pop-over anew.
  const endings: [by: () => unknown, origin: string, focus: () => Element][] = [
    [() => userEvent.click(control('Fermer')), 'button_click', () => root],
    [() => userEvent.keyboard('{Escape}'), 'button_click', () => root],
    [() => userEvent.click(root, { position: { x: 300, y: 100 } }), 'button_click', () => root],
    [() => root.dispatchEvent(new TouchEvent('touchend')), 'button_click', () => root],
    [() => (root.focus(), press('ArrowUp')), 'key_press', () => control('Informations')],
    [() => userEvent.click(control('Informations')), 'button_click', () => control('Informations')],
  ]
  for (const [end, origin, focus] of endings) {
    player.focusPlayer()
    press('r')
    await entered(shown)
    await end()
    await soon(() => expect(panel(root)).toBeNull())
    expect(document.activeElement).toBe(focus())
    // `told` grows from round to round; only its last two entries belong to this one.
    expect(heard(shown).slice(-2)).toEqual([
      [INFO_PANEL_SHOW, { origin: 'key_press' }],
      [INFO_PANEL_HIDE, origin],
    ])
  }
})

test('the Tab key goes on as ever after a film that was left while its information faded in', async () => {
  const { player, root, remove } = await playFilm()
  player.focusPlayer()
  press('r')
  await soon(() => expect(panel(root)).not.toBeNull())
  await remove()
  // Long enough for a fade-in to end after the player has gone. A trap set that late would catch
  // Tab, because the focus is then on the body.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  const tab = new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true })
  document.body.dispatchEvent(tab)
  expect(tab.defaultPrevented).toBe(false)
})

test('one panel takes the place of the other, and a player that becomes small has none', async () => {
  const shown = await playFilm()
  const { root, video, control } = shown
  await userEvent.click(control('Informations'))
  await userEvent.click(control('Langues'))
  await soon(() => expect(root.querySelectorAll('[role=dialog]')).toHaveLength(1))
  expect(panel(root)!.getAttribute('aria-label')).toBe('Langues')
  root.parentElement!.style.width = '600px'
  await soon(() => expect(panel(root)).toBeNull())
  // The player has shrunk without a click, yet the origin told is still 'button_click'.
  expect(heard(shown).at(-1)).toEqual([LANGUAGES_PANEL_HIDE, 'button_click'])
  expect(video.paused).toBe(false)
})
