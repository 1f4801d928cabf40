/*
 * Runs the window store in a browser against its IndexedDB, with the platform's answers replaced,
 * and checks what survives a restart, a new order, a change of user or a refusal. A test writes
 * records through the store and `DownloadService`, then calls `start()` again or fetches anew, and
 * compares the state, the stored records or the dispatched actions. The database outlives a store,
 * which is how a restart is played; it is emptied before each test. `getAllContents` must be set
 * before a fetch reaches the platform.
 */
import { getMany, keys } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { AuthentState, type OfflineStatus } from '@/constants'
import { AuthenticationService } from '@/renderer/business/authentication/AuthenticationService'
import { openDatabase } from '@/renderer/business/contentStorage/database'
import { SeasonService } from '@/renderer/business/contentStorage/SeasonService'
import { SerieService } from '@/renderer/business/contentStorage/SerieService'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { http } from '@/renderer/business/http/HttpClient'
import type { Cadmo } from '@/renderer/business/servicePlatform/vod/Cadmo'
import { ContentApiFactory } from '@/renderer/business/servicePlatform/vod/ContentApiFactory'
import type { Playback } from '@/renderer/business/servicePlatform/vod/Playback'
import { Events } from '@/renderer/events'
import { User } from '@/renderer/model/authentication/User'
import { Category } from '@/renderer/model/contents/Category'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import type { DownloadData, OfflineData, ReplacedDownload } from '@/renderer/model/contents/offline-data'
import { Video } from '@/renderer/model/contents/Video'
import { VodError } from '@/renderer/model/error/VodError'
import { clearDatabase } from '@/renderer/testing/clear-database'
import { show } from '@/renderer/testing/show'
import { bus } from '@/renderer/utils/bus'
import { expectLines } from '@/testing/expected-lines'
import { createWindowStore } from '../../create-window-store'
import { DownloadListener } from '../../listeners/DownloadListener'
import type { WindowStore } from '../../tables'
import { inTurn } from './under-way'

expectLines('Without a desktop shell', 'is that of the last rental')

/**
 * One service for the page; a new contents module hands it the callbacks of its own state, so that
 * a status set here changes that state as well as the stored record.
 */
const downloads = DownloadService.getInstance()
/**
 * A data URL holds its own bytes, so that these covers need no network.
 */
const image = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='

/** What the platform answers. */
let getAllContents: Cadmo['getAllContents']
/**
 * Calls the variable at the time of the request, so a test can change the answer after the spies
 * are in place.
 */
const platform = {
  getAllContents: (user: User) => getAllContents(user),
  getContentMetadata: async () => ({ synopsis: 'A long story' }),
  getSeasonMetadata: async () => ({ synopsis: 'A longer one' }),
}
vi.spyOn(ContentApiFactory.getInstance(), 'api', 'get').mockReturnValue(platform as Partial<Cadmo> as Cadmo)
vi.spyOn(ContentApiFactory.getInstance(), 'playbackApi', 'get').mockReturnValue({
  releasePlaySession: async () => undefined,
} as Partial<Playback> as Playback)

/** The window after a start, with Ana signed in. */
function start(): WindowStore {
  const navigation = { path: '/', goTo: () => undefined }
  const store = createWindowStore(AuthenticationService.getInstance(), navigation)
  const ana = Object.assign(new User('Ana', 'ana@example.org', 'H1', 'PC'), { inAllowedCountry: true })
  store.commit('Authentication/setUser', ana)
  store.commit('Authentication/setAuthenticationState', AuthentState.Connected)
  return store
}

function video(id: string, fields: Partial<Video> = {}): Video {
  // The `videoId` is `film-` and the id. A new order has another id but the same `videoId`, by
  // which the tests below tie it to the old download.
  return Object.assign(new Video(id, `Title ${id}`, image, '', `film-${id}`), {
    ...{ householdId: 'H1', ticketId: id, categoryId: 'K', videoType: 'MOVIE', synopsis: 'A story' },
    ...fields,
  })
}

