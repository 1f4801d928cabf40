import { ContentFilterType, type ContentSortType, REQUESTED_QUALITY } from '@/constants'
import { firstBy } from '@/renderer/utils/first-by'
import { List } from '@/renderer/utils/List'
import type { Category } from './Category'
import { ContentIndex, untilAnswered, type AnyContent, type Memory } from './content-index'
import { Pack } from './Pack'
import { Season } from './Season'
import { Serie } from './Serie'
import { comparison, downloadDate, expirationDate, sorted, type Compare } from './sorting'
import { Video } from './Video'

export type { AnyContent }

type Criteria<Item> = (item: Item) => boolean

/** Everything that the window knows of the user's library. Lookups give the stored objects themselves. */
export class ContentStore {
  videoList: List<Video>
  seasonList: List<Season>
  serieList: List<Serie>
  packList: List<Pack>
  categoryList = new List<Category>()
  /** A catalogue is being fetched. */
  isFetching = false
  /** The licences of the downloaded videos are being checked. */
  isCheckingLicense = false
  /** What is on this machine is being read. */
  isReading = false
  /** The platform has given the user's library, be it empty. */
  isListed = false
  /** A function, since Vue would make the index itself reactive. */
  keptIndex?: () => ContentIndex

  constructor(videos: Video[] = [], seasons: Season[] = [], series: Serie[] = [], packs: Pack[] = []) {
    this.videoList = new List(videos)
    this.seasonList = new List(seasons)
    this.serieList = new List(series)
    this.packList = new List(packs)
  }

  /**
   * Makes the store keep one index. By itself it makes a new one for each lookup, since it can't notice changes of its
   * titles. The observed store can: its `remember` updates the index after a change, so that each card of a large
   * library finds its videos at once.
   */
  keepIndex(remember: Memory): void {
    const index = new ContentIndex(this, remember)
    this.keptIndex = () => index
  }

  get index(): ContentIndex {
    return this.keptIndex?.() ?? new ContentIndex(this, untilAnswered)
  }

  get videos(): Video[] {
    return this.videoList.items
  }
  set videos(videos: Video[]) {
    this.videoList.items = videos
  }

  get seasons(): Season[] {
    return this.seasonList.items
  }
  set seasons(seasons: Season[]) {
    this.seasonList.items = seasons
  }

  get series(): Serie[] {
    return this.serieList.items
  }
  set series(series: Serie[]) {
    this.serieList.items = series
  }

  get packs(): Pack[] {
    return this.packList.items
  }
  set packs(packs: Pack[]) {
    this.packList.items = packs
  }

  get categories(): Category[] {
    return this.categoryList.items
  }
  set categories(categories: Category[]) {
    this.categoryList.items = categories
  }

  setVideos(videos: Video[]): void {
    this.videos = videos
  }
  setSeasons(seasons: Season[]): void {
    this.seasons = seasons
  }
  setSeries(series: Serie[]): void {
    this.series = series
  }
  setPacks(packs: Pack[]): void {
    this.packs = packs
  }
  setCategories(categories: Category[]): void {
    this.categories = categories
  }

  get contents(): AnyContent[] {
    return [...this.videos, ...this.series, ...this.seasons, ...this.packs]
  }

  /**
   * Takes over the lists of another store, which must not be used afterwards. The flags stay, and so does the quality
   * that the user is choosing for a video.
   */
  copy(other: ContentStore): this {
    keepChoices(this.videos, other.videos)
    this.videos = other.videos
    this.seasons = other.seasons
    this.series = other.series
    this.packs = other.packs
    this.categories = other.categories
    return this
  }

  /** Replaces by position; what lies past the end of the other store's lists stays. */
  merge(other: ContentStore): this {
    Object.assign(this.videos, other.videos)
    Object.assign(this.seasons, other.seasons)
    Object.assign(this.series, other.series)
    Object.assign(this.packs, other.packs)
    Object.assign(this.categories, other.categories)
    return this
  }

  /** Sorts the lists themselves, but for the categories. */
  sortContents(compare: Compare): void {
    this.videoList.sort(compare)
    this.seasonList.sort(compare)
    this.serieList.sort(compare)
    this.packList.sort(compare)
  }

  getContent(id: string, type: string | undefined): AnyContent | undefined {
    switch (type) {
      case Video.TYPE:
        return this.getVideoFromId(id)
      case Season.TYPE:
        return this.getSeasonFromId(id)
      case Serie.TYPE:
        return this.getSerieFromId(id)
      case Pack.TYPE:
        return this.getPackFromId(id)
      default:
        return undefined
    }
  }

  getVideoFromId(id: string): Video | undefined {
    return this.index.videoIds().get(id)
  }

  getVideoFromVideoId(videoId: string): Video | undefined {
    return this.index.videoNumbers().get(videoId)
  }

  addVideo(video: Video): void {
    this.videoList.add(video)
  }

  removeVideo({ id }: Video): void {
    this.videoList.remove(this.videoList.findIndex((video) => video.id === id))
  }

  findVideo(criteria: Criteria<Video>): Video | undefined {
    return this.videoList.find(criteria)
  }

  filterVideos(criteria: Criteria<Video>): Video[] {
    return this.videoList.filter(criteria)
  }

  getSeasonFromId(id: string): Season | undefined {
    return this.index.seasonIds().get(id)
  }

  addSeason(season: Season): void {
    this.seasonList.add(season)
  }

  filterSeasons(criteria: Criteria<Season>): Season[] {
    return this.seasonList.filter(criteria)
  }

