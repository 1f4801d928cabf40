/*
 * Tests the buttons for the next episode, recording and the small window in a real browser. The
 * tests press them by pointer or keyboard, or change them through the player's methods, then
 * compare the events told to the host and what the page shows.
 */
import { beforeAll, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { ServiceType, UserEvents } from '../..'
import { playFilm, soon } from '../../testing/player'

/** Large enough for the pointer to reach all of the player. */
beforeAll(() => page.viewport(1280, 600))

test('the next button asks the host for the next episode, by pointer alone', async () => {
  for (const width of [1280, 600]) {
    const { player, root, told, remove } = await playFilm({ width })
    const button = () => root.querySelector<HTMLElement>('.zelplayerui__next-button')
    const reads = (text: string | undefined) => soon(() => expect(button()?.innerText.trim()).toBe(text))
    player.showNextButton(true)
    await reads('Épisode suivant')
    // Hides the button but gives it a new text, which has to be kept: the next call passes none
    // and is expected to show "La suite".
    player.showNextButton(false, 'La suite')
    await reads(undefined)
    player.showNextButton(true)
    await reads('La suite')

    const clicks = () => told.filter(([name]) => name === UserEvents.NEXT_CLICK)
    button()!.focus()
    // Enter and then a space, the two keys that press a focused button; neither may count as a
    // click here.
    await userEvent.keyboard('{Enter} ')
    expect(clicks()).toEqual([])
    await userEvent.hover(root)
    await userEvent.click(button()!)
    expect(clicks()).toEqual([[UserEvents.NEXT_CLICK, { origin: 'button_click' }]])
    // The focus must go back to the player after the click and not stay on the button.
    expect(document.activeElement).toBe(root)
    await remove()
  }
})

test('a channel is recorded once the host says so, not when it is asked for', async () => {
  const { player, root, told, control } = await playFilm({ type: ServiceType.LIVE })
  await userEvent.hover(root)
  const start = await soon(() => control("Démarrer l'enregistrement"))
  await userEvent.click(start)
  start.focus()
  await userEvent.keyboard('{Enter}')
  expect(told.filter(([name]) => name === UserEvents.RECORD_CLICK)).toEqual([
    [UserEvents.RECORD_CLICK, { origin: 'button_click' }],
    [UserEvents.RECORD_CLICK, { origin: 'key_press' }],
  ])
  // Two requests have been told and the button still shows its idle state, as the host has not
  // answered yet.
  expect(start.matches('.idle')).toBe(true)

  player.setIsRecording(true)
  await soon(() => expect(control("Arrêter l'enregistrement").matches('.recording')).toBe(true))
  // Takes the button away even while the recording is on.
  player.enableRecord(false)
  await soon(() => expect(root.querySelector('.recording')).toBeNull())
})

test('the film goes into a small window and comes back', async () => {
  const { player, root, video, told, control } = await playFilm()
  // Catches the viewer's requests and the player's own events together, so that their order can be
  // compared.
  const heard = () => told.filter(([name]) => String(name).includes('/pip/'))
  await userEvent.hover(root)
  await userEvent.click(await soon(() => control('Passer en mode vignette')))
  await soon(() => expect(document.pictureInPictureElement).toBe(video))
  expect(document.activeElement).toBe(root)
  // The small window stays for whatever the host plays next.
  player.reset()
  // No film is started after this, which is why the button is expected to be disabled once the
  // small window is closed.
  await player.init({ useStorageForVolume: false })
  const leave = await soon(() => control('Quitter le mode vignette'))
  leave.focus()
  await userEvent.keyboard('{Enter}')
  await soon(() => expect(control('Passer en mode vignette').matches(':disabled')).toBe(true))
  // For both directions the request comes first, with its origin, and then the event that the
  // change has happened.
  expect(heard()).toEqual([
    [UserEvents.PIP_ENTER, { origin: 'button_click' }],
    ['zelplayerui/player/pip/enter'],
    [UserEvents.PIP_EXIT, { origin: 'key_press' }],
    ['zelplayerui/player/pip/exit'],
  ])
  player.enablePipMode(false)
  await soon(() => expect(root.querySelector('.zelplayerui__btn-pip')).toBeNull())
})
