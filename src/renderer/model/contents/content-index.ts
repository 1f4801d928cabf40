import { firstBy } from '@/renderer/utils/first-by'
import { DEFAULT_CATEGORY_ID, type Category } from './Category'
import type { Pack } from './Pack'
import type { Season } from './Season'
import { Serie } from './Serie'
import type { Video } from './Video'

export type AnyContent = Video | Season | Serie | Pack

/** The lists of a store. */
interface Titles {
  readonly videos: Video[]
  readonly seasons: Season[]
  readonly series: Serie[]
  readonly packs: Pack[]
  readonly categories: Category[]
}

/** Keeps the value that `make` returns, until something that it was made from has changed. */
export type Memory = <Value>(make: () => Value) => () => Value

/** The memory for a single lookup, during which nothing changes. */
export const untilAnswered: Memory = <Value>(make: () => Value) => {
  let made: { value: Value } | undefined
  return () => (made ??= { value: make() }).value
}

interface PlacedVideo {
  video: Video
  place: number
}

/** The store's titles, grouped for its lookups; each grouping is made when it is first needed. */
export class ContentIndex {
  /** By `id`, and the videos by `videoId` as well. */
  readonly videoIds: () => Map<string, Video>
  readonly videoNumbers: () => Map<string, Video>
  readonly seasonIds: () => Map<string, Season>
  readonly serieIds: () => Map<string, Serie>
  readonly packIds: () => Map<string, Pack>
  /** Every ticket for a video, by `videoId`, in the order of the video list. */
  private readonly tickets: () => Map<string, PlacedVideo[]>
  /** By the series' `id`, in the order of the season numbers. */
  private readonly seasons: () => Map<string, Season[]>
  private readonly categories: () => Map<string, AnyContent[]>

  constructor(store: Titles, remember: Memory) {
    this.videoIds = remember(() => firstBy(store.videos, idOf))
    this.videoNumbers = remember(() => firstBy(store.videos, ({ videoId }) => videoId))
    this.seasonIds = remember(() => firstBy(store.seasons, idOf))
    this.serieIds = remember(() => firstBy(store.series, idOf))
    this.packIds = remember(() => firstBy(store.packs, idOf))
    this.tickets = remember(() => {
      const tickets = new Map<string, PlacedVideo[]>()
      store.videos.forEach((video, place) => append(tickets, video.videoId, { video, place }))
      return tickets
    })
    this.seasons = remember(() => {
      const seasons = new Map<string, Season[]>()
      for (const season of store.seasons) append(seasons, season.parentId, season)
      for (const group of seasons.values())
        group.sort((a, b) => (a.seasonNumber || 0) - (b.seasonNumber || 0))
      return seasons
    })
    this.categories = remember(() => byCategory(store))
  }

  /** Every video that a season or pack lists, in the order of the video list. */
  membersOf(collection: Season | Pack | undefined): Video[] {
    const tickets = this.tickets()
    return [...new Set(collection?.videos)]
      .flatMap((videoId) => tickets.get(videoId) ?? [])
      .sort((a, b) => a.place - b.place)
      .map(({ video }) => video)
  }

  /** In the order of the season numbers. */
  seasonsOf(serieId: string): Season[] {
    return [...(this.seasons().get(serieId) ?? [])]
  }

  /** Unsorted: videos, packs, series. */
  contentsOf(categoryId: string): AnyContent[] {
    return [...(this.categories().get(categoryId) ?? [])]
  }

  /** What a category's highlight names: a video by its `videoId`, or any title by its `id`. */
  highlighted(id: string): AnyContent | undefined {
    return (
      this.videoNumbers().get(id) ??
      this.videoIds().get(id) ??
      this.serieIds().get(id) ??
      this.seasonIds().get(id) ??
      this.packIds().get(id)
    )
  }

  /** The videos of a series come by season number. */
  videosOf(collection: Season | Pack | Serie): Video[] {
    return collection instanceof Serie
      ? this.seasonsOf(collection.id).flatMap((season) => this.membersOf(season))
      : this.membersOf(collection)
  }
}

/**
 * The stand-alone videos, packs and series of each category; unknown categories count as `DEFAULT_CATEGORY_ID`. A video
 * whose season or pack is in the same category is left out: its series or pack is shown for it.
 */
function byCategory(store: Titles): Map<string, AnyContent[]> {
  const known = new Set<string | undefined>(store.categories.map(({ id }) => id))
  const placeOf = ({ categoryId }: AnyContent) =>
    categoryId && known.has(categoryId) ? categoryId : DEFAULT_CATEGORY_ID
  const seasons = firstBy(store.seasons, idOf)
  const packs = firstBy(store.packs, idOf)
  const categories = new Map<string, AnyContent[]>()
  const strays: Video[] = []
  for (const video of store.videos) {
    const parent = (video.isEpisode ? seasons : packs).get(video.parentId ?? '')
    if (!video.parentId) append(categories, placeOf(video), video)
    else if (!parent || placeOf(parent) !== placeOf(video)) strays.push(video)
  }
  for (const content of [...strays, ...store.packs, ...store.series]) {
    append(categories, placeOf(content), content)
  }
  return categories
}

function idOf({ id }: { id: string }): string {
  return id
}

function append<Item>(groups: Map<string, Item[]>, name: string | undefined, item: Item): void {
  if (name === undefined) return
  const group = groups.get(name)
  if (group) group.push(item)
  else groups.set(name, [item])
}
