/*
 * Runs the engine in a real browser against a media server, from the first load to the last
 * `destroy`. Each test gets a new page, a new engine and an empty list of events, while `engines`
 * is shared by all of them. A test configures, then loads, then plays, and reads the results from
 * the recorded events or from the video element. As playback takes its own time, most results are
 * polled with `soon`. For protected films `storeLicence` puts a licence into the module first, and
 * `storedLicence` turns its id into a configuration.
 */
import { afterEach, beforeEach, expect, inject, test, vi } from 'vitest'
import { installDecryptionModule } from '@/shell/chromium/decryption'
import { fromBase64 } from '../base64'
import { browserKeySystems, KeySystem } from '../licences/key-system'
import { postLicenceRequest } from '../licences/licence-request'
import {
  createMediaEngines,
  SUBTITLE_LAYER,
  type EngineEvents,
  type MediaEngine,
  type StreamingConfiguration,
} from './index'

const host = inject('mediaHost')
const clearFilm = `${host}/media/shapes/manifest.mpd`
const protectedFilm = `${host}/media/lighthouse/manifest.mpd`
/**
 * One set for the whole file: each call adds its own key listener to the window, and its log level
 * outlives a single test.
 */
const engines = createMediaEngines()

let engine: MediaEngine
let video: HTMLVideoElement
/**
 * Forgetting means assigning a new array. That works because the listeners look up this variable
 * anew for each event.
 */
let events: { type: keyof EngineEvents }[]

/**
 * `as const` keeps the literal names, which `engine.on` needs for its types.
 */
const names = [
  ...(['loaded', 'trackschanged', 'play', 'pause', 'playing', 'waiting', 'seeking', 'seeked'] as const),
  ...(['timeupdate', 'ended', 'qualitychanged', 'error', 'warning'] as const),
]
/**
 * Keeps the order in which the events came. Without any type it gives an empty list.
 */
const seen = (...types: (keyof EngineEvents)[]) => events.filter(({ type }) => types.includes(type))
const subtitles = () => document.querySelector(`.${SUBTITLE_LAYER}`)!.textContent!.trim()
/**
 * Tries again every 20 ms and fails with the last error of the check after 8 s.
 */
const soon = (check: () => void) => vi.waitFor(check, { timeout: 8000, interval: 20 })
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
const playedTo = (time: number) => soon(() => expect(video.currentTime).toBeGreaterThan(time))

// The order matters: the page has to be there before `create`, which looks up the video element by
// its id and throws without it, and the listeners are added before a test can load anything.
beforeEach(() => {
  installDecryptionModule('1.0.0')
  document.body.innerHTML = `<div id="player" style="position:relative;width:640px">
    <video id="film" style="width:100%"></video><div class="${SUBTITLE_LAYER}"></div></div>`
  video = document.querySelector('video')!
  engine = engines.create('film', document.querySelector('#player')!)
  events = []
  for (const name of names) engine.on(name, (event) => events.push(event))
})
afterEach(async () => {
  // Spies go first, so that the engine is taken down with the real timers and clocks. Waiting for
  // `destroy` keeps the old engine out of the next test's page.
  vi.restoreAllMocks()
  await engine.destroy()
})

/**
 * The tests use it both to store licences and to open them again, so the session type has to be
 * the persistent one.
 */
const openKeySystem = () =>
  KeySystem.open(browserKeySystems, 'com.widevine.alpha', {
    videoCapabilities: [{ contentType: 'video/mp4;codecs="avc1.640015"' }],
    sessionTypes: ['persistent-license'],
  })

/** Stores a licence as the download of the film does. */
async function storeLicence(policy: object): Promise<string> {
  const keySystem = await openKeySystem()
  const manifest = await fetch(protectedFilm).then((answer) => answer.text())
  // A manifest without this element makes the test stop here, as there is nothing to ask a licence
  // for.
  const pssh = fromBase64(/<cenc:pssh>(.*)<\/cenc:pssh>/.exec(manifest)![1]!)
  // The policy travels in the query, so each test decides what kind of licence the server gives.
  // JSON has quotes and braces and must be encoded for that.
  const address = `${host}/licence?policy=${encodeURIComponent(JSON.stringify(policy))}`
  // The callback takes the module's message to the server and returns the answer to the session.
  const session = await keySystem.createSession('persistent-license', pssh, (body) =>
    postLicenceRequest(address, { headers: {}, body, allowCrossSiteCredentials: false }),
  )
  // Closed before its id is given away: a licence that is still open cannot be loaded a second
  // time, as the test with `openLicence` shows.
  await session.close()
  return session.id
}

