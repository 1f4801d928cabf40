/** The window's clients of the video platform, against the operator's services over TLS. */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { DELIVERY_MODE } from '@/constants'
import { HttpFailure } from '@/renderer/business/http/HttpFailure'
import { VykLoggerService } from '@/renderer/business/servicePlatform/logger/VykLoggerService'
import { ContentApiFactory } from '@/renderer/business/servicePlatform/vod/ContentApiFactory'
import { Events } from '@/renderer/events'
import type { User } from '@/renderer/model/authentication/User'
import { Video } from '@/renderer/model/contents/Video'
import { AuthenticationError } from '@/renderer/model/error/AuthenticationError'
import { DownloadError } from '@/renderer/model/error/DownloadError'
import type { JexError } from '@/renderer/model/error/JexError'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { VodError } from '@/renderer/model/error/VodError'
import { bus } from '@/renderer/utils/bus'
import { expectLines } from '@/testing/expected-lines'
import { eventually } from './application'
import { testOperator, type TestOperator } from './operator'
import { openPage, type Page } from './window-in-node'

expectLines('Cadmo - ', 'Playback - ', 'VYK is on maintenance')

let operator: TestOperator
let page: Page
/**
 * The application's single instance, shared by all tests. Its state outlives a test, which is why
 * `signIn` initializes it again.
 */
let platform: ContentApiFactory
/** Codes of the errors that the user was shown. */
const shown: unknown[] = []
const film = new Video('T1_HH1', 'Un film', '', 'P1', 'V1')

beforeAll(async () => {
  operator = await testOperator()
  page = openPage(operator.config, operator.ca)
  const { VYK: config, TVINIT: tvInitConfig, PLAYBACK: playbackConfig } = operator.config
  // The test's configuration has to be in place before `initialize`, which sets up the clients.
  platform = Object.assign(ContentApiFactory.getInstance(), { config, tvInitConfig, playbackConfig })
  platform.initialize()
  bus.$on(Events.ERROR, ({ errorCode }) => shown.push(errorCode))
})
afterAll(() => operator.close())
beforeEach(async () => {
  // Takes back the faults and scenario changes of the test before, so that the order of the tests
  // does not matter to the operator.
  await operator.control.do({ type: 'reset' })
  // Emptied in place, because the listener on the bus goes on pushing into this same array.
  shown.length = 0
})

/**
 * Signs a customer on and does what the window does after that: new clients, the user with his
 * country's state, and a fresh session of the log. Numbers in the log therefore begin at 1 again
 * for each call.
 */
async function signIn(customer: string): Promise<User> {
  await page.signOn(customer)
  platform.initialize()
  const user = await platform.api!.getUserInfo()
  user.setInAllowedCountryState(await platform.api!.getNetworkInfo())
  VykLoggerService.getInstance().initSession(user)
  // Comes last, so that `requests` lists what the test itself has caused and not the signing on.
  await operator.control.do({ type: 'clear-journal' })
  return user
}

const requests = async () =>
  (await operator.control.journal()).map(({ method, address }) => `${method} ${address}`)

/**
 * Turns the expected rejection into a value. Both handlers go into one `then`: with a separate
 * `catch`, the error `It succeeded` would be caught as well and returned as if the call had failed
 * properly.
 */
const failureOf = (call: Promise<unknown>): Promise<JexError> =>
  call.then(
    () => Promise.reject(new Error('It succeeded')),
    (error: JexError) => error,
  )