beforeEach(async () => {
  for (const name of ['downloadStore', 'seasonStore', 'serieStore', 'categoryStore']) {
    await clearDatabase(name)
  }
})

test('what was downloaded stands in its place without a network, with the covers of all around it', async () => {
  getAllContents = async () => {
    const season = Object.assign(new Season('S', 'Season', image), { parentId: 'SE', orderedDate: 1 })
    // The season lists the `videoId` 'film-e', not the id 'e' of the order.
    season.addVideoId('film-e')
    const episode = video('e', { videoType: 'EPISODE', parentId: 'S', commercializationUsage: 'SELL' })
    const listed = new ContentStore([video('a'), episode], [season], [new Serie('SE', 'Series', image)])
    listed.categories = [new Category('K', 'Films'), new Category('A', 'Series')]
    return listed
  }
  const store = start()
  // The first fetch brings the episode into the state, where the status change finds it; the
  // second one meets its stored record.
  await store.dispatch('Contents/fetchCategories', { offline: false })
  await downloads.setOfflineStatus({ id: 'e', status: 'FINISHED' })
  await store.dispatch('Contents/fetchCategories', { offline: false })
  // The platform listed 'a' first; the downloaded 'e' now comes before it.
  expect(store.state.Contents.videos.map(({ id }) => id)).toEqual(['e', 'a'])

  // Records of the collections and covers can still be on their way when the fetch has ended, so
  // the whole start is repeated until they are there. A new store each time ensures that the data
  // come from the database.
  await vi.waitFor(async () => {
    const next = start()
    await next.dispatch('Contents/fetchCategories', { offline: true })
    const { videos, seasons, series, categories } = next.state.Contents
    for (const content of [...videos, ...seasons, ...series]) {
      await next.dispatch('Contents/readImage', { content, image: 'coverData' })
    }
    // The season's synopsis is the one from `getSeasonMetadata`. The series was listed without
    // household or usage: 'H1' and 'SELL' are those of its episode.
    expect({ videos, seasons, series, categories }).toMatchObject({
      videos: [{ id: 'e', title: 'Title e', coverData: image, offline: { status: 'FINISHED' } }],
      seasons: [{ id: 'S', synopsis: 'A longer one', coverData: image, videos: ['film-e'] }],
      series: [{ id: 'SE', coverData: image, householdId: 'H1', commercializationUsage: 'SELL' }],
      categories: [{ id: 'K', title: 'Films' }, { id: 'A' }],
    })
  }, 180_000)
})

test('films under new orders are stored under these at once, however long their covers take', async () => {
  const store = start()
  store.commit(
    'Contents/setVideos',
    ['a', 'b'].map((id) => video(id)),
  )
  for (const id of ['a', 'b']) await downloads.setOfflineStatus({ id, status: 'STOPPED' })
  // The cover requests never end, so a record that waited for them would never be stored.
  vi.spyOn(http, 'send').mockReturnValue(new Promise(() => {}))
  const again = { coverUrl: 'https://images.example/cover' }
  getAllContents = async () =>
    new ContentStore(['a', 'b'].map((id) => video(`${id}2`, { videoId: `film-${id}`, ...again })))
  await store.dispatch('Contents/fetchCategories', { offline: false })
  // Both requests are out and unanswered; the records are under 'a2' and 'b2' all the same, and
  // the old keys are gone.
  await expect.poll(() => http.send).toHaveBeenCalledTimes(2)
  expect(await keys(openDatabase('downloadStore'))).toEqual(['a2', 'b2'])
  // Restored, or later tests that need a request would wait forever.
  vi.mocked(http.send).mockRestore()
})