/**
 * The session ids name the licences to open. The key system's name has to be the same in both
 * places.
 */
const storedLicence = (...sessionIds: string[]) => ({
  drm: {
    servers: { 'com.widevine.alpha': '' },
    advanced: {
      'com.widevine.alpha': {
        persistentStateRequired: true,
        sessionIds,
        audioRobustness: 'SW_SECURE_CRYPTO',
        videoRobustness: 'SW_SECURE_DECODE',
      },
    },
  },
})

test('a film starts where it was left, in the wanted languages', async () => {
  // The film declares "fre", but the wish says "fra": both become "fr" when they are compared.
  engine.configure({ preferredAudioLanguage: 'eng', preferredTextLanguage: 'fra' })
  let told: unknown
  // Read inside the event, which shows that duration and tracks are in place by the time it is
  // told.
  engine.on('loaded', () => (told = [engine.duration, engine.audioTracks.length, engine.textTracks.length]))
  await engine.load({ url: clearFilm, startTime: 10 })

  expect(told).toEqual([32, 2, 1])
  // One of the two is `loaded`, as it filled `told`. That leaves room for one more, so the start
  // at 10 s cannot be reported as a seek with all its events.
  expect(seen('trackschanged', 'loaded', 'seeking', 'seeked', 'timeupdate', 'pause')).toHaveLength(2)
  expect(video.paused).toBe(true)
  expect(engine.currentTime).toBe(10)
  expect(engine.audioTracks).toMatchObject([
    { id: 0, language: 'fre', roles: ['main'], active: false, codec: 'mp4a.40.2', mimeType: 'audio/mp4' },
    { id: 1, language: 'eng', active: true },
  ])
  expect(engine.textTracks).toMatchObject([{ name: 'fre-subtitle', language: 'fre', active: true }])
  expect(engine.qualities).toContainEqual({ width: 1280, height: 720, bandwidth: 5_100_000 })

  await engine.play()
  await soon(() => expect(subtitles()).toBe('Chacun tourne à son tour.'))
  await playedTo(10.5)
})

test('a film that is left at its end starts there', async () => {
  // 100 s lies far beyond the 32 s of the film, and has to be brought back to its end.
  await engine.load({ url: clearFilm, startTime: 100 })
  expect(engine.currentTime).toBeGreaterThan(31)
})

test('a change of tracks is announced with the new choice in place', async () => {
  await engine.load({ url: clearFilm })
  expect([engine.selectedAudioTrack, engine.selectedTextTrack]).toEqual([0, -1])
  const announced: unknown[] = []
  // Added after the load, so that only the changes below are counted. It reads the engine and not
  // the event, to see whether the new choice is already there.
  engine.on('trackschanged', ({ emittedBy }) =>
    announced.push([emittedBy, engine.audioTracks.map(({ active }) => active), engine.selectedTextTrack]),
  )
  engine.selectedAudioTrack = 1
  engine.selectedTextTrack = 0
  await engine.play()
  await soon(() => expect(subtitles()).toBe('Dix-huit carreaux entrent en scène.'))
  engine.selectedTextTrack = -1
  // One entry for each of the three assignments, in their order; the audio choice stays while the
  // subtitles come and go.
  expect(announced).toEqual([
    ['setAudio', [false, true], -1],
    ['setSubtitle', [false, true], 0],
    ['setSubtitle', [false, true], -1],
  ])
  await soon(() => expect(subtitles()).toBe(''))
})

test('a protected film plays from its stored licence, without a word to the licence server', async () => {
  engine.configure(storedLicence(await storeLicence({ type: 'usable', until: null })))
  // Only now, because storing the licence uses `fetch` itself.
  const requests = vi.spyOn(window, 'fetch')
  await engine.load({ url: protectedFilm })
  await engine.play()
  await playedTo(1)
  expect(requests).not.toHaveBeenCalled()
  expect(video.getVideoPlaybackQuality().totalVideoFrames).toBeGreaterThan(10)
  // A property of Chromium that the DOM types lack, hence by its name. It shows that the sound was
  // decoded too, not just the picture.
  expect(video).toHaveProperty(
    'webkitAudioDecodedByteCount',
    expect.toSatisfy((bytes: number) => bytes > 1000),
  )
})