test('a refusal becomes the application’s error, and some are shown at once', async () => {
  const user = await signIn('camille')
  // The status counts as well as the code: 2301 gives a `VodError` shown at once with 400, but
  // stays a plain `HttpFailure` with 502. Codes without a meaning of their own, such as 9999 with
  // 400 or 3 with 500, become 701.
  const table: [status: number, code: number | undefined, kind: unknown, result: unknown, shown: boolean][] =
    [
      [400, 2301, VodError, 2301, true],
      [400, 2344, DownloadError, 109, false],
      [400, 2355, DownloadError, 112, false],
      [400, 2356, DownloadError, 113, false],
      [400, 9999, VodError, 701, false],
      [401, undefined, AuthenticationError, 3, false],
      [403, 2308, VodError, 700, false],
      [403, 2309, VodError, 700, false],
      [403, 2332, VodError, 702, false],
      [403, 2337, VodError, 703, false],
      [403, 2336, DownloadError, 107, false],
      [403, 2364, DownloadError, 114, false],
      [403, 2366, DownloadError, 108, false],
      [403, 2367, DownloadError, 106, false],
      [403, undefined, VodError, 701, false],
      [404, 60, VodError, 705, false],
      [404, undefined, VodError, '', true],
      [405, 7, VodError, 7, true],
      [500, 2302, VodError, 2302, true],
      [500, 2335, VodError, 704, false],
      [500, 2349, DownloadError, 115, false],
      [500, 2357, DownloadError, 116, false],
      [500, 3, VodError, 701, false],
      [503, undefined, VodError, '', true],
      [502, 2301, HttpFailure, undefined, false],
    ]
  for (const [status, code, kind, result, isShown] of table) {
    const outcome = { type: 'refuse', status, code } as const
    await operator.control.do({ type: 'fault', fault: { address: '/articles/V1', times: 1, outcome } })
    const error = await failureOf(platform.api!.getContentMetadata(film, user, true))
    // Status and code stand on both sides merely to name the row when a comparison fails.
    // `splice(0)` hands over the codes shown and empties the list for the next row: after 400 with
    // 2301 it holds 2301, after 400 with 2344 nothing.
    expect([status, code, error.constructor, error.details?.code, shown.splice(0)]).toEqual([
      status,
      code,
      kind,
      result,
      isShown ? [result] : [],
    ])
  }
})

test('an expired token is renewed once, and the call made again', async () => {
  const user = await signIn('camille')
  // Makes sure that a token is in use before it expires. The journal is cleared afterwards, so the
  // three requests expected below are the refused call, the renewal and the repeated call.
  await platform.api!.getContentMetadata(film, user)
  await operator.control.do({ type: 'clear-journal' })

  await operator.control.do({ type: 'expire-tokens' })
  await expect(platform.api!.getContentMetadata(film, user)).resolves.toHaveProperty('synopsis')
  const article = expect.stringMatching(/^GET .*\/articles\/V1$/)
  const renewal = expect.stringMatching(/^GET \/tvinit\/token/)
  expect(await requests()).toEqual([article, renewal, article])

  // An answer without a token is no sign that the user has signed out.
  await operator.control.do({ type: 'expire-tokens' })
  const empty = { type: 'refuse', status: 200 } as const
  await operator.control.do({ type: 'fault', fault: { address: '/tvinit/', times: 1, outcome: empty } })
  await expect(platform.api!.getContentMetadata(film, user)).rejects.toThrow('no token')
  // Succeeds without signing on again: the failed renewal has cost one call, not the session.
  await platform.api!.getContentMetadata(film, user)
  await operator.control.do({ type: 'clear-journal' })

  // After a second refusal in a row nobody is signed in, so no error report is sent either.
  const outcome = { type: 'refuse', status: 401, code: 42 } as const
  // Without `times` the refusal meets the repeated call too, so the renewed token does not help.
  await operator.control.do({ type: 'fault', fault: { address: '/network-info', outcome } })
  const error = await failureOf(platform.api!.getNetworkInfo())
  expect(error).toMatchObject({ message: 'not authenticated', details: { code: 3 } })
  const network = expect.stringMatching(/^GET .*\/network-info$/)
  // Exactly one renewal between two tries. The comparison is of the whole list, so a third try or
  // a POST to the log would fail it.
  expect(await requests()).toEqual([network, renewal, network])
})

test('a maintenance is recognised on any answer, and reported to nobody', async () => {
  const user = await signIn('camille')
  await operator.control.do({ type: 'scenario', change: { maintenance: 'PC_SERVICE' } })
  const outcome = { type: 'refuse', status: 500, code: 1 } as const
  // A refusal with its own status and code on top of the maintenance. The third call below must
  // still report the maintenance and not this error.
  await operator.control.do({ type: 'fault', fault: { address: '/movie', outcome } })
  // Functions rather than promises, so that each call starts when its turn comes and no rejection
  // is left without a handler meanwhile.
  for (const call of [
    () => platform.api!.about(),
    () => platform.api!.getAllContents(user),
    () => platform.playbackApi!.getContentDownloadInfo(film, user, DELIVERY_MODE.DOWNLOAD),
  ]) {
    expect(await failureOf(call())).toBeInstanceOf(MaintenanceError)
  }
  // Error reports are the POST requests, so none may be left after this filter.
  expect((await requests()).filter((request) => request.startsWith('POST'))).toEqual([])
  expect(shown).toEqual([])

  await operator.control.do({ type: 'scenario', change: { maintenance: null } })
  await expect(platform.api!.about()).resolves.toHaveProperty('version')
})