  /** By episode number; the other lists of episodes are in the order of the video list. */
  getVideosFromSeason(id: string): Video[] {
    return byEpisode(this.index.membersOf(this.getSeasonFromId(id)))
  }

  filterVideosFromSeason(id: string, criteria: Criteria<Video>): Video[] {
    return this.index.membersOf(this.getSeasonFromId(id)).filter(criteria)
  }

  getOrderedEpisodesFromSeason(id: string): Video[] {
    return this.filterVideosFromSeason(id, isOrdered)
  }

  getDownloadedVideosForSeasons(id: string): Video[] {
    return this.filterVideosFromSeason(id, isOnDisk)
  }

  getPackFromId(id: string): Pack | undefined {
    return this.index.packIds().get(id)
  }

  getVideosFromPack(id: string): Video[] {
    return this.index.membersOf(this.getPackFromId(id))
  }

  filterVideosFromPack(id: string, criteria: Criteria<Video>): Video[] {
    return this.getVideosFromPack(id).filter(criteria)
  }

  getDownloadedVideosFromPack(id: string): Video[] {
    return this.filterVideosFromPack(id, isOnDisk)
  }

  getSerieFromId(id: string): Serie | undefined {
    return this.index.serieIds().get(id)
  }

  getSerieFromSeason(seasonId: string): Serie | undefined {
    const serieId = this.getSeasonFromId(seasonId)?.parentId
    return serieId === undefined ? undefined : this.getSerieFromId(serieId)
  }

  /** By season number. A season belongs to a series by its `parentId`, whatever the series lists. */
  getSeasonsFromSerie(serieId: string): Season[] {
    return this.index.seasonsOf(serieId)
  }

  /** The season that was ordered last. */
  getDefaultSeasonFromSerie(serieId: string): Season | undefined {
    let latest: Season | undefined
    for (const season of this.filterSeasons(({ parentId }) => parentId === serieId)) {
      if (!latest || (season.orderedDate || 0) > (latest.orderedDate || 0)) latest = season
    }
    return latest
  }

  /** By season, then by episode number. */
  getVideosFromSerie(serieId: string): Video[] {
    const { index } = this
    return index.seasonsOf(serieId).flatMap((season) => byEpisode(index.membersOf(season)))
  }

  /** By season; within a season in the order of the video list. */
  filterVideosFromSerie(id: string, criteria: Criteria<Video>): Video[] {
    const { index } = this
    return index.seasonsOf(id).flatMap((season) => index.membersOf(season).filter(criteria))
  }

  getOrderedVideosForSerie(id: string): Video[] {
    return this.filterVideosFromSerie(id, isOrdered)
  }

  getDownloadedVideosForSerie(id: string): Video[] {
    return this.filterVideosFromSerie(id, isOnDisk)
  }

  getCategoryFrom(id: string): Category | undefined {
    return this.categoryList.find((category) => category.id === id)
  }

  getHighlightsFromCategory(id: string, sortType?: ContentSortType): AnyContent[] {
    const { index } = this
    const highlights = this.getCategoryFrom(id)?.highlights ?? []
    return this.arrange(
      highlights.flatMap((highlight) => index.highlighted(highlight) ?? []),
      sortType,
    )
  }

  getContentsFromCategory(
    id: string,
    sortType?: ContentSortType,
    filterType?: ContentFilterType,
  ): AnyContent[] {
    return this.arrange(this.index.contentsOf(id), sortType, filterType)
  }

  getUserContentsFromCategory(
    id: string,
    householdId: string,
    sortType?: ContentSortType,
    filterType?: ContentFilterType,
  ): AnyContent[] {
    const contents = this.index.contentsOf(id).filter((content) => content.householdId === householdId)
    return this.arrange(contents, sortType, filterType)
  }

  getDownloadDate(content: AnyContent): number {
    return downloadDate(content, this.index)
  }

  getExpirationDate(content: AnyContent): number {
    return expirationDate(content, this.index)
  }

  /** Valid for one sort, since it remembers what it has read. `arrange` is quicker. */
  compareFn(sortType?: ContentSortType): Compare {
    return comparison(sortType, this.index)
  }

  filterFn(item: AnyContent, filterType?: ContentFilterType): boolean {
    switch (filterType) {
      case ContentFilterType.DIGITAL_COPY:
        return item instanceof Video && item.isDigitalCopy
      case ContentFilterType.RENT:
        return item.isRent
      case ContentFilterType.SELL:
        return item.isPurchased
      default:
        return true
    }
  }

  /** A new list, filtered and sorted. */
  arrange(contents: AnyContent[], sortType?: ContentSortType, filterType?: ContentFilterType): AnyContent[] {
    const kept = contents.filter((content) => this.filterFn(content, filterType))
    return sortType ? sorted(kept, sortType, this.index) : kept
  }
}

function keepChoices(earlier: Video[], videos: Video[]): void {
  const isChosen = ({ chooseQualityFlag, requestedQuality }: Video) =>
    chooseQualityFlag || requestedQuality !== REQUESTED_QUALITY.MEDIUM
  const chosen = firstBy(earlier.filter(isChosen), ({ id }) => id)
  if (chosen.size === 0) return
  for (const video of videos) {
    const before = chosen.get(video.id)
    if (!before) continue
    video.chooseQualityFlag = before.chooseQualityFlag
    video.requestedQuality = before.requestedQuality
  }
}

function byEpisode(videos: Video[]): Video[] {
  return videos.sort((a, b) => (a.episodeNumber || 0) - (b.episodeNumber || 0))
}

function isOrdered(video: Video): boolean {
  return video.isOrdered
}

function isOnDisk(video: Video): boolean {
  return video.isDownloaded || video.isInError
}
