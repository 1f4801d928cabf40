/*
 * Tests the store's lookups, sort orders, filters and bulk updates on small libraries that the
 * helpers below build. The answers are compared as strings of `id`s joined by spaces, so that the
 * order counts as much as the content. The tests in the loop over `modes` run twice, on a plain
 * store, which builds an index for each lookup, and on one held in a Vuex state. A later test
 * changes an observed store step by step and compares it with a plain one.
 */
import { expect, test } from 'vitest'
import { createStore } from 'vuex'
import { CommercializationUsage, VideoType } from '@/constants'
import { List } from '@/renderer/utils/List'
import { Category, DEFAULT_CATEGORY_ID } from './Category'
import { ContentStore, type AnyContent } from './ContentStore'
import { observed } from './observed'
import { Pack } from './Pack'
import { Season } from './Season'
import { Serie } from './Serie'
import { Video } from './Video'

/**
 * The `videoId` is the `id` with `V-` before it, so that a test can tell which of the two a lookup
 * used. `fields` are assigned last and override the category and household.
 */
function video(id: string, fields: Partial<Video> = {}): Video {
  return Object.assign(new Video(id, id, '', '', `V-${id}`), { categoryId: 'K1', householdId: 'HH' }, fields)
}

function pack(id: string, members: Video[], fields: Partial<Pack> = {}): Pack {
  const made = Object.assign(new Pack(id, id), { categoryId: 'K1', householdId: 'HH' }, fields)
  members.forEach((member) => made.addVideo(member))
  return made
}

/**
 * Unlike a video or pack made here, a season gets no household; it belongs to the series `SE`
 * unless `fields` name another.
 */
function season(id: string, members: Video[], fields: Partial<Season> = {}): Season {
  const made = Object.assign(new Season(id, id), { categoryId: 'K1', parentId: 'SE' }, fields)
  members.forEach((member) => made.addVideo(member))
  return made
}

const ids = (contents: AnyContent[]) => contents.map(({ id }) => id).join(' ')

const episode = (id: string, episodeNumber: number, parentId: string) =>
  video(id, { videoType: VideoType.Episode, episodeNumber, parentId })

/** A series of two seasons, of which the first was added last. */
function withSeries(): ContentStore {
  // `e3` stands first on purpose: the order of the list must differ from the order of the episode
  // numbers.
  const [e3, e1, e2, f1] = [
    episode('e3', 3, 'S1'),
    episode('e1', 1, 'S1'),
    episode('e2', 2, 'S1'),
    episode('f1', 1, 'S2'),
  ]
  // A second ticket for `e2`: its own `id`, but the same `videoId`. No season is given it, yet the
  // lookups must find it beside `e2`.
  const otherTicket = Object.assign(episode('e2bis', 2, 'S1'), { videoId: e2.videoId })
  // Only these two count as ordered; the other episodes keep the default usage.
  e3.commercializationUsage = e1.commercializationUsage = CommercializationUsage.Sell
  const serie = Object.assign(new Serie('SE', 'SE'), { categoryId: 'K1', householdId: 'HH' })
  return new ContentStore(
    [e3, e1, e2, f1, otherTicket],
    [
      season('S2', [f1], { seasonNumber: 2, orderedDate: 5 }),
      season('S1', [e1, e2, e3], { seasonNumber: 1, orderedDate: 5 }),
      season('S9', [e1], { parentId: 'other' }),
    ],
    [serie],
  )
}

/** As the window's state store holds it. */
const inState = (store: ContentStore) => createStore({ state: observed(store) }).state

const modes = [
  ['alone', (store: ContentStore) => store],
  ['observed', inState],
] as const