test('the whole catalogue is read, and every title takes its place', async () => {
  const library = await platform.api!.getAllContents(await signIn('jeanne'))

  // V19 can be watched on the operator's decoder only.
  const missing = library.categories.map(
    ({ id, contentNumber = 0 }) => contentNumber - library.getContentsFromCategory(id).length,
  )
  expect(missing).toEqual([1, 0, 0, 0])
  expect(library.getVideoFromVideoId('V19')).toBeUndefined()
  // V18 is in no category.
  expect(library.getVideoFromVideoId('V18')).toMatchObject({
    categoryId: undefined,
    title: expect.any(String),
  })
  // The same id occurs twice here, with 124 both times. The list of a pack keeps its order and its
  // repetitions, so an id does not single out an entry.
  expect(library.getVideosFromPack('PK1').map(({ id, duration }) => [id, duration])).toEqual([
    ['T2-PK1-17_HH2', 124],
    ['T2-PK1-16_HH2', 120],
    ['T2-PK1-17_HH2', 124],
  ])
  expect(library.getSerieFromId('SE1')?.seasons).toEqual(['S11', 'S12'])
  expect(library.getVideosFromSeason('S11').map(({ duration }) => duration)).toEqual([52, 60, 55])
  expect(library.getVideoFromVideoId('V20')).toMatchObject({
    householdId: 'HH2',
    categoryId: 'K1',
    commercializationUsage: 'RENT',
    giftId: 'G2-A20',
    coverUrl: expect.stringMatching(/^https:.*\/images\/covers\/A20\.jpg$/),
  })
})

test('a catalogue without categories is one category itself', async () => {
  const library = await platform.api!.getAllContents(await signIn('basile'))
  expect(library.categories).toMatchObject([{ id: 'K9', title: 'Mes vidéos' }])
  expect(library.getContentsFromCategory('K9').length).toBeGreaterThan(1)
  // Three requests and none for a category: the articles are asked for straight after the
  // catalogue.
  expect((await requests()).map((request) => request.split('/').at(-1))).toEqual([
    'catalogs',
    'C2',
    'articles',
  ])
})

test('a season tells what can still be ordered of it', async () => {
  const user = await signIn('jeanne')
  const { seasons } = await platform.api!.getAllContents(user)
  // Relies on the order of the seasons, S11 before S12. The requests at the end confirm which is
  // which.
  const [ordered, offered] = seasons.filter(({ parentId }) => parentId === 'SE1')
  await expect(platform.api!.getSeasonMetadata(ordered!, user)).resolves.toHaveProperty('synopsis')
  await expect(platform.api!.getSeasonMetadata(offered!, user)).resolves.not.toHaveProperty('episodes')
  // The ordered season is asked for as an article, the offered one at an address for seasons. This
  // explains why the second answer has no episodes.
  expect((await requests()).slice(-2).map((request) => request.split('/').slice(-2).join('/'))).toEqual([
    'articles/S11',
    'seasons/S12',
  ])
})

test('a download gets its manifest, its licence address and a play session, which is given back', async () => {
  const user = await signIn('camille')
  const { ORIGIN } = operator.config.VYK!
  const { videos } = await platform.api!.getAllContents(user)
  // Taken from the library and not from `film`, so that the request is built from what the
  // platform itself said about the title.
  const video = videos.find(({ videoId }) => videoId === 'V1')!
  const info = await platform.playbackApi!.getContentDownloadInfo(video, user, DELIVERY_MODE.DOWNLOAD)
  expect(info).toEqual({
    url: `${ORIGIN}/media/file-1001/manifest.mpd`,
    mediaId: 'M1001',
    playSessionId: 'PS1',
    protectionData: {
      schemeIdUri: 'urn:uuid:edef8ba9-79d6-4ace-a3c8-27dcd51d21ed',
      serverURL: `${ORIGIN}/licence/v1/auth/accountToken/widevine/M1001`,
      httpRequestHeaders: { tv_token: expect.stringMatching(/^Bearer ./) },
    },
  })
  expect((await requests()).at(-1)).toBe(
    'GET /playback/v2/auth/accountToken/videos/V1/movie?terminalModel=PC_WIN&terminalId=J-HH1&usage=DOWNLOAD&quality=HD',
  )

  // The session is given back by way of the video, so its id has to be put there first.
  video.playSessionId = info.playSessionId!
  await platform.playbackApi!.releasePlaySession(video)
  expect((await operator.control.state()).openPlaySessions).toEqual({})
})

