/*
 * Checks how the film's screen treats its window, its keys, a playback that fails and a licence
 * that no longer holds. The controllers are built directly on small fakes of the shell, the store
 * and the player, then driven by the events or calls their host would give them. What they did is
 * read from recorded calls: `closed` hears the requests to close the player and `told` receives
 * the texts shown to the user. The hooks further down install a fake clock before each test, so
 * every wait is an advance of that clock, and empty both recorders afterwards.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { CommercializationUsage, CsaLevel, OfflineStatus, ResumingMode, VideoType } from '@/constants'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { VykLoggerService } from '@/renderer/business/servicePlatform/logger/VykLoggerService'
import { IPCEvents } from '@/ipcevents'
import { Events } from '@/renderer/events'
import { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import { Video } from '@/renderer/model/contents/Video'
import { DownloadError } from '@/renderer/model/error/DownloadError'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { VodError } from '@/renderer/model/error/VodError'
import type { GlobalParameters } from '@/renderer/model/parameters/ParametersStore'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import type { WindowStore } from '@/renderer/store/tables'
import { bus } from '@/renderer/utils/bus'
import { subscribe } from '@/renderer/utils/subscriptions'
import { expectLines } from '@/testing/expected-lines'
import { FullscreenController } from './Controllers/FullscreenController'
import { LicenceRecovery } from './Controllers/LicenceRecovery'
import { PlaybackController } from './Controllers/PlaybackController'
import { SizeController } from './Controllers/SizeController'
import type { Player } from './player'
import { VideoToContent } from './Utils/VideoToContent'
import { fitWindow } from './window-fit'

// For the first row the ratio is (1080 - 1) / 1920 = 0.562, so a width of 1024 gives a height of
// 575 and the least width of 550 gives 309. A title bar of 26 raises the ratio to 1105 / 1920 =
// 0.5755: 589 high, and a minimum of 316.5 + 26, rounded to 343. In the last row 1900 would need
// 1068, more than the work area's 1040, so the height is cut and the fit is marked as clamped.
test.each([
  ['a wide film', [1920, 1080], 1024, 0, { width: 1024, height: 575, isClamped: false }, 309],
  ['a film below a title bar', [1920, 1080], 1024, 26, { width: 1024, height: 589, isClamped: false }, 343],
  ['a film too tall', [1920, 1080], 1900, 0, { width: 1900, height: 1040, isClamped: true }, 309],
] as const)('%s fits its window', (_, [width, height], contentWidth, titleBar, fit, minimum) => {
  const workArea = { width: 1920, height: 1040 }
  expect(fitWindow({ width, height }, contentWidth, workArea, titleBar)).toEqual({
    ...fit,
    minimum: { width: 550, height: minimum },
  })
})

test('a film gets its room below the menu bar; who leaves it meanwhile gets his own window back', async () => {
  const fitted = [
    ['window.setSizeForKeeps', false],
    ['window.setContentSize', 400, 225 + 30],
    ['window.setMinimumSize', 550, 309 + 30],
  ]
  // The ordinary minimum has to come back before the old size is set, and it is the one call left
  // when the window was maximised from the start.
  const least = ['window.setMinimumSize', 680, 320]
  const own = [
    ['window.setSize', 1000, 700],
    ['window.setSizeForKeeps', true],
  ]
  expect(await changesOfWindow()).toEqual([...fitted, least, ...own])
  // A window maximised during the film gets its own size back; one maximised before it stays maximised.
  const maximised = (isMaximized: boolean) => ({ 'window.isMaximized': isMaximized })
  // The window has to be unmaximised before its old size is set, so the order of the calls is
  // compared too.
  expect(await changesOfWindow(maximised(false), maximised(true))).toEqual([
    ...fitted,
    least,
    ['window.unmaximize'],
    ...own,
  ])
  expect(await changesOfWindow(maximised(true))).toEqual([least])
})

/** The shell's calls when a film plays and is left. `before` and `during` are the window's states. */
async function changesOfWindow(before = {}, during?: object) {
  const state: Record<string, unknown> = {
    'window.getBounds': { width: 1000, height: 700 },
    'window.getContentSize': { width: 400, height: 650 },
    ...before,
  }
  // Questions are answered from `state` by name at the moment they are asked; a name that is not
  // in it gives undefined, so by default the window is not maximised.
  const call = vi.fn(async (name: string) => state[name])
  vi.stubGlobal('shell', { call })
  const { style } = document.documentElement
  style.setProperty('--shell-menu-bar-height', '30px')
  onTestFinished(() => {
    vi.unstubAllGlobals()
    style.removeProperty('--shell-menu-bar-height')
  })
  // A video element without a source reports 0 by 0 and its dimensions are read-only, so own
  // properties have to cover the inherited ones.
  const film = Object.defineProperties(document.createElement('video'), {
    videoWidth: { value: 1920 },
    videoHeight: { value: 1080 },
  })
  const size = new SizeController({ getVideoElement: () => film } as Player)
  size.initialize()
  film.dispatchEvent(new Event('playing'))
  // With `during`, the fitting gets time to read the first state before the window changes.
  // Without it, the film is left while the fitting is still waiting for the shell's answers, and
  // the old size must nevertheless come last.
  if (during) await vi.advanceTimersByTimeAsync(10)
  Object.assign(state, during)
  size.destroy()
  await vi.advanceTimersByTimeAsync(10)
  // Only the calls that change the window are kept; questions such as `window.getBounds` are
  // dropped, so their number and order stay free.
  return call.mock.calls.filter(([name]) => /^window\.(set|un)/.test(name))
}