for (const [mode, open] of modes) {
  test(`${mode}: episodes come by season and number, every ticket for them included`, () => {
    const store = open(withSeries())
    expect(ids(store.getVideosFromSeason('S1'))).toBe('e1 e2 e2bis e3')
    // The filtered lists keep the order of the video list, so `e3` comes before `e1`.
    expect(ids(store.getOrderedEpisodesFromSeason('S1'))).toBe('e3 e1')
    expect(ids(store.getSeasonsFromSerie('SE'))).toBe('S1 S2')
    expect(ids(store.getVideosFromSerie('SE'))).toBe('e1 e2 e2bis e3 f1')
    // Both seasons were ordered at 5. Only a strictly later date replaces the season found first,
    // so `S2` wins, being first in the list.
    expect(store.getDefaultSeasonFromSerie('SE')?.id).toBe('S2')
    expect(store.getSerieFromSeason('S1')?.id).toBe('SE')
    expect(store.getVideosFromSeason('unknown')).toEqual([])
  })

  test(`${mode}: a category lists packs and series in place of their videos, and strays alone`, () => {
    const store = open(withSeries())
    // Both videos are in `K1`, but the pack of `outside` will be in `K2`.
    const [inside, outside] = [video('inside', { parentId: 'PK1' }), video('outside', { parentId: 'PK2' })]
    store.packs = [pack('PK1', [inside]), pack('PK2', [outside], { categoryId: 'K2' })]
    store.categories = ['K1', 'K2'].map((id) => new Category(id, id))
    const lost = video('lost', { parentId: 'gone', householdId: 'other' })
    store.videos.push(lost, outside, inside, video('alone'), video('astray', { categoryId: 'K9' }))
    // `inside` and the episodes are represented by `PK1` and `SE`. `outside` is listed itself
    // because its pack is in another category, and `lost` because its parent does not exist.
    expect(ids(store.getContentsFromCategory('K1'))).toBe('alone lost outside PK1 SE')
    expect(ids(store.getContentsFromCategory('K2'))).toBe('PK2')
    // No category `K9` is known, so its video falls to the default category.
    expect(ids(store.getContentsFromCategory(DEFAULT_CATEGORY_ID))).toBe('astray')
    // `lost` is left out here, as it belongs to another household.
    expect(ids(store.getUserContentsFromCategory('K1', 'HH', 'alpha'))).toBe('alone outside PK1 SE')
  })
}

test('an observed store sees every change of its titles, however it is made', () => {
  const store = inState(withSeries())
  store.packs = [pack('PK', [store.videos[3]!])]
  store.categories = [new Category('K1', 'Films')]
  // Asks for everything that the changes below can affect: categories, highlights, series, seasons
  // and a pack. `K2` and `S3` have nothing at first and get titles on the way.
  const answers = (contents: ContentStore) => ({
    categories: ['K1', 'K2'].map((id) => ids(contents.getContentsFromCategory(id))),
    highlights: ids(contents.getHighlightsFromCategory('K1')),
    series: ['SE', 'other'].map((id) => ids(contents.getVideosFromSerie(id))),
    seasons: ['S1', 'S2', 'S3'].map((id) => ids(contents.getVideosFromSeason(id))),
    pack: ids(contents.getVideosFromPack('PK')),
  })
  // The changes add up, each starting from the state that the former one left, so their order
  // matters: `placed` must be put in before it can be removed, and the indices count on the lists
  // as they then stand.
  const changes: (() => unknown)[] = [
    () => store.addVideo(video('new')),
    () => store.categories[0]!.highlights.push('V-new', 'S1'),
    () => (store.getVideoFromId('new')!.categoryId = 'K2'),
    () => store.seasons[1]!.addVideoId('V-new'),
    () => (store.videos[0]!.videoType = VideoType.Movie),
    () => delete store.videos[1]!.parentId,
    () => (store.videos[2]!.videoId = 'V-other'),
    () => (store.seasons[0]!.seasonNumber = 0),
    () => (store.seasons[2]!.parentId = 'SE'),
    () => (store.getSeasonFromId('S2')!.id = 'S3'),
    () => (store.packs[0]!.categoryId = 'K2'),
    () => (store.videos[4] = video('placed')),
    () => store.videos.reverse(),
    () => store.sortContents(store.compareFn('alpha')),
    () => store.removeVideo(store.getVideoFromId('placed')!),
    () => (store.videos.length = 2),
    () => store.merge(new ContentStore([video('merged')])),
    () => (store.videoList = new List([video('listed')])),
    () => store.copy(withSeries()),
  ]
  for (const change of changes) {
    const before = answers(store)
    change()
    // A plain store with the same lists builds its index anew for each lookup, so it can't give an
    // outdated answer.
    const asked = new ContentStore().copy(store)
    expect(answers(store), String(change)).toEqual(answers(asked))
    // A change that left the answers as they were would prove nothing about the update of the
    // index.
    expect(answers(store), String(change)).not.toEqual(before)
  }
})