test('a film that is rented again does not end with the last rental, and gets a licence of its own', async () => {
  const store = start()
  store.commit('Contents/setVideos', [video('a', { commercializationUsage: 'RENT' })])
  store.commit('Contents/setOfflineSessionId', { id: 'a', sessionId: 'film-a_1' })
  // An end in the distant past: if the new rental took it over, it would be expired from the
  // start.
  store.commit('Contents/setLicenseData', { id: 'a', sessionId: 'last', expirationDate: 1 })
  await downloads.setOfflineStatus({ id: 'a', status: 'FINISHED' })
  const renewed: unknown[] = []
  store.subscribeAction(({ type, payload }) => type === 'Contents/renewLicense' && renewed.push(payload))
  const again = video('a2', { videoId: 'film-a', commercializationUsage: 'RENT' })
  getAllContents = async () => new ContentStore([again])
  await store.dispatch('Contents/fetchCategories', { offline: false })
  expect(store.getters['Contents/getVideoFromId']('a2')!.offline.licenseExpirationDate).toBe(-1)
  await expect.poll(() => renewed).toEqual([{ video: again }])
})

test('what the last run has interrupted goes on: removals to their end, starts from their beginning', async () => {
  getAllContents = async () => new ContentStore()
  const before = start()
  // Each status is also the id of its title, so the results below read as status before and status
  // after.
  const statuses: OfflineStatus[] = ['REMOVED', 'CREATING', 'CREATED', 'QUEUED', 'STARTED', 'FINISHED']
  before.commit(
    'Contents/setVideos',
    statuses.map((id) => video(id)),
  )
  for (const status of statuses) {
    before.commit('Contents/setOfflineSessionId', { id: status, sessionId: status })
    await downloads.setOfflineStatus({ id: status, status })
  }

  // A second store on the same database is the restart. The platform lists nothing, so these
  // titles come from their records.
  const store = start()
  const remove = vi.spyOn(downloads, 'remove')
  const repairs = new Map<string, string>()
  store.subscribeAction(({ type, payload }) => {
    const { id, video: title } = (payload ?? {}) as { id?: string; video?: Video }
    // Keeps the last action for a title, which payloads name either as `video` or as `id`.
    if (title || id) repairs.set(title?.id ?? id!, type)
  })
  await store.dispatch('Contents/fetchCategories', { offline: false })
  expect(Object.fromEntries(repairs)).toEqual({
    CREATING: 'Contents/removeReplaced',
    CREATED: 'Contents/removeReplaced',
  })
  expect(remove.mock.calls).toEqual([[expect.objectContaining({ id: 'REMOVED' })]])
  // An interrupted start goes back to the queue, and a running download is paused. 'REMOVED' is
  // still in the list: its removal has been called again, but has not ended.
  expect(store.state.Contents.videos.map(({ id, offline }) => `${id} ${offline.status}`).sort()).toEqual([
    'CREATED QUEUED',
    'CREATING QUEUED',
    'FINISHED FINISHED',
    'QUEUED QUEUED',
    'REMOVED REMOVED',
    'STARTED STOPPED',
  ])
})

test('during a removal a resume has no effect, and a new download waits for its end', async () => {
  const store = start()
  const listener = new DownloadListener(store)
  listener.subscribeEvents()
  // No queued download starts in this state.
  store.commit('Authentication/setAuthenticationState', AuthentState.Connecting)
  const [paused, going] = ['paused', 'going'].map((id) => video(id)) as [Video, Video]
  store.commit('Contents/setVideos', [paused, going])
  await downloads.setOfflineStatus({ id: 'paused', status: 'STOPPED' })
  await downloads.setOfflineStatus({ id: 'going', status: 'REMOVED' })
  for (const id of ['paused', 'going']) {
    // Plays the removal: it holds the title's turn and clears the data only in a later task, when
    // both actions below have already been called.
    void inTurn(id, async () => {
      await new Promise((resolve) => setTimeout(resolve))
      store.commit('Contents/initDownloadData', id)
    })
  }
  await Promise.all([
    store.dispatch('Contents/resume', { video: paused }),
    store.dispatch('Contents/download', { video: going }),
  ])
  // A listener that stayed subscribed could act on this store during the tests that follow.
  listener.unsubscribeEvents()
  // Had `download` not waited, the clearing would have undone its 'QUEUED'. The resume finds
  // nothing left to resume.
  expect(store.state.Contents.videos.map(({ offline }) => offline.status)).toEqual(['UNKNOWN', 'QUEUED'])
})

