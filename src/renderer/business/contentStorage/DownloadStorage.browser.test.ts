/*
 * Runs `DownloadStorage` against the browser's IndexedDB, with only the image requests replaced:
 * the mocked `http.send` answers from `images` and notes each address in `asked`. The tests also
 * open the database directly, to see what is really stored and to plant records that are old or
 * damaged. `beforeEach` empties the database and `asked`, since all tests share them.
 */
import { get, keys, set } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { http } from '@/renderer/business/http/HttpClient'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { observed } from '@/renderer/model/contents/observed'
import { replaceDownload } from '@/renderer/model/contents/replaced-downloads'
import { Video } from '@/renderer/model/contents/Video'
import { clearDatabase } from '@/renderer/testing/clear-database'
import { log } from '@/renderer/utils/log'
import { expectLines } from '@/testing/expected-lines'
import { openDatabase } from './database'
import { DownloadStorage } from './DownloadStorage'
import { videoOfRecord } from './video-record'

const storage = new DownloadStorage()
/** The database as it is. */
const database = openDatabase('downloadStore')

/** By address: what the image servers send. */
const images: Record<string, () => Promise<string> | string> = {}
const asked: string[] = []
// An address without an entry in `images`, such as `gone`, rejects like a failed request.
vi.spyOn(http, 'send').mockImplementation(async ({ url }) => {
  asked.push(url)
  const image = await images[url]?.()
  if (image === undefined) throw new Error('no answer')
  const data = new TextEncoder().encode(image)
  const type = image.startsWith('<html>') ? 'text/html' : 'Image/PNG; Kind=x'
  return { url, status: 200, headers: { 'content-type': type }, data }
})
/**
 * The type is expected in lower case, although the server sends `Image/PNG; Kind=x`: the cover `C`
 * becomes `data:image/png; kind=x;base64,Qw==`.
 */
const dataUrl = (image: string) => `data:image/png; kind=x;base64,${btoa(image)}`

function video(id: string, fields: Partial<Video> = {}): Video {
  return Object.assign(new Video(id, `Title ${id}`, '', '', `V-${id}`), { householdId: 'HH' }, fields)
}

const coversOf = (...ids: string[]) => Promise.all(ids.map((id) => storage.getImage(id, 'coverData')))

expectLines('An image could not be stored')

beforeEach(async () => {
  await clearDatabase('downloadStore')
  // Some tests replace the answer for `cover`, so it is put back. Further addresses that a test
  // adds stay.
  Object.assign(images, { cover: () => 'C', banner: () => 'B' })
  asked.length = 0
})

test('a video comes back from the disk as it was in the state', async () => {
  const original = video('a', {
    bannerUrl: undefined,
    categoryId: 'K1',
    parentId: 'S1',
    productionDate: 2019,
    actors: [{ firstName: 'Ana', lastName: undefined, character: 'Ida' }],
    directors: [{ lastName: 'Roy' }],
    genres: ['Drame'],
    superGenres: ['Drame'],
    ticketId: 'T1',
    videoType: 'EPISODE',
    chooseQualityFlag: true,
    coverData: 'data:,',
  })
  Object.assign(original.offline, {
    status: 'FINISHED',
    id: 'V-a_1',
    licenseExpirationDate: NaN,
    downloadProgressById: { 'video=1': 100 },
  })
  Object.assign(original.playParameters, {
    subtitlesCurrentIndex: -1,
    audioSettings: { lang: 'fr' },
    isPlaying: true,
  })
  const inState = observed(new ContentStore([original])).videos[0]!
  await storage.updateOfflineVideo(inState)

  const [record] = await storage.getAllDownloadedVideos()
  // Both flags were true when the video was stored, so the comparison fails if either of them
  // comes back from the disk.
  original.chooseQualityFlag = original.playParameters.isPlaying = false
  // The image is stored apart from the record.
  original.coverData = undefined
  expect(videoOfRecord(record!)).toEqual(original)
  const stored = await get<object>('a', database)
  expect(stored).toMatchObject({ ticketId: 'T1', giftId: null, offline: { licenseExpirationDate: NaN } })
  // Lists the fields of a fresh `Video` that the record lacks. A field that is added to `Video`
  // but not stored turns up here and fails the test.
  const known = Object.keys(new Video('x')).filter((field) => !(field in stored!))
  expect(known.sort()).toEqual(['bannerData', 'bannerUrl', 'chooseQualityFlag', 'coverData', 'lent'])
})