test('titles are sorted in the French way, dates from the latest, equal ones as they stood', () => {
  const licence = (id: string, licenseExpirationDate: number, downloadDate: number, orderedDate: number) => {
    const made = video(id, { downloadDate, orderedDate })
    made.offline.licenseExpirationDate = licenseExpirationDate
    return made
  }
  const videos = [
    licence('Étoile', 5000, 0, 3),
    licence('zèbre', -1, 1000, 9),
    licence('Eté', 0, 0, 9),
    licence('Abri', 9000, 500, 1),
  ]
  // The pack `Eau` holds these two, so its download and expiration dates come from theirs.
  const [etoile, zebre] = videos as [Video, Video]
  const empty = pack('Pack vide', [], { orderedDate: undefined })
  const store = new ContentStore(videos, [], [], [pack('Eau', [etoile, zebre], { orderedDate: 4 }), empty])
  const order = (type: Parameters<ContentStore['compareFn']>[0]) => ids(store.arrange(store.contents, type))

  expect(order('alpha')).toBe('Abri Eau Eté Étoile Pack vide zèbre')
  // `Eau` counts by the later download of its members, 1000 from `zèbre`, and follows it because
  // `contents` puts packs after videos.
  expect(order('download_date')).toBe('zèbre Eau Abri Étoile Eté Pack vide')
  // `Eau` counts by the earliest end among its members, the -1 of `zèbre`. A pack without members
  // comes before all the others.
  expect(order('expiration_date')).toBe('Pack vide Abri Étoile Eté zèbre Eau')
  // By order date: 9, 9, 4, 3, 1, and a missing date counts as 0.
  expect(order('default')).toBe('zèbre Eté Eau Étoile Abri Pack vide')
  for (const type of ['alpha', 'download_date', 'expiration_date', 'creation_date'] as const) {
    // `contents` is a new array at each reading, so sorting it in place leaves the store's lists
    // alone.
    expect(ids(store.contents.sort(store.compareFn(type)))).toBe(order(type))
  }
})

test('the filters keep what was bought, rented or copied', () => {
  const copy = video('copy', { commercializationUsage: CommercializationUsage.Sell })
  copy.offline.isDigitalCopy = true
  const store = new ContentStore([copy, video('rented', { commercializationUsage: 'RENT' })])
  store.packs = [pack('bought', [copy], { commercializationUsage: 'SELL' })]
  store.categories = [new Category('K1', 'Films')]
  const kept = (filter: Parameters<ContentStore['filterFn']>[1]) =>
    ids(store.getContentsFromCategory('K1', undefined, filter))
  // A pack is judged by its own usage, not by that of its members.
  expect(kept('sell')).toBe('copy bought')
  expect(kept('rent')).toBe('rented')
  // Only a video can be a digital copy, so the pack is dropped although it holds one.
  expect(kept('digital_copy')).toBe('copy')
  // A filter that `filterFn` has no case for keeps everything.
  expect(kept('season')).toBe('copy rented bought')
})

test('highlights name videos by either identifier, before anything else of the same name', () => {
  const store = withSeries()
  // This series has the `videoId` of `e1` as its `id`; the video must win.
  store.series.push(new Serie('V-e1', 'Same name'))
  const category = new Category('K1', 'Films')
  for (const id of ['SE', 'V-e1', 'unknown', 'e3', 'SE']) category.addHighlight(id)
  store.categories = [category]
  // The category's order and its repeated `SE` are kept, while `unknown` is dropped without
  // leaving a gap.
  expect(ids(store.getHighlightsFromCategory('K1'))).toBe('SE e1 e3 SE')
  expect(store.getHighlightsFromCategory('K2')).toEqual([])
})

test('a new catalogue replaces the lists and leaves the flags', () => {
  const store = withSeries()
  store.isFetching = true
  const catalogue = new ContentStore([video('a'), video('b')])
  expect(store.copy(catalogue).isFetching).toBe(true)
  expect(ids(store.contents)).toBe('a b')
  store.merge(new ContentStore([video('c')]))
  // `c` took the place of `a`; `b` lies past the end of the merged list and stays.
  expect(ids(store.contents)).toBe('c b')
  expect(store.getContent('c', 'VIDEO')?.id).toBe('c')
  // The type of a series is `SERIE`, so this name matches no kind of title.
  expect(store.getContent('c', 'SERIES')).toBeUndefined()
})