test('a film stops when the time of its licence is over', async () => {
  // The time runs from before the licence is stored, so somewhat less than 2.5 s is left when the
  // film begins.
  engine.configure(storedLicence(await storeLicence({ type: 'usable', until: Date.now() + 2500 })))
  await engine.load({ url: protectedFilm })
  await engine.play()
  await soon(() => expect(seen('error')).toMatchObject([{ category: 6, code: 6011 }]))
  const stopped = video.currentTime
  expect(stopped).toBeGreaterThan(1)
  // One digit of precision: the two may differ by less than 0.05 s.
  expect(engine.currentTime).toBeCloseTo(stopped, 1)
  // A new wish to play must not move the picture, so the position has to be exactly the same
  // afterwards.
  void engine.play()
  await pause(500)
  expect(video.currentTime).toBe(stopped)
})

const notFound = { category: 1, code: 1001 }
// Each row gives the end of the title, the address and the least that the one error must contain.
test.each([
  [
    'whose manifest is missing',
    `${host}/media/none/manifest.mpd`,
    { ...notFound, data: { type: 'MANIFEST', status: 404 } },
  ],
  ['whose manifest is none', `${host}/certificate`, { category: 4, code: 4013 }],
  [
    'that lacks a fragment',
    `${host}/media-lacking/m4s/shapes/manifest.mpd`,
    { ...notFound, data: { type: 'CONTENT', status: 404, uri: expect.stringContaining('.m4s') } },
  ],
  [
    'that lacks its beginning',
    `${host}/media-lacking/init/shapes/manifest.mpd`,
    { ...notFound, data: { type: 'CONTENT', status: 404, uri: expect.stringContaining('init.mp4') } },
  ],
  ['on a server that is gone', 'http://127.0.0.1:9/manifest.mpd', { category: 1, code: 1002 }],
  ['that is encrypted, without a key system', protectedFilm, { category: 6, code: 6010 }],
])('a film %s fails once, and its load stays pending', async (_, url, error) => {
  const settled = vi.fn()
  void engine.load({ url }).finally(settled)
  await soon(() => expect(seen('error')).toMatchObject([error]))
  // Whatever comes during the pause would be a second report of the same failure.
  events = []
  await pause(300)
  expect(events).toEqual([])
  expect(settled).not.toHaveBeenCalled()
})

// The licences are made by functions, as the table is built before `beforeEach` has installed a
// module.
test.each([
  ['has ended', () => storeLicence({ type: 'expired', since: 1 }), 6011, 'License has expired'],
  ['is not for this screen', () => storeLicence({ type: 'output-restricted' }), 6018, ''],
  ['is unknown', async () => 'unknown', 6005, 'Invalid Session ID'],
  ['is open elsewhere', () => openLicence(), 6005, 'QuotaExceededError'],
  ['was written by another module', () => licenceOfOtherModule(), 6005, 'InvalidStateError'],
])('a film whose licence %s tells why it does not play', async (_, makeLicence, code, text) => {
  engine.configure(storedLicence(await makeLicence()))
  void engine.load({ url: protectedFilm })
  await soon(() => expect(seen('error')).toHaveLength(1))
  expect(seen('error')).toMatchObject([{ category: 6, code, message: expect.stringContaining(text) }])
})

/**
 * Returns with the session still open in a key system of its own, which keeps the engine from
 * opening it.
 */
async function openLicence(): Promise<string> {
  const id = await storeLicence({ type: 'usable', until: null })
  const keySystem = await openKeySystem()
  await keySystem.loadSession(id)
  return id
}

async function licenceOfOtherModule(): Promise<string> {
  const id = await storeLicence({ type: 'usable', until: null })
  // Swapping the module before storing would make the licence its own, and the engine could open
  // it.
  installDecryptionModule('2.0.0')
  return id
}

test('a fragment that is still on its way is waited for', async () => {
  engine.configure({ dashConfiguration: { streaming: { fragmentRequestTimeout: 200 } } })
  // 3.5 s is many times the 200 ms after which a request is given up, so several attempts fail
  // before the server answers.
  const until = Date.now() + 3500
  await engine.load({ url: `${host}/media-held/${until}/shapes/manifest.mpd` })
  // The load may not resolve before the fragments are let go.
  expect(Date.now()).toBeGreaterThan(until)
  expect(seen('warning')[0]).toMatchObject({ category: 1, code: 1003 })
  expect(seen('error')).toEqual([])
})

