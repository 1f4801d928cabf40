/*
 * Plays out films on a fake engine and a fake clock and checks what reaches a stubbed `fetch`. In
 * most tests `measure` starts an agent, `tell` and `watchTo` move the film and the clock, and
 * `posted` reads back the bodies that were sent. `measure` has to come first, because it sets the
 * `agent` that the test drives and that is reset afterwards. The last two tests go around the
 * agent, to the error classes and to the collector for a bare video element.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { MediaEngine } from '@/lib/media-engine'
import { FakeEngine } from '../testing/fake-engine'
import type { KardoAgentConfig, SorvelMetadata } from '../types'
import { KARDOAgent, PlayerType } from '.'
import { MetricsCollectorZelPlayer } from './MetricsCollectorZelPlayer'
import { MetricsSession } from './MetricsSession'
import { talvekErrorOfEngine, talvekErrorOfZelPlayer } from './talvek-errors'

/** The record of a session, as the operator's service gets it. */
interface Session {
  status: string
  startLaunchDate: number
  watchStartDate?: number
  events: Record<'usage' | 'error' | 'profil', Record<string, unknown>[]>
  counts: Record<
    'playing' | 'paused' | 'buffering' | 'seeking',
    { count: number; duration: number } | undefined
  > &
    Record<'error' | 'profil', object[]>
  [field: string]: unknown
}

let engine: FakeEngine
let agent: KARDOAgent
const post = vi.fn<typeof fetch>()

