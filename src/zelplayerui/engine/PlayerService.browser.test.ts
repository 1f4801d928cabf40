/*
 * Runs the real `CoreService` on a fake engine: a test lets the engine tell an event or calls a
 * method of the service, then checks the player's store, the events on the bus and the calls that
 * the engine recorded. The setup before each test leaves a film loaded, with the store still at
 * `BUFFERING`. Two of the shared values gather in order: `told` what the bus announced,
 * `engine.done` what was asked of the engine. Errors, volume and the replacement of films need a
 * wait, because part of their work happens in a later task.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { CoreService } from '../CoreService'
import { PlayerState } from '../enumerations'
import { BusEvents, type BusTable, ContentEvents, ZelPlayerUiEvents } from '../events'
import { FakeEngine } from '../testing/fake-engine'

let core: CoreService
let engine: FakeEngine
/**
 * Each entry is the name of an event followed by its values, so one comparison checks both order
 * and content.
 */
let told: unknown[][]
/**
 * A plain object instead of an element, so that a test can set `paused` directly; the follower
 * reads it at `seeked`, and `holdHiddenAds` when the page is hidden.
 */
let video: { paused: boolean }

beforeEach(() => {
  core = new CoreService()
  engine = new FakeEngine()
  told = []
  video = { paused: false }
  const { PLAYER_SEEKED, VOLUME_MUTE, VOLUME_CHANGE } = ZelPlayerUiEvents
  for (const name of [
    PLAYER_SEEKED,
    VOLUME_MUTE,
    VOLUME_CHANGE,
    ContentEvents.VIDEO_END,
    BusEvents.PLAYER_ERROR,
  ]) {
    core.bus.on(name as keyof BusTable, (...values: unknown[]) => told.push([name, ...values]))
  }
  // Has to come before `createPlayer`, which throws without a video and a container.
  core.playerService.setHtmlElements(video as HTMLVideoElement, document.body)
  core.playerService.createPlayer(engine.engines)
  void core.playerService.load({ url: 'film' })
  // Sets `isInitialized`, without which the handler of `ended` would emit `VIDEO_END` and then
  // return.
  engine.tell('loaded')
})

test('a film that has to wait counts as playing once it has moved on a little', () => {
  // The first time, 10, is only noted as the place of waiting. 10.05 is not past 10 + 0.1, but
  // 10.15 is, so the state changes without any `playing` event.
  const states = [10, 10.05, 10.15].map((time) => {
    engine.currentTime = time
    engine.tell('timeupdate')
    return core.playerStore.playerState
  })
  expect(states).toEqual([PlayerState.BUFFERING, PlayerState.BUFFERING, PlayerState.PLAYING])
})

test('a seek ends in the state in which it began', () => {
  // `seeked` chooses between `PAUSED` and `PLAYING` by this value alone, not by the state before
  // the seek.
  video.paused = true
  engine.currentTime = 42
  engine.tell('seeking')
  expect(core.playerStore.playerState).toBe(PlayerState.BUFFERING)
  engine.tell('seeked')
  expect(core.playerStore.playerState).toBe(PlayerState.PAUSED)
  expect(told).toEqual([[ZelPlayerUiEvents.PLAYER_SEEKED, 42]])
})

test('a film that is over stays so whatever its element still says, and can be played again to its end', () => {
  const { playerStore, playerService } = core
  const after = (...events: ('play' | 'pause' | 'playing' | 'seeking' | 'seeked' | 'ended')[]) => {
    for (const event of events) engine.tell(event)
    return [playerStore.playerState, playerService.isPlaybackInitialized()]
  }
  // The `pause` after the end is dropped; otherwise the state would go from `STOPPED` to `PAUSED`.
  expect(after('ended', 'pause')).toEqual([PlayerState.STOPPED, false])
  // `seeking` alone takes the film on again, so the events after it count as those of a running
  // film.
  expect(after('seeking', 'play', 'seeked', 'playing')).toEqual([PlayerState.PLAYING, true])
  expect(after('pause', 'ended')).toEqual([PlayerState.STOPPED, false])
})

test('muting is told with a volume of 0, and unmuting with the former one', async () => {
  const element = document.createElement('video')
  core.volumeService.follow(element, new AbortController().signal)
  Object.assign(element, { volume: 0.5, muted: true })
  // The element reports changes of volume and muting by events in later tasks, so the level is
  // polled. Its own `volume` stays 0.5 while it is muted.
  await expect.poll(() => core.volumeService.volumeLevel).toBe(0)
  element.muted = false
  await expect.poll(() => core.volumeService.volumeLevel).toBe(0.5)
  const { VOLUME_CHANGE, VOLUME_MUTE } = ZelPlayerUiEvents
  expect(told).toEqual([
    [VOLUME_CHANGE, 0.5],
    [VOLUME_MUTE, true],
    [VOLUME_CHANGE, 0],
    [VOLUME_MUTE, false],
    [VOLUME_CHANGE, 0.5],
  ])
})

/**
 * Code 1001 is the one whose name is extended with `data.type`, hence the `_CONTENT` in the
 * message expected below.
 */
const failure = {
  category: 1,
  code: 1001,
  message: 'No such file',
  data: { type: 'CONTENT', status: 404 },
} as const

