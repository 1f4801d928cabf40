/** A player on a page, with the operator's sample films and their licences. Each test gets a new one. */
import { afterEach, beforeEach, expect, inject, vi } from 'vitest'
import { installDecryptionModule } from '@/shell/chromium/decryption'
import { fromBase64 } from '../../base64'
import { browserKeySystems, KeySystem } from '../../licences/key-system'
import { postLicenceRequest } from '../../licences/licence-request'
import { createMediaEngines, SUBTITLE_LAYER, type EngineEvents, type MediaEngine } from '../index'
import { soon } from './soon'

export { soon }

export const host = inject('mediaHost')
export const clearFilm = `${host}/media/shapes/manifest.mpd`
export const protectedFilm = `${host}/media/lighthouse/manifest.mpd`
export const engines = createMediaEngines()

export let engine: MediaEngine
export let video: HTMLVideoElement

type EventName = keyof EngineEvents
/**
 * The listeners look this variable up at each event instead of holding on to an array, so a new
 * array starts a new record without registering them again.
 */
let events: { type: EventName }[]
/** The events so far of these types, or all. */
export const seen = (...types: EventName[]) =>
  events.filter(({ type }) => types.length === 0 || types.includes(type))
export const forgetEvents = () => void (events = [])

/**
 * Only these are recorded: `seen` accepts the name of any other event too, but finds none of it.
 */
const names: EventName[] = [
  ...(['loaded', 'trackschanged', 'play', 'pause', 'playing', 'waiting', 'seeking', 'seeked'] as const),
  ...(['timeupdate', 'ended', 'qualitychanged', 'error', 'warning'] as const),
]

/** Replaces `engine`, as when a player is opened again on the same element. */
export function createEngine(): void {
  engine = engines.create('film', document.querySelector('#player')!)
  events = []
  for (const name of names) engine.on(name, (event) => events.push(event))
}

// The page has to be there before the engine, since `createEngine` looks up `#player` and names
// the video element by its id. Writing `innerHTML` makes new elements, so `video` is fetched again
// for each test.
beforeEach(() => {
  installDecryptionModule('1.0.0')
  document.body.innerHTML = `<div id="player" style="position:relative;width:640px">
    <video id="film" style="width:100%"></video><div class="${SUBTITLE_LAYER}"></div></div>`
  video = document.querySelector('video')!
  createEngine()
})
// Spies are undone first, so that `destroy` runs with the real functions.
afterEach(async () => {
  vi.restoreAllMocks()
  await engine.destroy()
})

/**
 * Empty while nothing is shown; TTML and the cues of WebVTT both end up inside this layer.
 */
export const subtitles = () => document.querySelector(`.${SUBTITLE_LAYER}`)!.textContent!.trim()
export const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
export const playedTo = (time: number) => soon(() => expect(video.currentTime).toBeGreaterThan(time))

export const openKeySystem = () =>
  KeySystem.open(browserKeySystems, 'com.widevine.alpha', {
    videoCapabilities: [{ contentType: 'video/mp4;codecs="avc1.640015"' }],
    sessionTypes: ['persistent-license'],
  })

/** Stores a licence as the download of the film does. */
export async function storeLicence(policy: object): Promise<string> {
  const keySystem = await openKeySystem()
  const manifest = await fetch(protectedFilm).then((answer) => answer.text())
  // `.` stops at a line break, so the element must stand on one line. Without a match the `!`
  // hides a null, and the test fails here with a TypeError.
  const pssh = fromBase64(/<cenc:pssh>(.*)<\/cenc:pssh>/.exec(manifest)![1]!)
  // The policy travels as JSON inside the query, so it has to be escaped: `{"a":1}` becomes
  // `%7B%22a%22%3A1%7D`.
  const address = `${host}/licence?policy=${encodeURIComponent(JSON.stringify(policy))}`
  const session = await keySystem.createSession('persistent-license', pssh, (body) =>
    postLicenceRequest(address, { headers: {}, body, allowCrossSiteCredentials: false }),
  )
  await session.close()
  return session.id
}

/**
 * Merging a configuration replaces lists, so these ids take the place of earlier ones instead of
 * joining them.
 */
export const storedLicence = (...sessionIds: string[]) => ({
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