beforeEach(() => {
  // A round start makes the expected dates readable: 1_000_500 is half a second after the launch.
  vi.useFakeTimers({ now: 1_000_000 })
  // The rejected calls are still recorded by the mock, so the tests also show that a failed
  // request does not keep later records from being sent.
  vi.stubGlobal('fetch', post.mockReset().mockRejectedValue(new Error('nobody answers')))
  // The second bandwidth is no multiple of 1000, so that the rounding to kbit/s shows: 2_400_400
  // becomes 2400.
  engine = Object.assign(new FakeEngine(), {
    version: '5',
    core: { videoTrack: { codec: 'avc1', mimeType: 'video/mp4' } },
    qualities: [
      { width: 640, height: 360, bandwidth: 800_000 },
      { width: 1280, height: 720, bandwidth: 2_400_400 },
    ],
    audioTracks: [{ id: 0, language: 'fre', kind: 'main', accessibility: ['visuallyImpaired'] }],
    selectedAudioTrack: 0,
  })
})
afterEach(() => {
  // Comes before the clock and `fetch` are restored, so that nothing the agent does at its end
  // reaches the real ones.
  agent.reset()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function measure(config: Partial<KardoAgentConfig> = {}, metadata?: SorvelMetadata) {
  agent = new KARDOAgent({ enable: true, serverUrl: 'https://operator/metrics', ...config })
  agent.init(document.createElement('video'), PlayerType.ENGINE, engine as unknown as MediaEngine)
  // `SID` is given twice; the record is expected to hold the last one, "two".
  agent.start('http://127.0.0.1/film.mpd?SID=one&SID=two', metadata)
  engine.tell('loaded')
}

/** The film does this now, `position` seconds from its beginning. */
function tell(
  event: 'play' | 'playing' | 'waiting' | 'seeking' | 'seeked' | 'pause',
  position = engine.currentTime,
) {
  // Set before the event is told, so that listeners read the new position.
  engine.currentTime = position
  engine.tell(event)
}
const watchTo = (position: number) => {
  // The clock moves by the distance still to go, as at normal speed: from 2 to 70 it runs 68
  // seconds. Timers that fall due on the way fire before the position changes. It works forwards
  // only.
  vi.advanceTimersByTime((position - engine.currentTime) * 1000)
  engine.currentTime = position
  engine.tell('timeupdate')
}

const posted = () =>
  post.mock.calls.map(
    ([, init]) => JSON.parse(String(init!.body)) as [date: number, type: string, payload: Session],
  )
/**
 * Takes the newest session record and skips the real-time ones, which may have been sent after it.
 */
const lastSession = () => posted().findLast(([, type]) => type === '/has/session/')![2]
const codes = (session: Session) => session.events.usage.map(({ typeCode }) => typeCode)

test('a film that is watched and stopped is reported when it plays, at intervals, and at its end', () => {
  measure({ recurrentMetricsInterval: 60 }, { contentId: 'V1', startPosition: 2 })
  tell('play', 2)
  tell('waiting')
  vi.advanceTimersByTime(500)
  // Loading, starting and buffering send nothing by themselves; the first record waits for
  // "playing".
  expect(posted()).toEqual([])
  tell('playing')
  expect(posted()).toMatchObject([[1_000_500, '/has/session/', { status: 'IN_PROGRESS' }]])
  engine.tell('qualitychanged', { currentLevel: { bandwidth: 2_400_400 } })
  watchTo(70)
  // The clock now stands 68.5 seconds after the start, so the 60-second timer has fired once,
  // which adds one record to the first.
  expect(posted()).toHaveLength(2)
  agent.stop()
  // Ten more minutes would bring ten more records if the timer still ran.
  vi.advanceTimersByTime(600_000)

  expect(posted()).toHaveLength(3)
  expect(post.mock.lastCall).toMatchObject([
    'https://operator/metrics',
    { method: 'POST', headers: { 'Content-Type': 'application/json; charset=UTF-8' } },
  ])
  const session = lastSession()
  // The body has been through JSON, which drops undefined fields, so `toEqual` also proves that
  // unknown ones such as `uuid` are absent, and `paused` and `seeking` with them. Playing lasts
  // from 1_000_500 to 1_068_500, which gives 68_000. The usages are the audio and subtitle choices
  // at the first play and the stop; the first play itself is not among them.
  expect(session).toEqual({
    clientSessionId: expect.stringMatching(/^1000000-\d+$/),
    pfsSessionId: 'two',
    startPosition: 2000,
    clientType: 'I',
    url: 'http://127.0.0.1/film.mpd?SID=one&SID=two',
    status: 'OK',
    userAgent: navigator.userAgent,
    contentId: 'V1',
    contentDuration: 100,
    watchStartDate: 1_000_500,
    watchEndDate: 1_068_500,
    maxPosition: 70_000,
    startLaunchDate: 1_000_000,
    startBufferingDate: 1_000_000,
    metadata: {
      application: {},
      player: { type: 'dash.js', version: '5' },
      encodingBr: [
        { width: 640, height: 360, bitrate: 800 },
        { width: 1280, height: 720, bitrate: 2400 },
      ],
      contentEncodingFormat: 'avc1',
      encapsulation: 'video/mp4',
    },
    condition: { bearers: [] },
    events: {
      error: [],
      profil: [{ date: 1_000_500, position: 2000, originBitrate: 0, changeBitrate: 2400 }],
      usage: [
        {
          date: 1_000_500,
          position: 2000,
          typeCode: 7,
          addInfos: 'id:0;lang:fre;kind:main;accessibility:visuallyImpaired',
        },
        { date: 1_000_500, position: 2000, typeCode: 8 },
        { date: 1_068_500, position: 70_000, typeCode: 3 },
      ],
    },
    counts: {
      error: [],
      profil: [{ changeBitrate: 2400, nb: 1, time: 68_000 }],
      playing: { count: 1, duration: 68_000 },
      buffering: { count: 1, duration: 500 },
    },
  })
  // The fields keep their order.
  expect(Object.keys(session).slice(0, 3)).toEqual(['clientSessionId', 'pfsSessionId', 'startPosition'])
})

test('seeks and pauses are told with where they led and how long they took', () => {
  measure()
  // A seek before the first play is not to be counted: below, `seeking` has a count of 1, from the
  // later one.
  tell('seeking', 5)
  tell('playing', 0)
  watchTo(60)
  // The engine already stands at 120 when it tells of the seek, yet the usage must give 60_000 as
  // its position, the last one known before.
  tell('seeking', 120)
  // Waiting in the middle of a seek belongs to the seek, which is why no `buffering` is expected.
  tell('waiting')
  tell('seeked')
  tell('playing')
  // Two pauses of 3 and 2 seconds add up to a count of 2 and a duration of 5000.
  for (const seconds of [3, 2]) {
    tell('pause')
    vi.advanceTimersByTime(seconds * 1000)
    tell('play')
    tell('playing')
  }
  agent.stop()
  const { events, counts } = lastSession()
  // The first two usages are the audio and subtitle choices, left out here.
  expect(events.usage.slice(2)).toMatchObject([
    { typeCode: 6, position: 60_000, addInfos: '60000;120000' },
    ...[2, 1, 2, 1, 3].map((typeCode) => ({ typeCode, position: 120_000 })),
  ])
  expect(counts).toMatchObject({ paused: { count: 2, duration: 5000 }, seeking: { count: 1 } })
  expect(counts).not.toHaveProperty('buffering')
})

test('a film that is moved while it is paused does not count as playing', () => {
  measure()
  tell('playing')
  tell('pause')
  tell('seeking', 40)
  tell('seeked')
  // The end of a seek must leave the film paused. If it went back to playing, this hour would
  // appear in the duration, which has to stay 0.
  vi.advanceTimersByTime(3_600_000)
  agent.stop()
  expect(lastSession().counts.playing).toEqual({ count: 1, duration: 0 })
})

test('an error ends a session as failed, and the next film begins another', () => {
  measure()
  // Told before the film plays, so the errors that follow carry this bearer.
  agent.updateNetworkCondition('00:00', 'wifi')
  tell('playing')
  const uri = 'http://127.0.0.1/1.m4s'
  const failure = { category: 1, code: 1001, message: 'No', data: { uri } }
  // The same failure is told twice as a warning and once as an error. Warnings fall into class 20
  // and the fatal one into 10, so they are counted apart, as 2 and 1.
  engine.tell('warning', failure)
  engine.tell('warning', failure)
  engine.tell('error', failure)
  // After the fatal error neither this pause nor a stop is added to the usages: the codes stay 7
  // and 8.
  tell('pause')
  // Starts the next film without a `stop`; the record read below is still the failed session's.
  agent.start('http://127.0.0.1/other.mpd')
  const failed = lastSession()
  expect(failed).toMatchObject({
    status: 'KO',
    condition: { bearers: [{ startDate: 1_000_000, bearer: 'wifi', networkMACAddress: '00:00' }] },
    counts: {
      error: [
        { talvekErrorCode: 20, nb: 2, bearer: 'wifi' },
        { talvekErrorCode: 10, nb: 1, bearer: 'wifi' },
      ],
    },
  })
  expect(failed.events.error.at(-1)).toMatchObject({ errorCode: 'BAD_HTTP_STATUS', url: uri })
  expect(codes(failed)).toEqual([7, 8])

  tell('playing')
  expect(lastSession()).toMatchObject({
    status: 'IN_PROGRESS',
    url: 'http://127.0.0.1/other.mpd',
    events: { error: [] },
  })
  // The clock has not moved since the first start, so the ids cannot differ by their time and must
  // differ in the part after the hyphen.
  expect(lastSession().clientSessionId).not.toBe(failed.clientSessionId)
})

test('of long lists only the beginning and the end are reported', () => {
  // The full list has 23 usages: 7 and 8, ten pairs of 2 and 1, then 3. The first three and the
  // last two leave 7, 8, 2, 1, 3.
  measure({ eventsFilter: { usage: { first: 3, last: 2 } } })
  tell('playing')
  for (let times = 0; times < 10; times++) {
    tell('pause')
    tell('play')
  }
  agent.stop()
  expect(codes(lastSession())).toEqual([7, 8, 2, 1, 3])
})

test('with `sendRealTimeEvents` each action is reported at once, as soon as the film plays', () => {
  measure({ sendRealTimeEvents: true })
  // A pause before the first play gets no record of its own, not even later.
  tell('pause')
  expect(posted()).toEqual([])
  tell('playing')
  tell('pause')
  // This bandwidth is none of the listed ones, and the change is reported all the same.
  engine.tell('qualitychanged', { currentLevel: { bandwidth: 1 } })
  expect(posted().map(([, type]) => type)).toEqual([
    '/has/session/',
    '/has/realtime/use',
    '/has/realtime/profil',
  ])
  // The single usage record is the pause, so the audio and subtitle choices of the first play are
  // not sent one by one.
  expect(posted()[1]![2]).toMatchObject({ event: { typeCode: 2 } })
})

test('without an address nothing is sent', () => {
  measure({ serverUrl: '' })
  tell('playing')
  agent.stop()
  expect(post).not.toHaveBeenCalled()
})

test('errors fall into the classes of the operator', () => {
  // Each row holds category, code, whether it is fatal, the video element's code, and the class
  // expected.
  const engineErrors = [
    [1, 1002, true, 0, 10],
    [1, 1002, false, 0, 20],
    [3, 3016, true, 3, 40],
    [3, 3016, true, 2, 20],
    [3, 3015, true, 2, 40],
    [6, 6007, true, 0, 41],
    [6, 6008, true, 0, 42],
    [6, 6011, true, 0, 43],
    [6, 6005, true, 0, 40],
    [4, 4013, true, 0, 99],
  ] as const
  for (const [category, code, isFatal, elementError, expected] of engineErrors) {
    // The code stands on both sides so that a failed comparison shows which row it was.
    expect([code, talvekErrorOfEngine(category, code, isFatal, elementError)]).toEqual([code, expected])
  }
  expect([3, 2, 21, 114, 115, 116, 117, 7].map((code) => talvekErrorOfZelPlayer(code, true))).toEqual([
    40, 51, 10, 40, 42, 43, 40, 99,
  ])
})

test('of a bare video element each winding is told once, and its errors by its owner', () => {
  const video = document.createElement('video')
  // A live stream without a known duration: the session is expected to hold `Infinity` for it.
  // With no tracks there are no audio or subtitle choices among the actions.
  const player = { getVersion: () => '1', isLive: () => true, getDuration: () => NaN, getTracks: () => [] }
  const collector = new MetricsCollectorZelPlayer({ ...player, getDashCore: () => undefined }, video)
  const given = { id: '1', uri: '', userAgent: '', playerType: '', playerVersion: '' }
  const session = new MetricsSession(given)
  collector.start(session)
  const happen = (...names: string[]) => names.forEach((name) => video.dispatchEvent(new Event(name)))
  happen('loadedmetadata', 'play', 'playing')
  // At a rate of 8 the seeks are steps of one winding, so the two of them give a single FFWD and
  // no SEEK.
  video.playbackRate = 8
  happen('seeking', 'seeked', 'seeking')
  video.playbackRate = 1
  happen('pause')
  collector.playerError({ name: 'DOWNLOAD', code: 21, message: '', stop: true, data: { url: 'film' } })
  collector.reset()
  // After `reset` the collector no longer listens: this play is missing from the actions.
  happen('play')
  expect(session.getMetrics('Action').map(({ action }) => action)).toEqual(['FFWD', 'PAUSE'])
  expect(session.getLastMetric('Error')).toMatchObject({ ocode: 10, url: 'film' })
  expect(session.getSession()).toMatchObject({ duration: Infinity, onError: true })
})