test('an error is told in a moment, while the engine can still be asked, and then ends the film', async () => {
  // Puts the announcement into the same list as the engine's calls, which shows that it comes
  // before `reset`.
  core.bus.on(BusEvents.PLAYER_ERROR, () => engine.done.push('told'))
  engine.tell('error', failure)
  expect(told).toEqual([])
  await expect.poll(() => engine.done).toEqual(['load', 'told', 'reset'])
  expect(told).toMatchObject([
    [BusEvents.PLAYER_ERROR, { code: 1001, message: 'BAD_HTTP_STATUS_CONTENT', extMessage: 'No such file' }],
  ])
})

test('the error of a film that has been replaced meanwhile concerns nobody', async () => {
  engine.tell('error', failure)
  void core.playerService.load({ url: 'another film' })
  // Longer than the follower's timer, which has no delay; `load` has cleared it through `begin`.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect([told, engine.done, core.playerStore.playerState]).toEqual([
    [],
    ['load', 'load'],
    PlayerState.BUFFERING,
  ])
})

test.each([
  ['end', ContentEvents.VIDEO_END, () => engine.tell('ended')],
  ['failure', BusEvents.PLAYER_ERROR, () => engine.tell('error', failure)],
] as const)(
  'a film that a listener begins at the %s of another is not stopped with it',
  async (_, name, happen) => {
    // The new film begins inside the `emit`. After that the follower finds `isInitialized` false,
    // or its failure timer gone, and leaves the film alone.
    core.bus.on(name, () => void core.playerService.load({ url: 'next film' }))
    happen()
    await expect.poll(() => told.length).toBe(1)
    expect([engine.done, core.playerStore.playerState]).toEqual([['load', 'load'], PlayerState.BUFFERING])
  },
)

test('an advertisement waits while the page is hidden, unless the host or the user has paused it anyway', () => {
  const asked = (hidden: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
    document.dispatchEvent(new Event('visibilitychange'))
    // Empties the list, so each result holds only the calls that this one change of visibility
    // caused.
    return engine.done.splice(0).join()
  }
  onTestFinished(() => void vi.restoreAllMocks())
  core.configStore.holdsHiddenAds = true
  engine.done.splice(0)
  expect([asked(true), asked(false)]).toEqual(['', ''])
  engine.tell('adBreakStarted')
  expect([asked(true), asked(false)]).toEqual(['pause', 'play'])
  // The engine is asked to pause even so, but the advertisement does not count as held and is not
  // resumed.
  video.paused = true
  expect([asked(true), asked(false)]).toEqual(['pause', ''])
  // `isPlayingAds` is still true here, so the missing `pause` shows that the visibility listener
  // is gone.
  void core.playerService.reset()
  expect([asked(true), asked(false)]).toEqual(['destroy', ''])
})

test('subtitles are switched on with the track that was chosen, and else with the first', () => {
  const track = (name: string) => ({ name, active: false, roles: [] as [], accessibility: [] as [] })
  core.playerService.enableText(true)
  expect(core.playerStore.textEnabled).toBe(false)
  engine.textTracks = [track('fre'), track('eng'), track('ger')]
  core.playerService.enableText(true)
  expect(engine.selectedTextTrack).toBe(0)
  // A selected track, here 2, is kept; only when none is selected does `enableText` take track 0.
  engine.selectedTextTrack = 2
  core.playerService.enableText(true)
  expect([engine.selectedTextTrack, core.playerStore.textEnabled]).toEqual([2, true])
})

test("no limit of the picture's bitrate goes over the host's own", () => {
  const limit = () => engine.configuration.dashConfiguration?.streaming?.abr?.maxBitrate?.video
  const limits = (...wanted: number[]) =>
    wanted.map((each) => (core.playerService.setMaxBitrate(each), limit()))
  expect(limits(3000, -1)).toEqual([3000, -1])
  core.playerService.setConfig({ dashConfiguration: { streaming: { abr: { maxBitrate: { video: 2000 } } } } })
  // The lower limit wins: 3000 against 2000 gives 2000, and 1000 stays. -1 and NaN are left out of
  // the comparison, so the host's 2000 remains.
  expect(limits(3000, 1000, -1, NaN)).toEqual([2000, 1000, 2000, 2000])

  core.playerService.setMaxBitrate(1000)
  // `setConfig` hands the engine the host's 2000 again, so the user's 1000 has to be applied after
  // it.
  core.playerService.setConfig({ preferredAudioLanguage: 'eng' })
  expect(limit()).toBe(1000)
  // The host's limit holds for the next engine, the user's does not.
  void core.playerService.reset()
  engine = new FakeEngine()
  core.playerService.createPlayer(engine.engines)
  void core.playerService.load({ url: 'film' })
  expect(limit()).toBe(2000)
})

test("the host's configuration goes over the player's, at once and for every film", () => {
  core.playerService.setConfig({
    dashConfiguration: { streaming: { buffer: { bufferTimeAtTopQuality: 4 } } },
    preferredAudioLanguage: 'eng',
  })
  core.playerService.setDefaultAudioLanguage('fre')
  core.playerService.setDefaultTextLanguage('fre', 'captions')
  void core.playerService.load({ url: 'film' })
  // 'eng' wins over 'fre' because `load` merges the host's configuration last. The 30 comes from
  // the base configuration and survives beside the host's 4.
  expect(engine.configuration).toMatchObject({
    autostart: false,
    preferredAudioLanguage: 'eng',
    preferredTextLanguage: 'fre',
    preferredTextKind: { accessibility: 'hardOfHearing' },
    dashConfiguration: { streaming: { buffer: { stableBufferTime: 30, bufferTimeAtTopQuality: 4 } } },
  })
})