/** A film in a window, and what was asked of both. `press` gives the keys' events as the user does. */
async function filmInWindow(isFullScreen: boolean) {
  // Every question to the shell gets the same answer, which is how the controller learns the
  // window's first state.
  const call = vi.fn(async () => isFullScreen)
  vi.stubGlobal('shell', { call })
  const player = { enableFullscreenByApplication: vi.fn(), setApplicationFullscreen: vi.fn() }
  const fullscreen = new FullscreenController(player as unknown as Player)
  const toggled = vi.fn()
  const stop = subscribe(Events.PLAYER_TOGGLE_FULLSCREEN, toggled)
  onTestFinished(() => {
    stop()
    fullscreen.destroy()
    vi.unstubAllGlobals()
  })
  fullscreen.initialize()
  // Lets that answer arrive; a key pressed earlier would meet a controller that does not know the
  // state yet.
  await vi.advanceTimersByTimeAsync(0)
  const press = (key: string) => {
    for (const type of ['keydown', 'keyup'])
      document.body.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true }))
  }
  return { call, player, toggled, press }
}

test('Escape, pressed twice in a hurry, leaves full screen once and closes nothing else', async () => {
  const { toggled, press } = await filmInWindow(true)
  const heard = vi.fn()
  // This listener sits on the very element the keys are sent to, so it stays silent only if the
  // keyup is stopped before its turn comes.
  document.body.addEventListener('keyup', heard, { once: true })
  press('Escape')
  // No `FULLSCREEN_CHANGED` comes between the two presses, so the second one must be recognised as
  // belonging to a request already made.
  press('Escape')
  expect([toggled.mock.calls, heard.mock.calls]).toEqual([[[false]], []])
})

test('F11 enters full screen and leaves it; the menu bar and the player follow the window', async () => {
  const { call, player, toggled, press } = await filmInWindow(false)
  press('F11')
  // The desktop can also end full screen by itself.
  for (const isOn of [true, false, true]) {
    bus.$emit(IPCEvents.FULLSCREEN_CHANGED, isOn)
    await vi.advanceTimersByTimeAsync(0)
    expect(call.mock.lastCall).toEqual(['window.setMenuBarVisible', !isOn])
    expect(player.setApplicationFullscreen.mock.lastCall).toEqual([isOn])
  }
  // The last announced state was full screen, so this press asks for `false`, where the first
  // asked for `true`.
  press('F11')
  expect(toggled.mock.calls).toEqual([[true], [false]])
})

/**
 * The store hands back the same film object, so what a test sets on it is what the controller
 * sees. `ASK` makes the controller put the question of where to begin.
 */
function playbackOf(film: Video): PlaybackController {
  const player = { reset: vi.fn(), getCurrentTime: () => NaN } as unknown as Player
  const store = { getters: { 'Contents/getVideoFromId': () => film }, commit: vi.fn(), dispatch: vi.fn() }
  const prefs = { play: { resumingMode: ResumingMode.ASK } } as GlobalParameters
  return new PlaybackController(player, film, store as unknown as WindowStore, prefs)
}