test('a download that was taken up again makes room for the next at its end', async () => {
  const store = start()
  const listener = new DownloadListener(store)
  listener.subscribeEvents()
  const film = video('film')
  store.commit('Contents/setVideos', [film])
  await downloads.setOfflineStatus({ id: 'film', status: 'QUEUED' })
  store.commit('Contents/setResumeFlag', { id: 'film', resume: true })
  await store.dispatch('Contents/resume', { video: film })
  // Subscribed only now, so that queue updates dispatched by the steps before are not counted.
  const next = vi.fn()
  store.subscribeAction(({ type }) => type === 'Contents/updateDownloadQueue' && next())
  await downloads.setOfflineStatus({ id: 'film', status: 'FINISHED' })
  await expect.poll(() => next).toHaveBeenCalledOnce()
  listener.unsubscribeEvents()
})

test('a rental that ends before its download has begun does not come back', async () => {
  const store = start()
  store.commit('Contents/setVideos', [video('rental', { commercializationUsage: 'RENT' })])
  await downloads.setOfflineStatus({ id: 'rental', status: 'QUEUED' })
  await store.dispatch('Contents/videoExpired', { id: 'rental' })
  // Reads the stored records: had the rental only left the state, it would come back here.
  await store.dispatch('Contents/fetchCategories', { offline: true })
  expect(store.getters['Contents/getVideoFromId']('rental')).toBeUndefined()
})

test('who leaves takes all with him that is under way; the next user meets nothing of it', async () => {
  const store = start()
  const fetch = () => store.dispatch('Contents/fetchCategories', { offline: false })
  let answer: (listed: ContentStore) => void = () => undefined
  // Keeps the answer back, so that the test can give it after the change of user.
  getAllContents = () => new Promise((resolve) => (answer = resolve))
  const ended = vi.fn()
  // Notes both outcomes, for the old user's call may neither succeed nor fail any more.
  fetch().then(ended, ended)
  const bob = Object.assign(new User('Bob', 'bob@example.org', 'H2', 'PC'), { inAllowedCountry: true })
  store.commit('Authentication/setUser', bob)
  await store.dispatch('Contents/reset')
  answer(new ContentStore([video('of Ana')]))
  getAllContents = async () => new ContentStore([video('of Bob', { householdId: 'H2' })])
  await fetch()
  expect(store.state.Contents.videos.map(({ id }) => id)).toEqual(['of Bob'])
  expect(ended).not.toHaveBeenCalled()
})

