/*
 * Runs the merge functions on small contents built in memory and compares the outcome by `id`. The
 * builders below make listed orders, downloaded videos and seasons with sensible defaults, and a
 * test names only the fields it is about. `mergeVideos` gets a table of short cases, while longer
 * tests cover what is kept of a download, collections, categories and the rest. The merge
 * functions change the objects they are given, so the table builds fresh videos for each case.
 */
import { expect, test } from 'vitest'
import { Category } from '@/renderer/model/contents/Category'
import { Pack } from '@/renderer/model/contents/Pack'
import { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import type { OfflineData } from '@/renderer/model/contents/offline-data'
import { Video } from '@/renderer/model/contents/Video'
import { joinSeasons, mergeCategories, mergeCollections, missingCollections } from './merge-collections'
import { mergeVideos } from './merge-videos'

/** An order of the film "F" unless the fields name another. */
function order(id: string, fields: Partial<Video> = {}): Video {
  // The fifth argument is the `videoId`; `fields` are assigned afterwards and so win over it.
  return Object.assign(new Video(id, `Title ${id}`, '', '', 'F'), fields)
}

/**
 * `offline` is applied last, so a case can replace the finished status or empty the download's
 * `id`.
 */
function downloaded(id: string, fields: Partial<Video> = {}, offline: Partial<OfflineData> = {}): Video {
  const video = order(id, fields)
  Object.assign(video.offline, { id: `F_${id}`, status: 'FINISHED' }, offline)
  return video
}

const other = { videoId: 'G' }
/**
 * A bought order takes over a download even while the old order is still listed.
 */
const bought = { commercializationUsage: 'SELL' } as const
const inPack = { parentId: 'P' }

// Columns: name, known, listed, expected ids in order, expected changes. In the changes `b<a`
// means that `b` took over the download stored under `a`. When an order is listed twice, `b` first
// replaces `a`, the second `b` only adds its parent, and the bought `c` then replaces `b`. The
// result is `c<a` and not `c<b`, because the stored record is still under `a`.
test.each<[string, Video[], Video[], string, string]>([
  ['new films follow those on this machine', [downloaded('a')], [order('b', other)], 'a b', ''],
  ['a film that is no longer listed stays', [downloaded('a')], [], 'a', ''],
  ['what was only listed before goes', [order('a'), order('b', other)], [order('b', other)], 'b', ''],
  ['of two orders the first counts', [], [order('a'), order('b')], 'a', ''],
  ['of a film alone and in a pack, the one in the pack', [], [order('a'), order('b', inPack)], 'b', ''],
  [
    'films without a number are all different',
    [],
    ['a', 'b'].map((id) => order(id, { videoId: '' })),
    'a b',
    '',
  ],
  ['a new order takes over the download', [downloaded('a')], [order('b')], 'b', 'b<a'],
  ['so does the first of two', [downloaded('a')], [order('b'), order('c')], 'b', 'b<a'],
  ['not while the old order is listed', [downloaded('b')], [order('a'), order('b'), order('c')], 'b', ''],
  [
    'unless the film was bought since',
    [downloaded('a', { coverUrl: 'c' })],
    [order('a'), order('b', bought), order('c')],
    'b',
    'b<a',
  ],
  ['wherever that is listed', [downloaded('a')], [order('c'), order('b', bought), order('a')], 'b', 'b<a'],
  ['nor while the download runs', [downloaded('a', {}, { status: 'STARTED' })], [order('b')], 'a', ''],
  [
    'a queued film is taken over as well',
    [downloaded('a', {}, { id: '', status: 'QUEUED' })],
    [order('b')],
    'b',
    'b<a',
  ],
  [
    'an order can be listed twice',
    [downloaded('a')],
    [order('b'), order('b', inPack), order('c', bought)],
    'c',
    'c<a',
  ],
  [
    'a film in another category is stored there',
    [downloaded('a')],
    [order('a', { categoryId: 'K' })],
    'a',
    'a',
  ],
  ['a new cover is loaded', [downloaded('a')], [order('a', { coverUrl: 'c' })], 'a', 'a+images'],
])('%s', (_name, known, listed, videos, changes) => {
  const merged = mergeVideos(known, listed)
  expect(merged.videos.map(({ id }) => id).join(' ')).toBe(videos)
  // A takeover is written without `+images`, although `mergeVideos` reloads the images for each of
  // them.
  const told = merged.changes.map(({ video, replaced, reloadImages }) =>
    replaced ? `${video.id}<${replaced.id}` : video.id + (reloadImages ? '+images' : ''),
  )
  expect(told.join(' ')).toBe(changes)
})

test('what is being done with a download ends under the id with which it began', () => {
  // `STOPPED` is not among the states that hold an `id` by themselves, so here only the callback
  // prevents the takeover.
  const paused = downloaded('a', {}, { status: 'STOPPED' })
  const { videos } = mergeVideos([paused], [order('b')], (id) => id === 'a')
  expect(videos).toEqual([paused])
})

test('a downloaded film keeps all but its place and images; under a new order it keeps what was downloaded', () => {
  const local = { maxWatchingDate: 1, title: 'Local', categoryId: 'K1', coverData: 'data:', downloadDate: 5 }
  const listed = {
    maxWatchingDate: 2,
    title: 'Listed',
    categoryId: 'K2',
    commercializationUsage: 'SELL',
  } as const

  // With the same `id` only the category changes here: title and usage stay local although the
  // listing has others.
  const [same] = mergeVideos([downloaded('a', local)], [order('a', listed)]).videos
  expect(same).toMatchObject({ ...local, categoryId: 'K2', commercializationUsage: 'UNKNOWN' })

  const stored = downloaded('a', local)
  // Under a new `id` the listed object is kept, with its own dates, usage and category, and
  // receives title, image and download from the stored one.
  const [taken] = mergeVideos([stored], [order('b', listed)]).videos
  expect(taken).toMatchObject({ ...listed, title: 'Local', coverData: 'data:', downloadDate: 5 })
  // Both videos share one `offline` object; it is not a copy.
  expect(taken!.offline).toBe(stored.offline)
})

function season(id: string, members: string[], fields: Partial<Season> = {}): Season {
  const made = Object.assign(new Season(id), { parentId: 'SE', categoryId: 'K' }, fields)
  for (const member of members) made.addVideoId(member)
  return made
}

test('a season that comes with its series and alone counts once, with its episodes and its stored cover', () => {
  const known = [season('old', []), season('S1', [], { coverData: 'data:', seasonNumber: 9 })]
  // A `Map` keeps the place of the first `S1` but the value of the second, hence the order `S1`,
  // `S2` with the episode `e1`.
  const listed = [season('S1', []), season('S2', []), season('S1', ['e1'], { seasonNumber: 1 })]
  const { collections, refreshed } = mergeCollections(known, listed)
  expect(collections.map(({ id }) => id)).toEqual(['old', 'S1', 'S2'])
  // The number 9 of the known season is not carried over; its cover is.
  expect(collections[1]).toMatchObject({ videos: ['e1'], seasonNumber: 1, coverData: 'data:' })
  expect(refreshed).toEqual([collections[1]])
})

test('a category stays while something downloaded is in it', () => {
  const known = ['K1', 'K2', 'K3'].map((id) => new Category(id, 'Stored'))
  const videos = [downloaded('a', { categoryId: 'K2' }), downloaded('b', { categoryId: 'K1' })]
  // `K1` is needed but listed, so the listed one counts; `K2` is only needed and stays; `K3` is
  // neither and goes.
  const categories = mergeCategories(known, [new Category('K1', 'Listed')], videos)
  expect(categories.map(({ id, title }) => `${id} ${title}`)).toEqual(['K1 Listed', 'K2 Stored'])
})

test('downloaded videos bring their collections with them, each once', () => {
  const contents = {
    seasons: [
      season('S1', []),
      season('S2', []),
      season('alone', [], { parentId: undefined }),
      season('S3', []),
    ],
    series: [new Serie('SE')],
    packs: [new Pack('P')],
  }
  const episode = (parentId: string) => downloaded(parentId, { parentId, videoType: 'EPISODE' })
  const missing = (videos: Video[], ...stored: string[]) => {
    const ids = new Set(stored)
    const found = missingCollections(contents, videos, { seasons: ids, series: ids, packs: ids })
    return Object.values(found).flatMap((list: { id: string }[]) => list.map(({ id }) => id))
  }
  // `S1` comes twice to show that nothing is returned twice, and `unknown` has no season at all.
  const episodes = ['S1', 'S1', 'S2', 'alone', 'unknown'].map(episode)
  const film = downloaded('f', { parentId: 'P', videoType: 'MOVIE' })
  expect(missing([...episodes, film, downloaded('g')])).toEqual(['SE', 'alone', 'P'])
  // With the series stored, a season that isn't stored has to come by itself: `S2` does, `S1`
  // doesn't.
  expect(missing([...episodes, film], 'SE', 'S1', 'P')).toEqual(['S2', 'alone'])

  // `joinSeasons` writes into the videos themselves, so the categories are read from `episodes`
  // afterwards.
  const moved = joinSeasons([...episodes, film], contents.seasons)
  expect(moved).toEqual(episodes.slice(0, 4))
  expect(episodes.map(({ categoryId }) => categoryId)).toEqual(['K', 'K', 'K', 'K', undefined])
})
