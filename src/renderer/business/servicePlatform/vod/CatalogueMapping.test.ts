/*
 * Checks how `CatalogueMapping` and its helpers turn raw platform items into titles, above all
 * where the items are incomplete or of the wrong type. One mapping serves all the tests, which
 * works because it keeps no state between calls. Malformed items are cast to `ArticleItem`, since
 * the compiler would otherwise refuse just the input that matters here.
 */
import { expect, test, vi } from 'vitest'
import { CsaLevel } from '@/constants'
import { recordOfVideo } from '@/renderer/business/contentStorage/video-record'
import { User } from '@/renderer/model/authentication/User'
import { Video } from '@/renderer/model/contents/Video'
import { CatalogueMapping } from './CatalogueMapping'
import { toContentInfo } from './content-info'
import type { ArticleItem } from './platform-items'
import { vykApi } from './vyk-api'

const mapping = new CatalogueMapping(new User('Ana', '', 'H1', 'PC'), {
  imageBase: 'https://images.example/proxy/',
  movieDuration: 120,
  episodeDuration: 60,
})
/**
 * Names `PC_WIN`, without which `getVideos` would drop the item before anything else about it
 * could be checked.
 */
const order = { ticketId: 'T', eligibleTerminalModels: ['PC_WIN'] }

// The last number is how many titles remain. The third row fixes the precedence: once the newer
// list exists it decides alone, even though the older one names `PC_WIN`.
test.each<[string, ArticleItem['orderInfo'], number]>([
  ['for this terminal', order, 1],
  ['by the older list', { terminalModels: ['PC_WIN'] }, 1],
  [
    'for others, whatever the older list says',
    { eligibleTerminalModels: ['STB'], terminalModels: ['PC_WIN'] },
    0,
  ],
  ['for nobody', { ticketId: 'T' }, 0],
  ['absent', undefined, 0],
])('a film whose order is %s is among the titles: %#', (_name, orderInfo, count) => {
  expect(mapping.getVideos([{ id: 'A', type: 'VIDEO', orderInfo }])).toHaveLength(count)
})

// An upper-case scheme still counts as absolute and bypasses the proxy, and a space is encoded.
// The empty address must stay empty rather than become that of the proxy itself.
test.each([
  ['./covers/a.jpg', 'https://images.example/proxy/covers/a.jpg'],
  ['HTTPS://other.example/a b.jpg', 'https://other.example/a%20b.jpg'],
  ['', ''],
])('the poster %j is at %j', (url, address) => {
  // The empty `images` must not hide the poster in `covers`.
  const item: ArticleItem = { id: 'A', orderInfo: order, images: [], covers: [{ format: 'COVER', url }] }
  expect(mapping.getVideos([item])[0]?.coverUrl).toBe(address)
})

test('what a title has in a wrong form costs nothing but itself', () => {
  const odd = {
    id: 5,
    title: 1984,
    orderInfo: order,
    genres: [null, 'Drame'],
    superGenres: 0,
    actors: [null, { lastName: 'Roc', character: null }],
    directors: false,
    images: [null, { format: 'COVER', url: {} }],
  } as unknown as ArticleItem
  const [video] = mapping.getVideos([odd])
  expect(video).toMatchObject({ title: '1984', genres: ['Drame'], coverUrl: '' })
  // Neither the null actor nor the null `character` leaves a tag, and `superGenres: 0` and
  // `directors: false` are passed over although they aren't lists.
  expect(video?.searchTags).toEqual(['1984', '1984', 'Roc'])
})

test('ids that come as numbers, and numbers as texts, are stored with the title', () => {
  const orderInfo = { ...order, videoId: 77, playId: 8, orderedDate: '1700000000000', maxWatchingDate: {} }
  // Has no `videoType`: `getSeasons` marks it as an episode, and only so are `parentId` 9 and
  // `episodeNumber` 3 read from its `seasonInfo`.
  const film = { id: 5, duration: '98', seasonInfo: { id: 9, episodeNumber: '3' }, orderInfo }
  const season = { id: 9, seriesInfo: { id: 6, seasonNumber: '2' }, episodes: [film] }
  const { seasons, episodes } = mapping.getSeasons([season as unknown as ArticleItem])
  expect(seasons).toMatchObject([{ id: '9', parentId: '6', seasonNumber: 2, videos: ['77'] }])
  // Compared as a storage record, so the types must be right there too. The text '98' counts as a
  // duration and is not replaced by the default 60; the unreadable `maxWatchingDate` becomes 0.
  expect(recordOfVideo(episodes[0]!)).toMatchObject({
    ...{ videoId: '77', playId: '8', parentId: '9', episodeNumber: 3 },
    ...{ duration: 98, orderedDate: 1700000000000, maxWatchingDate: 0 },
  })
})

test('the details of a title take nothing away that they lack', () => {
  const known = { coverUrl: 'https://images.example/a.jpg', csa: CsaLevel.Csa16, duration: 90 }
  const video = Object.assign(new Video('V'), known)
  // `Object.assign` copies keys whose value is undefined as well, so `toContentInfo` has to leave
  // out what the article lacks; otherwise poster, rating and duration would be wiped.
  Object.assign(video, toContentInfo({ id: 'A', synopsis: 'Il pleut.' }))
  expect(video).toMatchObject({ ...known, synopsis: 'Il pleut.' })
})

test('a season shows the poster of its first episode that has one, and what is left of its series', () => {
  const seasonInfo = [
    { id: 'S1', seasonNumber: 1, browsable: true },
    { id: 'S2', title: 'Deux', seasonNumber: 2, browsable: true },
    { id: 'S3', seasonNumber: 3, browsable: false },
  ]
  // `S1` has no poster and `E1` none either, so that of `E2` is taken. From the series, `S1` is
  // skipped as the ordered season itself and `S3` as not browsable, which leaves `S2`.
  const { seasons, episodes } = mapping.getSeasons([
    {
      id: 'S1',
      seriesInfo: { id: 'SE', seasonNumber: 1, seasonInfo },
      episodes: [{ id: 'E1' }, { id: 'E2', duration: 30, images: [{ format: 'COVER', url: '/2.jpg' }] }],
    },
  ])
  expect(seasons).toMatchObject([
    { id: 'S1', coverUrl: 'https://images.example/proxy/2.jpg', orderedDate: 0 },
    { id: 'S2', title: 'Deux', seasonNumber: 2, parentId: 'SE', videos: [] },
  ])
  // `E1` has no duration and gets the default of 60 minutes; `E2` keeps its 30.
  expect(episodes).toMatchObject([
    { id: 'E1', videoType: 'EPISODE', duration: 60 },
    { id: 'E2', duration: 30 },
  ])
})

test('a season that can’t be read hides the later ones, and is logged', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  vi.stubGlobal('window', {})
  // The null entry throws when `getSeason` destructures it. That ends the loop, so `S1` stays and
  // `S3` is never reached.
  const { seasons } = mapping.getSeasons([{ id: 'S1' }, null as unknown as ArticleItem, { id: 'S3' }])
  expect(seasons.map(({ id }) => id)).toEqual(['S1'])
  expect(error).toHaveBeenCalledOnce()
})

test('a name from outside changes nothing but its own part of an address', () => {
  // Slash, question mark, hash and backslash are encoded, so the id stays one segment and its two
  // dots can't climb to a parent path. The `é` is left as it is, unlike what plain
  // `encodeURIComponent` gives.
  expect(vykApi.article('A', 'C', '../x?y#z\\é')).toBe(
    'auth/accountToken/applications/A/my-videos/catalogs/C/articles/..%2Fx%3Fy%23z%5Cé',
  )
})
