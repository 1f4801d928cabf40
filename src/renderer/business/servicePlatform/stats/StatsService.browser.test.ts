/*
 * Drives the one `StatsService` through bus events and checks which hits leave and which wait.
 * `http.send` is replaced by a recorder that fills `sent`, while waiting hits go to a real
 * IndexedDB store. The tests share the service, so they steer it through `consent` and `state`,
 * and the setup before each test resets what the last one left. Sending is asynchronous, hence the
 * polling.
 */
import { clear, createStore, entries } from 'idb-keyval'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { AuthentState } from '@/constants'
import { IPCEvents } from '@/ipcevents'
import { http } from '@/renderer/business/http/HttpClient'
import { Events } from '@/renderer/events'
import { Video } from '@/renderer/model/contents/Video'
import { bus } from '@/renderer/utils/bus'
import { expectLines } from '@/testing/expected-lines'
import { StatsService } from './StatsService'

/**
 * Must name the same database and store as `StatsQueue`, or the tests would look at and clear
 * another one.
 */
const database = createStore('statsStore', 'keyvaluepairs')
const waiting = () => entries(database)
const sent: { url: string; hits: URLSearchParams[] }[] = []
let consent: boolean | undefined
let state: AuthentState

// A batch holds one hit per line. The request for the user's hash has no body and is recorded too,
// so `collected` filters by address.
vi.spyOn(http, 'send').mockImplementation(async ({ url, body = '' }) => {
  sent.push({
    url,
    hits: String(body)
      .split('\n')
      .map((hit) => new URLSearchParams(hit)),
  })
  return { status: 200, headers: {}, url, data: { USER_EXTERNAL_ID_HASH: 'U1' } }
})
vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(true)
expectLines('No answer')

const service = StatsService.getInstance()
service.config = {
  GA_SERVER_URL: 'https://stats.example',
  GA_SERVICE_ID: 'UA-1',
  USER_GID_URL: 'https://gid.example',
}
// The closures read the variables at each call, so a test can change them without subscribing
// again.
service.subscribeEvents({
  path: () => '/home/videos',
  fullPath: () => '/home/videos',
  hasConsent: () => consent === true,
  state: () => state,
  afterNavigation: () => () => undefined,
})
afterAll(() => service.unsubscribeEvents())

beforeEach(async () => {
  consent = true
  state = AuthentState.Connected
  // Makes the service forget `uid` and that it has asked for it; otherwise hits would carry the
  // user of an earlier test.
  bus.$emit(Events.DISCONNECTED)
  await clear(database)
  sent.length = 0
})

const film = Object.assign(new Video('v1'), { videoId: 'V7', ticketId: 'T7' })
const collected = () => sent.filter(({ url }) => url.endsWith('/collect')).flatMap(({ hits }) => hits)

test.each([undefined, false])(
  'with the consent %s nothing leaves the machine, and nothing waits',
  async (answer) => {
    consent = answer
    bus.$emit(Events.CONNECTED)
    bus.$emit(Events.VIDEO_PLAY, film)
    await service.batchStats()
    expect([sent, await waiting()]).toEqual([[], []])
  },
)

test('what the user does is counted with the title, and how long it took', async () => {
  bus.$emit(Events.VIDEO_DOWNLOAD_END, film, 1200)
  await expect.poll(collected).toHaveLength(2)
  expect(collected().map((hit) => Object.fromEntries(hit))).toMatchObject([
    {
      t: 'event',
      ec: 'download',
      ea: 'fin_telechargement_succes',
      el: 'V7',
      cd63: 'T7',
      dp: '/home',
      tid: 'UA-1',
    },
    { t: 'timing', utc: 'wnx', utv: 'fin_telechargement', utt: '1200', utl: 'V7', cd63: 'T7' },
  ])
  // The first hit starts the identification without waiting for it, so it still carries `cid`; the
  // later one has `uid`.
  expect(collected()[0]!.get('cid')).toBe(service.cid)
  bus.$emit(Events.PLAYER_MUTED, true)
  await expect.poll(collected).toHaveLength(3)
  expect(Object.fromEntries(collected()[2]!)).toMatchObject({ uid: 'U1', el: 'true' })
})

test('the next sign-in tries again to identify the user; the text of an error is not sent', async () => {
  // Has to come before the sign-in, whose request for the hash is the next call and takes this
  // rejection.
  vi.mocked(http.send).mockRejectedValueOnce(new Error('No answer'))
  bus.$emit(Events.CONNECTED)
  bus.$emit(IPCEvents.UPDATE_ERROR, 'ENOENT: /home/jeanne/updates')
  await expect.poll(collected).toHaveLength(1)
  expect(Object.fromEntries(collected()[0]!)).toMatchObject({ cid: service.cid, ea: 'maj_erreur', el: '' })

  bus.$emit(Events.CONNECTED)
  await expect.poll(() => service.uid).toBe('U1')
})

test('a message that is cut within a character holds up nothing', async () => {
  state = AuthentState.Offline
  bus.$emit(Events.EXCEPTION_DISPLAYED, 'error', `a${'😀'.repeat(200)}`)
  await expect.poll(waiting).toHaveLength(1)
  await service.batchStats()
  // The cut at 250 code units keeps the "a", 124 whole pairs and half of the next, which becomes
  // U+FFFD.
  expect(sent[0]!.hits[0]!.get('el')).toBe(`a${'😀'.repeat(124)}\uFFFD`)
  expect(await waiting()).toEqual([])
})

test('without a network hits wait, each of them, and leave in batches with their age', async () => {
  state = AuthentState.Offline
  // IndexedDB can't clone a Vue proxy, so this hit is stored only because `collect` reduces its
  // data to texts first.
  bus.$emit(Events.VIDEO_CHOOSE_QUALITY, [reactive(film)])
  for (let i = 1; i < 45; i++) bus.$emit(Events.PLAYER_PAUSED, i % 2 === 0)
  await expect.poll(waiting).toHaveLength(45)
  consent = false
  await service.batchStats()
  expect(sent, 'nor after a consent that was taken back').toEqual([])

  consent = true
  bus.$emit(Events.CONNECTING, AuthentState.Offline)
  // The event has already started a round; this call joins it, so no hit is sent twice.
  await service.batchStats()
  expect(sent.map(({ hits }) => hits.length)).toEqual([20, 20, 5])
  expect(sent[0]!.hits[0]!.get('uid')).toBe(service.cid)
  expect(Number(sent[0]!.hits[0]!.get('qt'))).toBeGreaterThanOrEqual(0)
  expect(await waiting()).toEqual([])
})