test('a film takes the place of the one that plays, under the same licence', async () => {
  engine.configure(storedLicence(await storeLicence({ type: 'usable', until: null })))
  await engine.load({ url: protectedFilm })
  await engine.play()
  const overtaken = vi.fn()
  events = []
  // Not awaited: the next load overtakes it, and its promise then neither resolves nor rejects.
  void engine.load({ url: clearFilm }).finally(overtaken)
  // Opens the same licence again, which works only once the first film has given it up.
  await engine.load({ url: protectedFilm, startTime: 5 })
  // What the old film does while it is taken down must not reach the listeners.
  expect(seen('pause', 'timeupdate', 'seeked')).toEqual([])
  await engine.play()
  await playedTo(5.2)
  expect(overtaken).not.toHaveBeenCalled()
  expect(seen('error')).toEqual([])
})

test('the licence of a film can be opened as soon as the film is ended', async () => {
  const id = await storeLicence({ type: 'usable', until: null })
  engine.configure(storedLicence(id))
  await engine.load({ url: protectedFilm })
  await engine.play()
  // Opened before the reset, so that nothing is awaited between the reset and the new session.
  const keySystem = await openKeySystem()
  engine.reset()
  const session = await keySystem.loadSession(id)
  await session.close()
})

test('nothing comes after a reset, not even after one in the middle of an event', async () => {
  // The reset comes from within a listener, while the engine is still busy telling the event.
  engine.on('loaded', () => engine.reset())
  void engine.load({ url: clearFilm })
  await soon(() => expect(seen('loaded')).toHaveLength(1))
  events = []
  await pause(500)
  expect(events).toEqual([])
  expect(video.src).toBe('')
})

test('the picture can be held below a bitrate while it plays', async () => {
  // The speed of an earlier film lets this one begin at its best.
  localStorage.setItem('dashjs_video_bitrate', JSON.stringify({ bitrate: 50_000, timestamp: Date.now() }))
  const configure = (streaming: StreamingConfiguration) =>
    engine.configure({ dashConfiguration: { streaming } })
  // With only about 4 s loaded ahead, a change of quality soon reaches the screen.
  configure({ buffer: { stableBufferTime: 4, bufferTimeAtTopQuality: 4 } })
  await engine.load({ url: clearFilm })
  video.playbackRate = 3
  await engine.play()
  await playedTo(4)
  expect(video.videoWidth).toBe(1280)
  // In kbit/s, while `bandwidth` counts bits: 5,100,000 is now too much, and 1,500,000 still fits
  // under 2,000,000.
  configure({ abr: { maxBitrate: { video: 2000 } } })
  await soon(() =>
    expect(seen('qualitychanged').at(-1)).toMatchObject({ currentLevel: { bandwidth: 1_500_000 } }),
  )
  expect(video.videoWidth).toBe(640)
})

test('an online film asks for its licence through the filters', async () => {
  const address = `${host}/licence?policy=${encodeURIComponent('{"type":"usable","until":null}')}`
  engine.configure({ drm: { servers: { 'com.widevine.alpha': address } } })
  const requests = vi.spyOn(window, 'fetch')
  // The filter changes the request in place.
  engine.addLicenceRequestFilter((request) => (request.headers['tv_token'] = `for ${request.drm}`))
  await engine.load({ url: protectedFilm })
  await engine.play()
  await playedTo(0.5)
  // `headers` is compared as a whole, so no other header may be sent along.
  expect(requests).toHaveBeenCalledWith(
    address,
    expect.objectContaining({ headers: { tv_token: 'for com.widevine.alpha' } }),
  )
})

/**
 * The key is used as the title of the test, as the type in the manifest and in the data URI.
 */
const lines = {
  'text/vtt': 'WEBVTT\n\n00:00.000 --> 00:20.000\nBonjour',
  'application/ttml+xml': `<tt xmlns="http://www.w3.org/ns/ttml" xml:lang="fr"><body><div>
    <p begin="00:00:00.000" end="00:00:20.000">Bonjour</p></div></body></tt>`,
}
test.each(Object.entries(lines))(
  'subtitles in a file of the type %s are drawn in the layer',
  async (type, text) => {
    const manifest = await fetch(clearFilm).then((answer) => answer.text())
    const set = `<AdaptationSet contentType="text" mimeType="${type}" lang="fre"><Representation id="text" bandwidth="1">
    <BaseURL>data:${type};base64,${btoa(text)}</BaseURL></Representation></AdaptationSet>`
    // The pattern is greedy: it takes everything from the set with id 4 to the last closing tag.
    // The base URL is needed because the changed manifest comes from a blob, against which
    // relative addresses would not lead to the server.
    const changed = manifest
      .replace(/<AdaptationSet id="4"[\s\S]*<\/AdaptationSet>/, set)
      .replace('<Period', `<BaseURL>${host}/media/shapes/</BaseURL><Period`)
    const url = URL.createObjectURL(new Blob([changed], { type: 'application/dash+xml' }))
    engine.configure({ preferredTextLanguage: 'fre' })
    await engine.load({ url })
    await engine.play()
    await soon(() => expect(subtitles()).toBe('Bonjour'))
    // The text has to be drawn as elements of the layer.
    expect(document.querySelector(`.${SUBTITLE_LAYER} p span`)).toBeTruthy()
  },
)