test('old records are brought up to date, damaged ones hide nothing but themselves', async () => {
  const errors = vi.spyOn(log, 'error').mockImplementation(() => undefined)
  // The form of an earlier version: three fields have other names, and the cover lies in the
  // record itself.
  const old = {
    id: 'old',
    coverData: dataUrl('old'),
    seasonId: 'S1',
    creationDate: 5,
    houseHoldId: 'HH',
    offline: { isDigitalCopy: true, status: 'FINISHED' },
  }
  // `set` writes past the storage, which would otherwise bring the record into today's form.
  await set('old', old, database)
  await set(
    'odd',
    { id: 'odd', title: 'Odd', householdId: 'HH', genres: 3, offline: { status: '?', id: 'D' } },
    database,
  )
  await set('lost', { title: 'No id' }, database)
  await set('text', 'no record', database)
  await storage.updateOfflineVideo(video('other', { householdId: 'H2' }))

  const videos = (await storage.getDownloadedVideos('HH')).map(videoOfRecord)
  // The database returns records in the order of their keys. `lost` and `text` are dropped as
  // unusable, `other` belongs to another household.
  expect(videos.map(({ id }) => id)).toEqual(['odd', 'old'])
  expect(videos[0]).toMatchObject({
    title: 'Odd',
    genres: [],
    offline: { status: 'UNKNOWN', id: 'D', size: 0 },
  })
  expect(videos[1]).toMatchObject({ parentId: 'S1', orderedDate: 5, categoryId: 'DEFAULT_CATEGORY_ID' })
  // Has to come before the next read of all records, which logs the same three messages again.
  expect(errors.mock.calls.map((values) => values.join(''))).toEqual([
    '[downloadStore] The record lost makes no sense',
    '[downloadStore] The record odd has lost genres',
    '[downloadStore] The record text makes no sense',
  ])
  expect((await storage.getDigitalCopies()).map(({ id }) => id)).toEqual(['old'])
  const { seasonId, creationDate, houseHoldId, coverData, ...others } = old
  // Polled because reading all records only starts the rewriting and doesn't wait for it. The
  // cover must be gone from the record and, below, still be found.
  await expect
    .poll(() => get('old', database))
    .toEqual({ ...others, ...{ parentId: seasonId, orderedDate: creationDate, householdId: houseHoldId } })
  expect(await storage.getImage('old', 'coverData')).toBe(coverData)
})

// Each row ends with what another household gets: the kind of loan, the id of the download it may
// watch, and the ids of the downloads that this one has replaced.
test.each([
  ['comes', 'STARTED', ['meanwhile', 'old', []]],
  ['is whole', 'FINISHED', ['freely', 'new', ['old']]],
] as const)(
  'while a new version of a digital copy %s, other households know what may be removed',
  async (_, status, wanted) => {
    const copy = video('a')
    Object.assign(copy.offline, { id: 'old', status: 'FINISHED', isDigitalCopy: true })
    // The old download must be complete when it is replaced, because the next line overwrites its
    // id and status.
    replaceDownload(copy)
    Object.assign(copy.offline, { id: 'new', status })
    await storage.updateOfflineVideo(copy)
    const copies = await storage.getDigitalCopies()
    expect(
      copies.map(({ lent, offline }) => [lent, offline.id, offline.replaced.map(({ id }) => id)]),
    ).toEqual([wanted])
  },
)

