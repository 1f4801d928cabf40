/*
 * Plays a film in a real browser and checks how pointer, focus and keys bring the controls out or
 * send them away, and how fullscreen is asked for and reported. Tests about delays go through
 * `playWithClock`, where the player's timers advance only by `pass`. The others leave the clock
 * alone and, where something takes time, wait with `soon`.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { UserEvents, ZelPlayerUiEvents } from '..'
import { playFilm, press, type ShownPlayer, soon } from '../testing/player'

/** The film plays on in real time, but the test advances the player's timers. */
async function playWithClock(): Promise<ShownPlayer & { pass: (ms: number) => Promise<void> }> {
  const shown = await playFilm({ isIdle: true })
  // Only these two are replaced, so animation frames and the video itself keep running.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const pass = async (ms: number) => {
    vi.advanceTimersByTime(ms)
    // Vue updates the page after the timers have run, not during them.
    await nextTick()
  }
  // Comes after the clock is replaced: a timer started earlier would run in real time, out of
  // reach of `pass`.
  shown.player.focusPlayer()
  return { ...shown, pass }
}

const move = (element: Element) => element.dispatchEvent(new MouseEvent('mousemove', { bubbles: true }))
/**
 * Hidden controls stay in the document under a class for screen readers, so the test looks for the
 * class and not for a missing element.
 */
const isOut = (root: Element) =>
  !root.querySelector('.zelplayerui__controlbar')!.matches('.zelplayerui__sr-only')

test('the controls come with the pointer and go, together with it, three seconds later', async () => {
  const { root, pass } = await playWithClock()
  move(root)
  // 2990 and then 10 add up to the 3000 ms of `HIDE_AFTER.controls`, which pins the moment down
  // from both sides.
  await pass(2990)
  expect([isOut(root), root.matches('.noCursor')]).toEqual([true, false])
  await pass(10)
  expect([isOut(root), root.matches('.noCursor')]).toEqual([false, true])
  // The focus returns to the player, which must not show the controls again.
  await pass(1000)
  expect([isOut(root), document.activeElement]).toEqual([false, root])
})

test('the controls stay while the keyboard is in them', async () => {
  const { root, control, pass } = await playWithClock()
  move(root)
  control('Mettre en pause').focus()
  // Far beyond the 3000 ms: the timer does fire, but `hide` returns early, because the focused
  // control has set `canCloseControlBar` to false.
  await pass(10_000)
  expect(isOut(root)).toBe(true)
  // The clock does not move from here on, so it is the key that hides the controls, not a timer.
  press('Backspace')
  await nextTick()
  expect(isOut(root)).toBe(false)
})

test('the first Tab brings the controls out, and the next one enters them', async () => {
  const { root, pass } = await playWithClock()
  await pass(3000)
  await userEvent.keyboard('{Tab}')
  // The first Tab leaves the focus on the player itself.
  expect([isOut(root), document.activeElement]).toEqual([true, root])
  await userEvent.keyboard('{Tab}')
  expect(root.querySelector('.zelplayerui__controlbar')!.contains(document.activeElement)).toBe(true)
})

test('a control that gets the focus while it is out of sight comes out', async () => {
  const { root, control, pass } = await playWithClock()
  await pass(3000)
  // Stands for a screen reader that reaches a hidden control: `onControlsFocused` sees that the
  // controls are not out and calls `activate`.
  control('Mettre en pause').focus()
  await nextTick()
  expect(isOut(root)).toBe(true)
})

test('once the controls are out they come from below, and a focus that was lost is back on the player', async () => {
  const { root, video } = await playFilm({ isIdle: true })
  const bar = root.querySelector('.zelplayerui__controlbar')!
  root.focus()
  await soon(() => expect(getComputedStyle(bar).opacity).toBe('0'))
  // Puts the focus on the body, the one case in which `regainFocus` acts.
  root.blur()
  move(root)
  await nextTick()
  const { opacity, transform } = getComputedStyle(bar)
  // The last number of the matrix is the shift downwards: the bar starts transparent and its own
  // height too low.
  expect([opacity, transform]).toEqual(['0', `matrix(1, 0, 0, 1, 0, ${bar.clientHeight})`])
  await soon(() => expect(getComputedStyle(bar).opacity).toBe('1'))
  await soon(() => expect(document.activeElement).toBe(root))
  press(' ')
  await soon(() => expect(video.paused).toBe(true))
})

test('keys act on the film while no control has the focus', async () => {
  const { player, control, told } = await playFilm()
  const heard = () => told.filter(([name]) => String(name).startsWith('zelplayerui/user')).splice(0)
  player.focusPlayer()
  press(' ')
  await soon(() => expect(player.getPlayerState()).toBe('PAUSED'))
  // The character is not an f, but the position of the key is, and that is enough for the
  // shortcut.
  press('а', 'KeyF') // Cyrillic
  control('Lecture').focus()
  press(' ')
  press('f')
  // The second space is absent, because it belongs to the focused button; `f` still works from
  // there.
  expect(heard()).toEqual([
    [UserEvents.STREAM_PAUSE, { origin: 'key_press' }],
    [UserEvents.FULLSCREEN_ENTER, { origin: 'key_press' }],
    [UserEvents.FULLSCREEN_ENTER, { origin: 'key_press' }],
  ])
})

test('an older browser, and an iPhone, have fullscreen by other names', async () => {
  const standard = Object.getOwnPropertyDescriptor(Document.prototype, 'fullscreenElement')!
  // Done before the player exists, because `follow` asks for the names of the events once, when it
  // is called.
  Reflect.deleteProperty(Document.prototype, 'fullscreenElement')
  onTestFinished(() => void Object.defineProperty(Document.prototype, 'fullscreenElement', standard))
  const { player, root, video, told } = await playFilm()
  const asked = vi.fn()
  Object.assign(root, { webkitRequestFullscreen: () => asked('player') })
  Object.assign(video, { webkitEnterFullscreen: () => asked('video') })
  await player.setFullscreenMode(true)
  // `isIos` reads the platform at each call, so the same player now turns to the video instead of
  // its root.
  const platform = vi.spyOn(navigator, 'platform', 'get').mockReturnValue('iPhone')
  onTestFinished(() => platform.mockRestore())
  await player.setFullscreenMode(true)
  expect(asked.mock.calls).toEqual([['player'], ['video']])

  video.dispatchEvent(new Event('webkitbeginfullscreen'))
  expect(player.isFullscreenMode()).toBe(true)
  // The root never really entered fullscreen, so `isOnPage` is false and this event reports an
  // exit.
  document.dispatchEvent(new Event('webkitfullscreenchange'))
  expect(player.isFullscreenMode()).toBe(false)
  expect(told.slice(-2).map(([name]) => name)).toEqual([
    ZelPlayerUiEvents.FULLSCREEN_ENTER,
    ZelPlayerUiEvents.FULLSCREEN_EXIT,
  ])
})

test('fullscreen by the application is only asked for', async () => {
  const { player, root, told } = await playFilm()
  const request = vi.spyOn(root, 'requestFullscreen')
  player.enableFullscreenByApplication(true)
  const double = () => root.dispatchEvent(new MouseEvent('dblclick', { bubbles: true }))
  double()
  // The application reports its state here, which turns the next double click into a wish to
  // leave.
  player.setApplicationFullscreen(true)
  double()
  expect(told.slice(-2).map(([name]) => name)).toEqual([
    UserEvents.FULLSCREEN_ENTER,
    UserEvents.FULLSCREEN_EXIT,
  ])
  // `set` returns before it touches the page while the application is in charge.
  expect(request).not.toHaveBeenCalled()
})