// The first two rows have the same status and differ in `resumeFlag` alone: false means a pause
// and gets its own text, true gets the text that a queued film gets.
test.each([
  ['paused', OfflineStatus.Stopped, false, 'Téléchargement en pause'],
  ['without a network', OfflineStatus.Stopped, true, 'La suite de cette vidéo'],
  ['queued', OfflineStatus.Queued, false, 'La suite de cette vidéo'],
  ['finished', OfflineStatus.Finished, false, 'Un des fichiers est manquant'],
])('a film without its next fragment tells that its download is %s', async (_, status, resumeFlag, text) => {
  vi.spyOn(DownloadService.prototype, 'isIntact').mockResolvedValue(false)
  const reported = vi.spyOn(VykLoggerService.prototype, 'log').mockReturnValue()
  vi.spyOn(MessageOverlayService.prototype, 'warn').mockImplementation(async ({ content }) => told(content))
  const film = Object.assign(new Video('f1'), { resumeFlag })
  film.offline.status = status
  // The address in `uri` must not reach the report. The comparison below expects the same error
  // with that one field gone.
  const missing = {
    category: 1,
    code: 1001,
    message: '',
    extMessage: '404',
    data: { type: 'CONTENT', status: 404, uri: 'signed' },
  }
  playbackOf(film).onPlayerError(missing)
  // The check of the files answers through a promise, so the message comes only after pending
  // promises have run.
  await vi.advanceTimersByTimeAsync(0)
  expect(told.mock.lastCall![0]).toContain(text)
  expect(closed).toHaveBeenCalledOnce()
  const { data } = reported.mock.lastCall![0]
  expect(JSON.parse(data!)).toEqual({ ...missing, data: { type: 'CONTENT', status: 404 } })
})

test.each([
  ['damaged', OfflineStatus.Finished, false, 'supprimer et télécharger à nouveau'],
  ['intact', OfflineStatus.Finished, true, 'Merci de la relancer'],
  ['still on its way', OfflineStatus.Started, true, undefined],
])(
  'of a film that gets no further, its viewer hears whether it is damaged: one that is %s',
  async (_, status, isIntact, text) => {
    vi.spyOn(DownloadService.prototype, 'isIntact').mockResolvedValue(isIntact)
    vi.spyOn(VykLoggerService.prototype, 'log').mockReturnValue()
    const film = new Video('f1')
    film.offline.status = status
    playbackOf(film).onPlayerState('BUFFERING')
    // Buffering counts as a standstill only after a while; thirty seconds of the fake clock are
    // enough for the verdict.
    await vi.advanceTimersByTimeAsync(30_000)
    // Any text contains the empty one, so for a film still being downloaded it is the number of
    // closings, 0, that decides.
    expect(told.mock.calls.flat().join()).toContain(text ?? '')
    expect(closed).toHaveBeenCalledTimes(text ? 1 : 0)
  },
)

test('who leaves a film before he has said where to begin is not asked any longer', () => {
  const film = new Video('f1')
  // A film already begun is what gives rise to the question; `popin` returns the function that
  // takes the question back.
  film.playParameters.currentPlaybackPosition = 40
  const withdraw = vi.fn()
  vi.spyOn(ModalPopinService.prototype, 'popin').mockReturnValue(withdraw)
  const playback = playbackOf(film)
  // Not awaited, because it waits for the user's answer. Nothing runs between this call and
  // `destroy`, so the question must already be open before `initialize` first yields.
  void playback.initialize()
  playback.destroy()
  expect(withdraw).toHaveBeenCalledOnce()
})

// The duration is multiplied by 60, so 50 becomes 3000, and the age level becomes the player's own
// number, here 3. A film given without a season must have no `season` key.
test('an episode is described with its season and series, in the units of the player', () => {
  const episode = new Video('e1', 'Pilote')
  Object.assign(episode, {
    videoType: VideoType.Episode,
    episodeNumber: 3,
    duration: 50,
    csa: CsaLevel.Csa12,
  })
  const season = Object.assign(new Season('s1', 'Saison 2'), { seasonNumber: 2 })
  expect(VideoToContent.convert(episode, season, new Serie('r1', 'La Digue'))).toMatchObject({
    ...{ duration: 3000, csa: 3, episodeNumber: 3 },
    season: { number: 2, serieTitle: 'La Digue' },
  })
  expect(VideoToContent.convert(new Video('f1'))).not.toHaveProperty('season')
})

