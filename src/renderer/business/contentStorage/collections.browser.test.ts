/*
 * Exercises the services for seasons, series, packs and categories against IndexedDB, with the
 * HTTP client's `send` replaced. Records get in through the services, or directly with `set` where
 * a test needs an earlier format. They are read back through the services, or raw with `get` to
 * see the stored form. The services are singletons that live through all tests, so the databases
 * and the list of requested addresses are emptied before each one.
 */
import { get, set } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { http } from '@/renderer/business/http/HttpClient'
import { Category } from '@/renderer/model/contents/Category'
import { Pack } from '@/renderer/model/contents/Pack'
import { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import { Video } from '@/renderer/model/contents/Video'
import { clearDatabase } from '@/renderer/testing/clear-database'
import { CategoryService } from './CategoryService'
import { openDatabase } from './database'
import { DownloadStorage } from './DownloadStorage'
import { PackService } from './PackService'
import { SeasonService } from './SeasonService'
import { SerieService } from './SerieService'

const [seasons, series, packs] = [
  SeasonService.getInstance(),
  SerieService.getInstance(),
  PackService.getInstance(),
]
/**
 * Handles for the raw records. The names also tell `beforeEach` what to empty, so a test that
 * fills another database must add it here.
 */
const databases = Object.fromEntries(
  ['seasonStore', 'serieStore', 'packStore', 'categoryStore', 'downloadStore'].map((name) => [
    name,
    openDatabase(name),
  ]),
)

const asked: string[] = []
// Answers with the single byte 1. The content type matters: `getBase64` throws without one, and
// then no image would be stored.
vi.spyOn(http, 'send').mockImplementation(async ({ url }) => {
  asked.push(url)
  return { url, status: 200, headers: { 'content-type': 'image/png' }, data: new Uint8Array([1]) }
})
/**
 * The byte 1 in base64: its bits, filled up to 000000 and 010000, give A and Q, and two signs pad
 * the group.
 */
const image = 'data:image/png;base64,AQ=='

beforeEach(async () => {
  for (const name of Object.keys(databases)) await clearDatabase(name)
  asked.length = 0
})

const description = {
  coverUrl: 'cover',
  bannerUrl: 'banner',
  csa: 'csa16',
  summary: 'Summary',
  synopsis: 'Synopsis',
  actors: [{ lastName: 'Roy' }],
} as const
const asRead = { ...description, coverData: image, categoryId: 'DEFAULT_CATEGORY_ID' }

test('seasons, series and packs come back with their members and images', async () => {
  const season = Object.assign(new Season('S', 'Season'), description, {
    ...{ parentId: 'SE', seasonNumber: 2, orderedDate: 7, ticketId: 'T' },
  })
  season.videoList.items = ['e2', 'e1']
  const serie = Object.assign(new Serie('SE', 'Serie'), description, { ticketId: 'T' })
  serie.seasonList.items = ['S']
  const pack = Object.assign(new Pack('P', 'Pack'), description, { ticketId: 'T', categoryId: 'K' })
  pack.videoList.items = ['f1']

  // All three get a `ticketId`, but only the pack is expected to keep it: the stored fields of
  // seasons and series leave it out.
  const expected = {
    season: Object.assign(new Season('S', 'Season'), asRead, {
      ...{ bannerData: image, parentId: 'SE', seasonNumber: 2, orderedDate: 7 },
      videoList: season.videoList,
    }),
    serie: Object.assign(new Serie('SE', 'Serie'), asRead, {
      bannerData: image,
      seasonList: serie.seasonList,
    }),
    pack: Object.assign(new Pack('P', 'Pack'), asRead, {
      ...{ ticketId: 'T', categoryId: 'K' },
      videoList: pack.videoList,
    }),
  }
  const saved = {
    season: await seasons.save(season),
    serie: await series.save(serie),
    pack: await packs.save(pack),
  }
  expect(saved).toEqual(expected)
  // The saves run one after another, so the order is fixed. The pack has a `bannerUrl` too, but
  // its kind has `hasBanner` false, so only the cover is requested.
  expect(asked.join(' ')).toBe('cover banner cover banner cover')
  const read = {
    season: await seasons.get('S'),
    serie: (await series.getAll())[0],
    pack: await packs.get('P'),
  }
  // Reading a record does not load its images. `toEqual` treats an undefined field like a missing
  // one.
  const withoutImages = { coverData: undefined, bannerData: undefined }
  for (const collection of Object.values(expected)) Object.assign(collection, withoutImages)
  expect(read).toEqual(expected)
  const kept = [seasons.getImage('S', 'bannerData'), packs.getImage('P', 'coverData')]
  expect(await Promise.all(kept)).toEqual([image, image])
  // The raw record holds the members under `episodes`, in the order of the list and not sorted.
  expect(await get('S', databases['seasonStore'])).toMatchObject({ episodes: ['e2', 'e1'] })
  expect(await packs.get('unknown')).toBeNull()
})

test('seasons of earlier versions are understood', async () => {
  const stored = {
    id: 'S',
    title: 'Old',
    csa: 4,
    longSummary: 'Long',
    summary: 'Short',
    episodes: [{ id: 'e1' }, 'e2'],
  }
  await set('S', stored, databases['seasonStore'])
  await set('T', { id: 'T', csa: 9, synopsis: 'Synopsis' }, databases['seasonStore'])
  // IndexedDB sorts by key, so S comes before T.
  const [season, other] = await seasons.getAll()
  // The number 4 is read as `csa16`, the whole episode shrinks to its id, and `longSummary` wins
  // over `summary`.
  expect(season).toMatchObject({ csa: 'csa16', summary: 'Long', videos: ['e1', 'e2'] })
  // With neither summary stored, the synopsis takes their place; without `episodes` the list is
  // empty.
  expect(other).toMatchObject({ title: '', csa: 'all', summary: 'Synopsis', videos: [] })
})

test('a collection stays while something on this machine belongs to it', async () => {
  const downloads = new DownloadStorage()
  const [season, serie, pack] = [new Season('S'), new Serie('SE'), new Pack('P')]
  season.parentId = 'SE'
  // No video names the series itself: it stays only because its season does.
  const members = ['S', 'P'].map((parentId) => Object.assign(new Video(`in ${parentId}`), { parentId }))
  for (const member of members) await downloads.updateOfflineVideo(member)
  await Promise.all([seasons.save(season), series.save(serie), packs.save(pack)])
  // The season goes first, since a stored season keeps its series.
  const removeAll = async () => {
    await seasons.remove(season)
    await series.remove(serie)
    await packs.remove(pack)
    return [await seasons.get('S'), await series.get('SE'), await packs.get('P')].map((left) => left?.id)
  }
  expect(await removeAll()).toEqual(['S', 'SE', 'P'])
  for (const member of members) await downloads.removeOfflineVideo(member)
  expect(await removeAll()).toEqual([undefined, undefined, undefined])
  // Removing what is already gone must not fail.
  await removeAll()
})

test('categories keep their title, and those of an earlier format do not count', async () => {
  const categories = CategoryService.getInstance()
  const films = new Category('K1', 'Films')
  // The highlight is not stored, so the expected categories have none.
  films.addHighlight('V1')
  await set('K2', { id: 'K2', title: 'Old', contentNumber: 12 }, databases['categoryStore'])
  expect(await categories.save(films)).toEqual(new Category('K1', 'Films'))
  expect(await categories.getAll()).toEqual([new Category('K1', 'Films')])
  expect(await categories.get('K2')).toBeNull()
  await categories.remove(films)
  expect(await categories.get('K1')).toBeNull()
})