test('failures reach the platform’s log, long texts in pieces and without a token', async () => {
  const user = await signIn('camille')
  // The 1100 letters make the report too long for one field; it arrives as `data0`, `data1` and
  // `data2`.
  const outcome = { type: 'refuse', status: 500, code: 3, message: 'x'.repeat(1100) } as const
  // Three times, so that repeating the request does not get past the refusal.
  await operator.control.do({ type: 'fault', fault: { address: '/categories/K2', times: 3, outcome } })
  await failureOf(platform.api!.getAllContents(user))
  await operator.control.do({
    type: 'fault',
    fault: { address: '/movie', times: 1, outcome: { type: 'drop' } },
  })
  await failureOf(platform.playbackApi!.getContentDownloadInfo(film, user, DELIVERY_MODE.PERMANENT_DOWNLOAD))

  const posts = await eventually('three records', async () => {
    const found = (await operator.control.journal()).filter(({ method }) => method === 'POST')
    // Reports are sent in the background, after the failed call has returned. Three must be there
    // and each must have its answer, or the test would look at the journal too early.
    return found.length === 3 && found.every(({ status }) => status !== null) ? found : undefined
  })
  expect(posts.flatMap(({ remarks }) => remarks)).toEqual([])
  const records = posts.map(({ body }) => JSON.parse(body) as Record<string, unknown>)
  // Counting from 1 shows that the session begun by `signIn` is the one in use, and that no report
  // was lost or sent twice.
  expect(records.map(({ nbInSession }) => nbInSession)).toEqual([1, 2, 3])
  expect(records[0]).toMatchObject({ errorCode: 3, status: 500, origin: 'WNX', version: '4.4.0' })
  expect(Object.keys(records[0]!).filter((name) => name.startsWith('data'))).toEqual([
    'data0',
    'data1',
    'data2',
  ])
  // The last report belongs to the dropped request. No answer came, so it has no number from the
  // platform, but it still names the film, the order and the kind of delivery.
  expect(records[2]).toMatchObject({
    errorCode: 'VYK_ERROR',
    data: expect.stringContaining('Network Error'),
    contentId: 'V1',
    orderId: 'T1_HH1',
    deliveryType: 'PERMANENT_DOWNLOAD',
  })

  // Proves that the log was written to at all; otherwise the search for tokens on the next line
  // would pass on an empty text.
  expect(page.lines.join()).toContain('VYKLoggerService - Log ')
  expect(page.lines.join()).not.toMatch(/Bearer|ctv-/)
})

test('an error is reported when its user has gone offline, and his way back is short', async () => {
  const user = await signIn('camille')
  await platform.api!.getAllContents(user)
  await operator.control.do({ type: 'clear-journal' })
  // The report that follows meets an expired token, and right after it the platform is reset. It
  // must arrive all the same.
  await operator.control.do({ type: 'expire-tokens' })

  VykLoggerService.getInstance().log({ errorCode: 'X' })
  platform.reset()
  // So asks who waits for the end of a maintenance.
  await platform.api!.about()
  VykLoggerService.getInstance().log({ errorCode: 'Y' })
  await eventually('both records', async () => {
    // Counts the reports that were accepted with 204. An attempt refused because of the old token
    // does not count.
    const taken = (await operator.control.journal()).filter(({ status }) => status === 204)
    return taken.length === 2 || undefined
  })

  await platform.api!.getUserInfo()
  await platform.api!.getAllContents(user)
  // The catalogues were read before the reset. The journal has not been cleared since, so this
  // shows that coming back did not ask for their list again.
  expect(await requests()).not.toContainEqual(expect.stringMatching(/\/catalogs$/))
})