test('ten films in a row leave nothing behind', async () => {
  // Before the first load, as earlier timers are not counted.
  const timers = watchTimers()
  const headElements = document.head.childElementCount
  const id = await storeLicence({ type: 'usable', until: null })
  for (let film = 0; film < 10; film++) {
    engine.configure({ ...storedLicence(id), preferredTextLanguage: 'fre' })
    await engine.load({ url: protectedFilm, startTime: film })
    await engine.play()
    await playedTo(film + 0.1)
    // Makes sure that the count works; otherwise the zero at the end would prove nothing.
    expect(timers.size).toBeGreaterThan(0)
    await engine.destroy()
    // `afterEach` destroys the last one, which never loads a film.
    engine = engines.create('film', document.querySelector('#player')!)
  }
  expect([video.src, video.mediaKeys, document.querySelectorAll('video').length]).toEqual(['', null, 1])
  expect([document.querySelector(`.${SUBTITLE_LAYER}`)!.innerHTML, document.head.childElementCount]).toEqual([
    '',
    headElements,
  ])
  // Fails if one of the ten films has left the licence open.
  await (await openKeySystem()).loadSession(id).then((session) => session.close())
  await soon(() => expect(timers.size).toBe(0))
  // A timer that starts another would show up again in this time.
  await pause(300)
  expect(timers.size).toBe(0)
}, 60_000)

/** The timers that are running, of those started from now on. */
function watchTimers(): Set<number> {
  const running = new Set<number>()
  // The real functions, taken before they are replaced, or the replacements would call themselves.
  const { setTimeout, setInterval, clearTimeout, clearInterval } = window
  // A timeout that fires is over, so it leaves the set before its action runs, which may start the
  // next one.
  vi.spyOn(window, 'setTimeout').mockImplementation(((act: () => void, ms: number) => {
    const id = setTimeout(() => {
      running.delete(id)
      act()
    }, ms)
    running.add(id)
    return id
  }) as never)
  // An interval stays in the set until it is cleared. Both kinds share one range of ids in
  // browsers, so one set is enough.
  vi.spyOn(window, 'setInterval').mockImplementation(((act: () => void, ms: number) => {
    const id = setInterval(act, ms)
    running.add(id)
    return id
  }) as never)
  for (const [name, clear] of [
    ['clearTimeout', clearTimeout],
    ['clearInterval', clearInterval],
  ] as const) {
    // Ids from before the watch are not in the set, but are still cleared.
    vi.spyOn(window, name).mockImplementation((id) => {
      running.delete(id as number)
      clear(id)
    })
  }
  return running
}

test('Ctrl+Alt+Shift+V and the debug panel show what the engine does', async () => {
  // Without `key`: the code of the key alone has to be enough.
  const press = { code: 'KeyV', ctrlKey: true, altKey: true, shiftKey: true }
  window.dispatchEvent(new KeyboardEvent('keydown', press))
  expect([engines.logLevel, engine.logLevel]).toEqual([5, 5])
  // The second press returns to 0, which also leaves the shared level as it was for other tests.
  window.dispatchEvent(new KeyboardEvent('keydown', press))
  expect([engines.logLevel, engine.logLevel]).toEqual([0, 0])

  engine.debugPanel.title = `player / ${engine.debugPanel.title}`
  await engine.load({ url: clearFilm })
  engine.debugPanel.show(true, document.body)
  // A dot does not match a line break, so title and time must stand on two lines that follow each
  // other.
  expect(document.body.textContent).toMatch(/player \/ dash\.js 5.*\n.* of 32\.0 s/)
  engine.debugPanel.show(false)
  expect(document.body.textContent).not.toContain('dash.js')
})
