/*
 * Plays clear and protected films through the shared test player and checks starts, seeks, tracks,
 * quality, subtitles and what is left behind. Seeks get most of the attention, and some tests hold
 * back data, fake timers or block the page to hit moments that are otherwise rare. The imported
 * `engine` is a live binding: after `createEngine` the same name stands for the new engine. Events
 * are recorded by the test player and cleared with `forgetEvents` when only later ones count. A
 * configuration with a licence has to be set before the load that needs it.
 */
import { expect, test, vi } from 'vitest'
import { SUBTITLE_LAYER, type StreamingConfiguration } from './index'
import {
  clearFilm,
  createEngine,
  engine,
  engines,
  forgetEvents,
  host,
  openKeySystem,
  pause,
  playedTo,
  protectedFilm,
  seen,
  soon,
  storedLicence,
  storeLicence,
  subtitles,
  video,
} from './testing/player'
import { watchTimers } from './testing/timers'

test('a film starts where it was left, in the wanted languages', async () => {
  // "fra" has to find the track that the manifest calls "fre".
  engine.configure({ preferredAudioLanguage: 'eng', preferredTextLanguage: 'fra' })
  let told: unknown
  // Taken while the event is told, not after the load, to show that listeners can already use
  // these values.
  engine.on('loaded', () => (told = [engine.duration, engine.audioTracks.length, engine.textTracks.length]))
  await engine.load({ url: clearFilm, startTime: 10 })

  expect(told).toEqual([32, 2, 1])
  // `loaded` is one of the two, so a start at 10 s may not bring a full set of seek events.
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

test('a film waits for the word to play, even when an earlier one came too soon', async () => {
  // Nothing is loaded yet, and this early word must not be kept for the film that follows.
  void engine.play()
  await engine.load({ url: clearFilm })
  await pause(100)
  expect([video.paused, video.currentTime]).toEqual([true, 0])
})

test('a film that is left at its end starts there', async () => {
  await engine.load({ url: clearFilm, startTime: 100 })
  expect(engine.currentTime).toBeGreaterThan(31)
})

test('a film ends once, also when dash.js sees its end before the element does', async () => {
  // The real function, as the replacement below needs it.
  const { setInterval } = window
  // dash.js looks for the end every 200 ms: let it be faster than the element.
  vi.spyOn(window, 'setInterval').mockImplementation(((act: () => void, ms: number) =>
    setInterval(act, ms === 200 ? 1 : ms)) as typeof setInterval)
  // Leaves one second to play until the end at 32 s.
  await engine.load({ url: clearFilm, startTime: 31 })
  await engine.play()
  await soon(() => expect(seen('ended')).toHaveLength(1))
  // Time for a second `ended`, from whichever of the two is later.
  await pause(300)
  expect(seen('ended')).toHaveLength(1)
})

test('a paused film shows every moment that it is sent to, also at the edge of what is loaded', async () => {
  // A small buffer, so that most of the places below are not loaded yet when the film is sent
  // there.
  engine.configure({ dashConfiguration: { streaming: { buffer: { bufferTimeAtTopQuality: 4 } } } })
  await engine.load({ url: clearFilm })
  // Far ahead, back, the very end and the beginning. Each seek is awaited before the next, so the
  // number of `seeked` events is the turn plus one.
  for (const [turn, time] of [20, 8, 4, 32, 12, 0].entries()) {
    engine.currentTime = time
    await soon(() => expect(seen('seeked')).toHaveLength(turn + 1))
    // The film is 32 s long, and has to play on to its end.
    expect(engine.currentTime).toBeCloseTo(Math.min(time, 31.5))
  }
  // None is by dash.js itself, which would miss the next one meanwhile.
  expect(seen('seeking')).toHaveLength(6)
})

/** Resolves when data have come that reach beyond `time`, before dash.js hears of them. */
function dataBeyond(time: number): Promise<void> {
  // Kept to do the real append from within the mock.
  const { appendBuffer } = SourceBuffer.prototype
  const appends = vi.spyOn(SourceBuffer.prototype, 'appendBuffer')
  return new Promise((resolve) => {
    appends.mockImplementation(function (this: SourceBuffer, data) {
      const check = () => {
        // Without any range `end(0)` would throw, so the length is checked first. Otherwise only
        // the first range counts: it has to end after `time`.
        if (!this.buffered.length || this.buffered.end(0) <= time) return
        appends.mockRestore()
        resolve()
      }
      // A capturing listener on the buffer runs before the ordinary ones. What awaits the promise
      // goes on right after it, so the test can act before dash.js has heard of the data.
      this.addEventListener('updateend', check, { capture: true, once: true })
      appendBuffer.call(this, data)
    })
  })
}

// The second entry replaces a part of each later address, and the third says how long to wait
// between the two seeks. The first row replaces it by itself and so changes nothing.
test.each([
  ['at once', '/media/', async () => undefined],
  ['from a place whose data has not come yet', '/media-held/never/', () => pause(1000)],
  [
    'just when the data of that place come',
    '/media-held/late/',
    async () => {
      await pause(1000)
      // Not awaited, so that the watch on the buffers is in place before any data can arrive.
      void fetch(`${host}/release/late`)
      await dataBeyond(20)
    },
  ],
])('a film that was sent on goes back %s', async (_, place, wait) => {
  const { open } = XMLHttpRequest.prototype
  const requests = vi.spyOn(XMLHttpRequest.prototype, 'open')
  engine.configure({ dashConfiguration: { streaming: { buffer: { bufferTimeAtTopQuality: 4 } } } })
  await engine.load({ url: clearFilm })
  // Only after the load, so that the beginning of the film comes as usual and just what is asked
  // for later is held.
  requests.mockImplementation(function (this: XMLHttpRequest, method, url) {
    open.call(this, method, String(url).replace('/media/', place), true)
  })
  engine.currentTime = 20
  await wait()
  engine.currentTime = 3
  // From here on requests go to their own addresses again.
  requests.mockRestore()
  // A ready state above 2 means that there is data to play on, not only the one picture. The time
  // is rounded, as a seek may land slightly beside its aim.
  const isThere = () => [video.seeking, video.readyState > 2, Math.round(video.currentTime)]
  await soon(() => expect(isThere()).toEqual([false, true, 3]))
})

test('a film that is sent elsewhere while it is loading starts there', async () => {
  const loaded = engine.load({ url: clearFilm, startTime: 10 })
  // Said after the load began, so it counts more than the start time of 10 s.
  engine.currentTime = 3
  await loaded
  expect(engine.currentTime).toBe(3)

  // Set between the loads, so it acts on the second one only.
  engine.on('loaded', () => (engine.currentTime = 20))
  await engine.load({ url: clearFilm, startTime: 10 })
  expect(engine.currentTime).toBeCloseTo(20)
  // Both moves belong to the start, and are not told as seeks.
  expect(seen('seeking', 'seeked', 'timeupdate')).toEqual([])
})

test('a film that was sent on goes back while the page has hardly any time for dash.js', async () => {
  engine.configure({ dashConfiguration: { streaming: { buffer: { bufferTimeAtTopQuality: 4 } } } })
  await engine.load({ url: clearFilm })
  // Messages to itself keep the page busy: every turn burns 45 ms and then asks for the next one,
  // until 2 s are over. Little time is left for other work.
  const { port1, port2 } = new MessageChannel()
  const end = performance.now() + 2000
  port1.onmessage = () => {
    for (const start = performance.now(); performance.now() < start + 45;);
    if (performance.now() < end) port2.postMessage('again')
  }
  port2.postMessage('begin')
  engine.currentTime = 20
  // Lets the page take a turn, so that the first seek is under way when the second comes.
  await pause(0)
  engine.currentTime = 3
  await engine.play()
  await playedTo(5)
  // Still near 5 s, so it went on from 3 s and not from 20 s.
  expect(video.currentTime).toBeLessThan(10)
})

test('who looks ahead and comes back misses nothing in between', async () => {
  engine.configure({ dashConfiguration: { streaming: { buffer: { bufferTimeAtTopQuality: 4 } } } })
  await engine.load({ url: clearFilm })
  // The seek to 16 s loads data there and leaves a hole after the first part; 7 s then lies just
  // before that hole.
  for (const [turn, time] of [16, 7].entries()) {
    engine.currentTime = time
    await soon(() => expect(seen('seeked')).toHaveLength(turn + 1))
  }
  await engine.play()
  // The data loaded before the seeks ends at 8 s.
  await playedTo(8.1)
  // A jump over the hole would have landed near 16 s.
  expect(video.currentTime).toBeLessThan(10)
})

test('subtitles that are chosen for a paused film show at once', async () => {
  await engine.load({ url: clearFilm, startTime: 2 })
  // No `play` follows: the line must appear while the picture stands still.
  engine.selectedTextTrack = 0
  await soon(() => expect(subtitles()).toBe('Dix-huit carreaux entrent en scène.'))
})

test('a change of tracks is announced with the new choice in place', async () => {
  await engine.load({ url: clearFilm })
  expect([engine.selectedAudioTrack, engine.selectedTextTrack]).toEqual([0, -1])
  const announced: unknown[] = []
  // Notes the state of the engine at the time of the event, so a choice that came into force later
  // would show here.
  engine.on('trackschanged', ({ emittedBy }) =>
    announced.push([emittedBy, engine.audioTracks.map(({ active }) => active), engine.selectedTextTrack]),
  )
  engine.selectedAudioTrack = 1
  engine.selectedTextTrack = 0
  await engine.play()
  await soon(() => expect(subtitles()).toBe('Dix-huit carreaux entrent en scène.'))
  engine.selectedTextTrack = -1
  expect(announced).toEqual([
    ['setAudio', [false, true], -1],
    ['setSubtitle', [false, true], 0],
    ['setSubtitle', [false, true], -1],
  ])
  await soon(() => expect(subtitles()).toBe(''))
})

test('a protected film plays from its stored licence, without a word to the licence server', async () => {
  engine.configure(storedLicence(await storeLicence({ type: 'usable', until: null })))
  // Set after the licence is stored, since that asks the server itself.
  const requests = vi.spyOn(window, 'fetch')
  await engine.load({ url: protectedFilm })
  await engine.play()
  await playedTo(0.6)
  expect(requests).not.toHaveBeenCalled()
  expect(video.getVideoPlaybackQuality().totalVideoFrames).toBeGreaterThan(10)
  // Chromium's own counter, unknown to the DOM types; it grows only if the sound is decoded as
  // well.
  expect(video).toHaveProperty(
    'webkitAudioDecodedByteCount',
    expect.toSatisfy((bytes: number) => bytes > 1000),
  )
})

test('a film takes the place of the one that plays, under the same licence', async () => {
  engine.configure(storedLicence(await storeLicence({ type: 'usable', until: null })))
  await engine.load({ url: protectedFilm })
  await engine.play()
  const overtaken = vi.fn()
  forgetEvents()
  // Overtaken by the next line before it can finish, and left pending for good.
  void engine.load({ url: clearFilm }).finally(overtaken)
  // The first film must have closed the licence by now, or this load would end in an error.
  await engine.load({ url: protectedFilm, startTime: 5 })
  expect(seen('pause', 'timeupdate', 'seeked')).toEqual([])
  await engine.play()
  await playedTo(5.2)
  expect(overtaken).not.toHaveBeenCalled()
  expect(seen('error')).toEqual([])
})

test('a player that is opened again at once hears nothing of its predecessor', async () => {
  const licence = storedLicence(await storeLicence({ type: 'usable', until: null }))
  engine.configure(licence)
  await engine.load({ url: protectedFilm })
  await engine.play()
  // Not awaited: the new engine is made while the old one is still being taken down, on the same
  // element and with the same licence.
  void engine.destroy()
  createEngine()
  engine.configure(licence)
  await engine.load({ url: protectedFilm, startTime: 5 })
  // A pause here could only come from the old film, as the new one has not been played.
  expect(seen('pause', 'error')).toEqual([])
})

test('the licence of a film can be opened as soon as the film is ended', async () => {
  const id = await storeLicence({ type: 'usable', until: null })
  engine.configure(storedLicence(id))
  await engine.load({ url: protectedFilm })
  await engine.play()
  // Got ready beforehand, so that the licence is asked for immediately after the reset.
  const keySystem = await openKeySystem()
  engine.reset()
  const session = await keySystem.loadSession(id)
  await session.close()
})

test('nothing comes after a reset, not even after one in the middle of an event', async () => {
  // Takes the film away while its own `loaded` is still being told.
  engine.on('loaded', () => engine.reset())
  void engine.load({ url: clearFilm })
  await soon(() => expect(seen('loaded')).toHaveLength(1))
  forgetEvents()
  await pause(300)
  expect(seen()).toEqual([])
  expect(video.src).toBe('')
})

test('the picture can be held below a bitrate while it plays', async () => {
  const configure = (streaming: StreamingConfiguration) =>
    engine.configure({ dashConfiguration: { streaming } })
  configure({ buffer: { stableBufferTime: 4, bufferTimeAtTopQuality: 4 } })
  await engine.load({ url: clearFilm })
  // At this speed the 4 s that are loaded last half a second, so a new quality is seen soon.
  video.playbackRate = 8
  await engine.play()
  await playedTo(1)
  expect(video.videoWidth).toBe(1280)
  // 2000 kbit/s lies between the two qualities of 1,500,000 and 5,100,000 bit/s.
  configure({ abr: { maxBitrate: { video: 2000 } } })
  await soon(() =>
    expect(seen('qualitychanged').at(-1)).toMatchObject({ currentLevel: { bandwidth: 1_500_000 } }),
  )
  // Polled on its own, as the picture may change later than the event.
  await soon(() => expect(video.videoWidth).toBe(640))
})

test('an online film asks for its licence through the filters', async () => {
  const address = `${host}/licence?policy=${encodeURIComponent('{"type":"usable","until":null}')}`
  engine.configure({ drm: { servers: { 'com.widevine.alpha': address } } })
  const requests = vi.spyOn(window, 'fetch')
  engine.addLicenceRequestFilter((request) => (request.headers['tv_token'] = `for ${request.drm}`))
  await engine.load({ url: protectedFilm })
  await engine.play()
  await playedTo(0.5)
  // The header from the filter must be the only one.
  expect(requests).toHaveBeenCalledWith(
    address,
    expect.objectContaining({ headers: { tv_token: 'for com.widevine.alpha' } }),
  )
})

const lines = {
  'text/vtt': 'WEBVTT\n\n00:00.000 --> 00:20.000\nBonjour',
  'application/ttml+xml': `<tt xmlns="http://www.w3.org/ns/ttml" xml:lang="fr"><body><div>
    <p begin="00:00:00.000" end="00:00:20.000">Bonjour</p></div></body></tt>`,
}
/** Plays the film with the one file as its subtitles. */
async function playWith(type: string, text: string): Promise<void> {
  const manifest = await fetch(clearFilm).then((answer) => answer.text())
  const set = `<AdaptationSet contentType="text" mimeType="${type}" lang="fre"><Representation id="text" bandwidth="1">
    <BaseURL>data:${type};base64,${btoa(text)}</BaseURL></Representation></AdaptationSet>`
  // The first step puts the new set in place of everything from id 4 to the last closing tag. The
  // second gives the fragments an absolute base, as the manifest itself is loaded from a blob.
  const changed = manifest
    .replace(/<AdaptationSet id="4"[\s\S]*<\/AdaptationSet>/, set)
    .replace('<Period', `<BaseURL>${host}/media/shapes/</BaseURL><Period`)
  const url = URL.createObjectURL(new Blob([changed], { type: 'application/dash+xml' }))
  engine.configure({ preferredTextLanguage: 'fre' })
  await engine.load({ url })
  await engine.play()
}

test.each(Object.entries(lines))(
  'subtitles in a file of the type %s are drawn in the layer',
  async (type, text) => {
    await playWith(type, text)
    await soon(() => expect(subtitles()).toBe('Bonjour'))
    expect(document.querySelector(`.${SUBTITLE_LAYER} p span`)).toBeTruthy()
  },
)

test('subtitles show the pictures that they contain, and load none', async () => {
  const pixel =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
  const smpte = 'http://www.smpte-ra.org/schemas/2052-1/2010/smpte-tt'
  // Three pictures are named, one contained in the file and two on the server. Only the first may
  // be drawn.
  await playWith(
    'application/ttml+xml',
    `<tt xmlns="http://www.w3.org/ns/ttml" xmlns:smpte="${smpte}" xml:lang="fr">
    <head><metadata><smpte:image xml:id="own" imageType="PNG">${pixel}</smpte:image></metadata></head>
    <body begin="0s" end="20s"><div smpte:backgroundImage="#own"/><div smpte:backgroundImage="${host}/called"/>
    <div><image src="${host}/called" type="image/png"/></div></body></tt>`,
  )
  const pictures = () => [...document.querySelectorAll<HTMLImageElement>(`.${SUBTITLE_LAYER} img`)]
  await soon(() => expect(pictures()).not.toHaveLength(0))
  // The full list is compared, so an element for one of the other two would fail the test.
  expect(pictures().map(({ src }) => src)).toEqual([`data:image/png;base64,${pixel}`])
})

test('ten films in a row leave nothing behind', async () => {
  const timers = watchTimers()
  const headElements = document.head.childElementCount
  const id = await storeLicence({ type: 'usable', until: null })
  for (let film = 0; film < 10; film++) {
    engine.configure({ ...storedLicence(id), preferredTextLanguage: 'fre' })
    await engine.load({ url: protectedFilm, startTime: film })
    await engine.play()
    await playedTo(film + 0.1)
    // Shows that timers are really seen, which gives the zero below its meaning.
    expect(timers.size).toBeGreaterThan(0)
    await engine.destroy()
    createEngine()
  }
  // The element is still the only one of its kind, and no keys are attached to it.
  expect([video.src, video.mediaKeys, document.querySelectorAll('video').length]).toEqual(['', null, 1])
  expect([document.querySelector(`.${SUBTITLE_LAYER}`)!.innerHTML, document.head.childElementCount]).toEqual([
    '',
    headElements,
  ])
  // Works only if no film still holds the licence.
  await (await openKeySystem()).loadSession(id).then((session) => session.close())
  await soon(() => expect(timers.size).toBe(0))
  // Some time without a film, in which a forgotten timer could start another.
  await pause(300)
  expect(timers.size).toBe(0)
}, 60_000)

test('Ctrl+Alt+Shift+V and the debug panel show what the engine does', async () => {
  const press = { code: 'KeyV', ctrlKey: true, altKey: true, shiftKey: true }
  window.dispatchEvent(new KeyboardEvent('keydown', press))
  // The level is passed on to engines that already run, not just to later ones.
  expect([engines.logLevel, engine.logLevel]).toEqual([5, 5])
  window.dispatchEvent(new KeyboardEvent('keydown', press))
  expect([engines.logLevel, engine.logLevel]).toEqual([0, 0])

  // Changed before the load; the name and version of dash.js must still follow the added words.
  engine.debugPanel.title = `player / ${engine.debugPanel.title}`
  await engine.load({ url: clearFilm })
  engine.debugPanel.show(true, document.body)
  expect(document.body.textContent).toMatch(/player \/ dash\.js 5.*\n.* of 32\.0 s/)
  engine.debugPanel.show(false)
  expect(document.body.textContent).not.toContain('dash.js')
})