test('of other households only digital copies are shown, and their records stay as they are', async () => {
  // 'own' and the stored 'wish' have the same `videoId`: the fetch may not take the other
  // household's record for that of the listed film.
  getAllContents = async () => new ContentStore([video('own', { videoId: 'both' })])
  const ana = start()
  const season = Object.assign(new Season('S'), { parentId: 'SE' })
  ana.commit('Contents/setAllContents', new ContentStore([], [season], [new Serie('SE', 'Of Ana')]))
  for (const store of [SeasonService, SerieService]) {
    const [kept] = store === SeasonService ? ana.state.Contents.seasons : ana.state.Contents.series
    await store.getInstance().save(kept as never)
  }
  const copy = { status: 'FINISHED', id: 'whole', isDigitalCopy: true } as const
  // A finished permanent copy, which stays visible to another household. 'film' differs only in
  // `isDigitalCopy`, 'wish' has not been finished, and 'renewed' is queued anew while the finished
  // copy stands in `replaced`.
  const titles: [id: string, offline: Partial<OfflineData>, fields?: Partial<Video>][] = [
    ['copy', copy],
    ['film', { ...copy, isDigitalCopy: false }],
    [
      'wish',
      { ...copy, status: 'CREATING', id: '' },
      { videoId: 'both', parentId: 'S', videoType: 'EPISODE' },
    ],
    ['renewed', { status: 'QUEUED', id: '', isDigitalCopy: true, replaced: [replacedBy(copy)] }],
  ]
  for (const [id, offline, fields] of titles) {
    const title = video(id, fields)
    Object.assign(title.offline, offline)
    await downloads.updateOfflineVideo(title)
  }
  const stored = await getMany(
    titles.map(([id]) => id),
    openDatabase('downloadStore'),
  )

  const bob = Object.assign(new User('Bob', 'bob@example.org', 'H2', 'PC'), { inAllowedCountry: true })
  ana.commit('Authentication/setUser', bob)
  await ana.dispatch('Contents/reset')
  await ana.dispatch('Contents/fetchCategories', { offline: false })
  const shown = ana.state.Contents.videos.map(({ id, offline }) => `${id} ${offline.status} ${offline.id}`)
  // 'renewed' is shown as the finished copy in its `replaced` list, though its own record says
  // 'QUEUED'.
  expect(shown).toEqual(['copy FINISHED whole', 'renewed FINISHED whole', 'own UNKNOWN '])
  expect([ana.state.Contents.seasons, ana.state.Contents.series]).toEqual([[], []])

  await ana.dispatch('Contents/setCurrentPlaybackPosition', { id: 'renewed', position: 5 })
  await ana.dispatch('Contents/setHasBeenPlayed', { id: 'renewed', hasBeenPlayed: true })
  const now = await getMany(
    titles.map(([id]) => id),
    openDatabase('downloadStore'),
  )
  // The position is stored, but the rest of the record, with 'QUEUED' and the `replaced` list, is
  // still as before: what Bob is shown may not be written over it.
  expect(now[3]).toMatchObject({ ...stored[3], playParameters: { currentPlaybackPosition: 5 } })
  expect(now.slice(0, 3)).toEqual(stored.slice(0, 3))
})

/**
 * Defaults first, `film` last, so that its status and id win. It is defined after its use, which
 * works because the test's body runs once the module has been evaluated.
 */
const replacedBy = (film: Partial<DownloadData>): ReplacedDownload => ({
  ...new Video('').offline,
  ...{ playSessionId: '', downloadQuality: 'medium', downloadDate: 1 },
  ...film,
})

test('a refusal of the platform is told once, and leaves what is on this machine', async () => {
  show(() => h('main'))
  const refresh = vi.fn()
  bus.$on(Events.REFRESH_VIDEO, refresh)
  getAllContents = () => Promise.reject(new VodError({ code: 700 }))
  const store = start()
  store.commit('Contents/setVideos', [video('a')])
  await downloads.setOfflineStatus({ id: 'a', status: 'FINISHED' })
  const fetch = () => store.dispatch('Contents/fetchCategories', { offline: false })
  await expect(fetch()).rejects.toThrow()
  // A second refusal while the first message is still open must not add another.
  await expect(fetch()).rejects.toThrow()

  expect(store.getters['Contents/isFetching']).toBe(false)
  expect(store.getters['Contents/getOfflineVideos']).toHaveLength(1)
  expect(document.querySelectorAll('.message-overlay')).toHaveLength(1)
  await page.getByRole('button', { name: 'Fermer' }).click()
  // The event comes some time after the click, so it is polled for before the user's mark is read.
  await expect.poll(() => refresh).toHaveBeenCalledOnce()
  expect(store.getters['Authentication/currentUser']!.inAllowedCountry).toBe(false)
  // The bus is shared by the page, so the handler must go with the test.
  bus.$off(Events.REFRESH_VIDEO, refresh)
})
