/*
 * Presses the button once by keyboard and once by mouse in a real browser, and checks the film,
 * the focus and the events told to the host. The label names the next action, so it changes with
 * each press.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { UserEvents } from '../..'
import { playFilm, soon } from '../../testing/player'

test('the button pauses and plays, keeps the focus by keyboard and gives it back after a click', async () => {
  const { control, root, video, told } = await playFilm()
  const button = control('Mettre en pause')
  button.focus()
  await userEvent.keyboard('{Enter}')
  await soon(() => expect(control('Lecture')).toBe(document.activeElement))
  expect(video.paused).toBe(true)

  await userEvent.click(control('Lecture'))
  await soon(() => expect(video.paused).toBe(false))
  await soon(() => expect(document.activeElement).toBe(root))
  // Other events may come between, so only these two are compared, in order.
  expect(
    told.filter(([name]) => name === UserEvents.STREAM_PLAY || name === UserEvents.STREAM_PAUSE),
  ).toEqual([
    [UserEvents.STREAM_PAUSE, { origin: 'key_press' }],
    [UserEvents.STREAM_PLAY, { origin: 'button_click' }],
  ])
})