const closed = vi.fn()
const told = vi.fn()
let release = () => undefined as void
beforeEach(() => {
  vi.useFakeTimers()
  release = subscribe(Events.PLAYER_CLOSE, closed)
  expectLines('Player error', 'The licence was not renewed')
  // Both arguments are recorded, so a call of `told` from here has two entries, the second
  // undefined when there is no error type.
  vi.spyOn(MessageOverlayService.prototype, 'alert').mockImplementation(async ({ content, errorType }) =>
    told(content, errorType),
  )
})
afterEach(() => {
  release()
  vi.useRealTimers()
  // `closed` and `told` live as long as the file; without this a test would count the calls of the
  // one before it.
  vi.clearAllMocks()
})

/**
 * Without `failure` the renewal succeeds. The angle brackets in the title show whether it is
 * escaped before it enters a message.
 */
function recovery(usage: CommercializationUsage, failure?: unknown) {
  const film = Object.assign(new Video('v1', 'Le <phare>'), { commercializationUsage: usage })
  const renew = vi.fn(async () => {
    if (failure) throw failure
  })
  const reload = vi.fn(() => Promise.resolve())
  return { renew, reload, licence: new LicenceRecovery(film, { renew, reload }) }
}

/**
 * The rows below are evaluated while the file loads, so these names must be bound above the table.
 * `closed` and `told` are read only when a test runs.
 */
const { Sell, Rent } = CommercializationUsage

// The number is how many renewals are tried, the last text what the user is told. An ended rental
// is not renewed, while an ended purchase is renewed once and plays on silently. A failed renewal
// is told and closes the player, except during a maintenance, when neither happens here.
test.each([
  ['an ended rental', Rent, 'License has expired', undefined, 0, 'Le &lt;phare&gt; a expiré'],
  ['an ended purchase', Sell, 'License has expired', undefined, 1, undefined],
  ['a ticket that is refused', Sell, 'License has expired', new DownloadError({ code: 112 }), 1, 'a expiré'],
  [
    'a ticket that cannot be had',
    Sell,
    'Invalid Session ID',
    new DownloadError({ code: 108 }),
    1,
    'invalide',
  ],
  [
    'a platform that has no time',
    Sell,
    'License has expired',
    new VodError({ code: 1 }),
    1,
    'Veuillez réessayer',
  ],
  ['a maintenance', Sell, 'Invalid Session ID', new MaintenanceError({ message: '' }), 1, undefined],
  ['an unreadable session', Sell, 'Invalid Session ID', new Error('refused'), 1, 'semble être invalide'],
  ['a session that is still open', Sell, 'QuotaExceededError', undefined, 0, undefined],
  ['anything else', Sell, 'hardware says no', new Error('refused'), 1, 'semble être invalide'],
])('%s', async (_, usage, cause, failure, renewals, message) => {
  const { licence, renew } = recovery(usage, failure)
  licence.recover(cause)
  await vi.advanceTimersByTimeAsync(2000)
  expect(renew).toHaveBeenCalledTimes(renewals)
  // For the statistics, the code of a ticket that is no longer accepted.
  if (message) {
    // The code is expected for the one row whose text is exactly 'a expiré'. The rental's longer
    // text ends in the same words but comes without a renewal, hence without a code.
    expect(told.mock.lastCall).toEqual([
      expect.stringContaining(message),
      message === 'a expiré' ? 112 : undefined,
    ])
  }
  expect(closed).toHaveBeenCalledTimes(message ? 1 : 0)
})

test('a trouble that no licence cures ends, and after the screen is left nothing happens', async () => {
  const { licence, renew } = recovery(Sell)
  // Five complaints in a row lead to three renewals; after that the player is closed instead of
  // trying for ever.
  for (let i = 0; i < 5; i++) licence.recover('Invalid Session ID')
  await vi.advanceTimersByTimeAsync(0)
  expect([renew.mock.calls.length, closed.mock.calls.length > 0]).toEqual([3, true])

  closed.mockClear()
  licence.recover('hardware says no')
  // Leaving directly after the complaint must cancel what was still to come, even once the two
  // seconds have passed.
  licence.destroy()
  await vi.advanceTimersByTimeAsync(2000)
  expect(closed).not.toHaveBeenCalled()
})
