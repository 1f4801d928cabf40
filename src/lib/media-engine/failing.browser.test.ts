/*
 * Drives the shared test player into trouble and checks what it reports: licences that run out or
 * cannot be opened, and manifests or fragments that are missing or late. A licence is stored
 * first, its id goes into `configure`, and only then is the film loaded. Loads that fail are not
 * awaited, as they stay pending; the tests poll the recorded events instead. `forgetEvents` starts
 * the count anew where a later event has to be told from an earlier one.
 */
import { expect, test, vi } from 'vitest'
import { installDecryptionModule } from '@/shell/chromium/decryption'
import {
  engine,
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

test('a film stops when the time of its licence is over, even on a clock that was set back', async () => {
  const hour = 3_600_000
  // The spy lets calls through. It has to be there before the licence is loaded, since the
  // module's own callback is taken from its records below.
  const timers = vi.spyOn(window, 'setTimeout')
  engine.configure(storedLicence(await storeLicence({ type: 'usable', until: Date.now() + hour })))
  await engine.load({ url: protectedFilm })
  await engine.play()
  await playedTo(0)

  // Bound before the mocks are set, or the mocks would call themselves.
  const [time, age] = [Date.now.bind(Date), performance.now.bind(performance)]
  // The licence ends at T + 1 h. This clock now says T - 1 h, as if two hours were left, while the
  // other one has moved on by an hour: only that one shows that the time is over.
  vi.spyOn(Date, 'now').mockImplementation(() => time() - hour)
  vi.spyOn(performance, 'now').mockImplementation(() => age() + hour)
  // The module looks at its clock every 30 seconds.
  const lookAtClock = timers.mock.calls.findLast(([, ms]) => ms === 30_000)![0] as () => void
  lookAtClock()
  // An array in `toMatchObject` must have the same length, so this also says that there is just
  // one error.
  const expired = () => expect(seen('error')).toMatchObject([{ category: 6, code: 6011 }])
  await soon(expired)
  const stopped = video.currentTime
  expect(stopped).toBeGreaterThan(0)
  expect(engine.currentTime).toBeCloseTo(stopped, 1)
  void engine.play()
  await pause(100)
  expect(video.currentTime).toBe(stopped)

  // Both clocks are still shifted, so a new load must meet the same end of the licence.
  forgetEvents()
  void engine.load({ url: protectedFilm })
  await soon(expired)
})

const notFound = { category: 1, code: 1001 }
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
  // `finally` runs for success and for failure, so one spy covers both.
  const settled = vi.fn()
  void engine.load({ url }).finally(settled)
  await soon(() => expect(seen('error')).toMatchObject([error]))
  forgetEvents()
  await pause(100)
  expect(seen()).toEqual([])
  expect(settled).not.toHaveBeenCalled()
})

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

async function openLicence(): Promise<string> {
  const id = await storeLicence({ type: 'usable', until: null })
  // This session is left open on purpose: the engine then finds the licence in use.
  const keySystem = await openKeySystem()
  await keySystem.loadSession(id)
  return id
}

async function licenceOfOtherModule(): Promise<string> {
  const id = await storeLicence({ type: 'usable', until: null })
  // Only after storing, so that the licence belongs to the module that was there before.
  installDecryptionModule('2.0.0')
  return id
}

test.each([
  ['is still on its way', 'held', 1003],
  ['is missing for a moment', 'refused', 1001],
])('a fragment that %s is waited for', async (_, place, code) => {
  engine.configure({ dashConfiguration: { streaming: { fragmentRequestTimeout: 200 } } })
  // The name ties the held requests to the release below, and keeps the two rows apart.
  const name = crypto.randomUUID()
  const loaded = engine.load({ url: `${host}/media-${place}/${name}/shapes/manifest.mpd` })
  // Seven warnings show that it keeps trying before the server gives way.
  await soon(() => expect(seen('warning').length).toBeGreaterThan(6))
  expect(seen('warning')[0]).toMatchObject({ category: 1, code })
  await fetch(`${host}/release/${name}`)
  await loaded
  expect(seen('error')).toEqual([])
})

test.each([
  ['a part of its picture', '480000', 20],
  ['its last sound', '896000', 28],
])('a film that lacks %s is shown as far as there', async (_, fragment, gap) => {
  // From so far before the end dash.js would jump there.
  engine.configure({ dashConfiguration: { streaming: { gaps: { smallGapLimit: 5 } } } })
  const url = `${host}/media-lacking/${fragment}/shapes/manifest.mpd`
  // Starts at 17 s and 25 s, three seconds before the missing data.
  await engine.load({ url, startTime: gap - 3 })
  // Nobody waits for that part yet: it is hardly asked for.
  forgetEvents()
  await pause(1200)
  expect(seen('warning').length).toBeLessThan(2)
  await engine.play()
  await soon(() => expect(seen('error')).toMatchObject([{ ...notFound, data: { type: 'CONTENT' } }]))
  expect(engine.currentTime).toBeGreaterThan(gap - 0.5)
  // Not at the end of the film, which is 32 s long.
  expect(engine.currentTime).toBeLessThan(31)
})

test('a film that lacks some subtitles plays on, and shows the next ones', async () => {
  engine.configure({ preferredTextLanguage: 'fre' })
  await engine.load({ url: `${host}/media-lacking/16000/shapes/manifest.mpd`, startTime: 22 })
  await engine.play()
  await soon(() => expect(subtitles()).toBe('Et l’on salue.'))
  expect(seen('error')).toEqual([])
})