test('a video is stored before its images, and changes made while they load stay', async () => {
  // Holds back the answer for the cover until the test calls `send`, so that the video can be
  // changed or removed in between.
  let send: (image: string) => void = () => undefined
  images['cover'] = () => new Promise((resolve) => (send = resolve))
  const [kept, removed] = [video('kept', { coverUrl: 'cover' }), video('removed', { coverUrl: 'cover' })]

  for (const each of [kept, removed]) {
    const saved = storage.saveOfflineVideo(each)
    // The record must be there although its cover has not been answered yet.
    await expect.poll(() => keys(database)).toContain(each.id)
    // Once the address is noted, `send` belongs to this video's request. `asked` is then emptied,
    // or the second round would not wait for its own request.
    await expect.poll(() => asked).toHaveLength(1)
    asked.length = 0
    each.offline.status = 'STARTED'
    // An image that arrives after the removal must bring back neither the record nor a stored
    // image.
    if (each === removed) await storage.removeOfflineVideo(each)
    else await storage.updateOfflineVideoDownloadInfo(each)
    send('C')
    // The caller gets the loaded cover even for the video that was removed meanwhile.
    expect(await saved).toMatchObject({ coverData: dataUrl('C') })
  }
  expect(await storage.getAllDownloadedVideos()).toMatchObject([
    { id: 'kept', offline: { status: 'STARTED' } },
  ])
  expect(await coversOf('kept', 'removed')).toEqual([dataUrl('C'), ''])
})

// The columns are the addresses, the requests in their order, and the texts of the stored cover
// and banner. In the third row the cover fails: the banner is then not asked for, and the earlier
// cover stays.
test.each([
  ['both images', { coverUrl: 'cover', bannerUrl: 'banner' }, 'cover banner', ['C', 'B']],
  ['no address', {}, '', ['', '']],
  ['no cover to be had', { coverUrl: 'gone', bannerUrl: 'banner' }, 'gone', ['old', '']],
  ['no banner to be had', { coverUrl: 'cover', bannerUrl: 'gone' }, 'cover gone', ['C', '']],
])('with %s a video is stored all the same', async (_name, addresses, requests, [cover, banner]) => {
  images['earlier'] = () => 'old'
  // Only the row that expects `old` needs a cover from an earlier save. Its request is then
  // forgotten, so that `asked` holds just those of the save under test.
  if (cover === 'old') await storage.saveOfflineVideo(video('a', { coverUrl: 'earlier' }))
  asked.length = 0
  await storage.saveOfflineVideo(video('a', addresses))
  expect(asked.join(' ')).toBe(requests)
  const stored = await Promise.all([storage.getImage('a', 'coverData'), storage.getImage('a', 'bannerData')])
  expect(stored).toEqual([cover && dataUrl(cover), banner && dataUrl(banner)])
})

test('a page in the place of an image leaves the image to be asked for again', async () => {
  // The page comes with status 200, so only its content type tells that it is no image.
  images['cover'] = () => '<html>'
  const film = video('a', { coverUrl: 'cover' })
  expect(await storage.saveOfflineVideo(film)).not.toHaveProperty('coverData')
  // `b` has no image address, so it lacks nothing and isn't listed.
  expect(await storage.withoutImages([film, video('b')])).toEqual([film])
  images['cover'] = () => 'C'
  expect(await storage.saveOfflineVideo(film)).toHaveProperty('coverData', dataUrl('C'))
  expect(await storage.withoutImages([film])).toEqual([])
})

test('a video that comes under another ticket takes the place of its record', async () => {
  await storage.saveOfflineVideo(video('old', { coverUrl: 'cover' }))
  // The new cover can't be loaded, so the `C` found below can only have been moved from the old
  // record.
  await storage.replaceOfflineVideo(video('old'), video('new', { coverUrl: 'gone' }))
  // With the same id nothing is moved: the record is written over, and the stored cover has to
  // survive that.
  await storage.replaceOfflineVideo(video('new'), video('new', { coverUrl: 'gone', title: 'Again' }))
  expect(await storage.getAllDownloadedVideos()).toMatchObject([{ id: 'new', title: 'Again' }])
  expect(await coversOf('old', 'new')).toEqual(['', dataUrl('C')])
  // Removing a video that has no record must not reject.
  await storage.removeOfflineVideo(video('unknown'))
})
