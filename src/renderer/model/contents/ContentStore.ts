import { ContentFilterType, type ContentSortType } from '@/constants'
import { List } from '@/renderer/utils/List'
import { contentsOfCategory, findAll } from './categories'
import type { Category } from './Category'
import { membersAtOnce, membersOf } from './members'
import { Pack } from './Pack'
import { Season } from './Season'
import { Serie } from './Serie'
import { comparison, downloadDate, expirationDate, type Compare } from './sorting'
import { Video } from './Video'

export type AnyContent = Video | Season | Serie | Pack

type Criteria<Item> = (item: Item) => boolean

/**
 * Everything that the window knows of the user's library. Lookups give the stored objects, and each of them reads
 * the lists as they are: nothing is kept that a change in place could make wrong.
 */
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

  constructor(videos: Video[] = [], seasons: Season[] = [], series: Serie[] = [], packs: Pack[] = []) {
    this.videoList = new List(videos)
    this.seasonList = new List(seasons)
    this.serieList = new List(series)
    this.packList = new List(packs)
  }

  // --------------------------------------------------------------------------------------------- whole store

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

  /** Takes over the lists of another store, which is not used any more. The flags stay. */
  copy(other: ContentStore): this {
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

  // -------------------------------------------------------------------------------------------------- videos

  getVideoFromId(id: string): Video | undefined {
    return this.videoList.find((video) => video.id === id)
  }

  getVideoFromVideoId(videoId: string): Video | undefined {
    return this.videoList.find((video) => video.videoId === videoId)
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

  // ------------------------------------------------------------------------------------------------- seasons

  getSeasonFromId(id: string): Season | undefined {
    return this.seasonList.find((season) => season.id === id)
  }

  /** By episode number. */
  getVideosFromSeason(id: string): Video[] {
    return membersOf(this.getSeasonFromId(id), this.videos).sort((a, b) => a.episodeNumber - b.episodeNumber)
  }

  getOrderedEpisodesFromSeason(id: string): Video[] {
    return this.filterVideosFromSeason(id, (video) => video.isOrdered)
  }

  getDownloadedVideosForSeasons(id: string): Video[] {
    return this.filterVideosFromSeason(id, isOnDisk)
  }

  filterVideosFromSeason(id: string, criteria: Criteria<Video>): Video[] {
    return membersOf(this.getSeasonFromId(id), this.videos).filter(criteria)
  }

  addSeason(season: Season): void {
    this.seasonList.add(season)
  }

  filterSeasons(criteria: Criteria<Season>): Season[] {
    return this.seasonList.filter(criteria)
  }

  // --------------------------------------------------------------------------------------------------- packs

  getPackFromId(id: string): Pack | undefined {
    return this.packList.find((pack) => pack.id === id)
  }

  getVideosFromPack(id: string): Video[] {
    return membersOf(this.getPackFromId(id), this.videos)
  }

  getDownloadedVideosFromPack(id: string): Video[] {
    return this.filterVideosFromPack(id, isOnDisk)
  }

  filterVideosFromPack(id: string, criteria: Criteria<Video>): Video[] {
    return this.getVideosFromPack(id).filter(criteria)
  }

  // -------------------------------------------------------------------------------------------------- series

  getSerieFromId(id: string): Serie | undefined {
    return this.serieList.find((serie) => serie.id === id)
  }

  getSerieFromSeason(seasonId: string): Serie | undefined {
    const season = this.getSeasonFromId(seasonId)
    return season && this.serieList.find((serie) => serie.id === season.parentId)
  }

  /** By season number. A season belongs to a series by its `parentId`, whatever the series lists. */
  getSeasonsFromSerie(serieId: string): Season[] {
    return this.filterSeasons((season) => season.parentId === serieId).sort(
      (a, b) => a.seasonNumber - b.seasonNumber,
    )
  }

  /** The season that was ordered last. */
  getDefaultSeasonFromSerie(serieId: string): Season | undefined {
    return this.filterSeasons((season) => season.parentId === serieId).reduce<Season | undefined>(
      (latest, season) =>
        latest && (latest.orderedDate || 0) >= (season.orderedDate || 0) ? latest : season,
      undefined,
    )
  }

  /** By season, then by episode number. */
  getVideosFromSerie(serieId: string): Video[] {
    return this.getSeasonsFromSerie(serieId).flatMap((season) => this.getVideosFromSeason(season.id))
  }

  getOrderedVideosForSerie(id: string): Video[] {
    return this.filterVideosFromSerie(id, (video) => video.isOrdered)
  }

  getDownloadedVideosForSerie(id: string): Video[] {
    return this.filterVideosFromSerie(id, isOnDisk)
  }

  /** By season; within a season in the order of the video list. */
  filterVideosFromSerie(id: string, criteria: Criteria<Video>): Video[] {
    return this.getSeasonsFromSerie(id).flatMap((season) => this.filterVideosFromSeason(season.id, criteria))
  }

  // ---------------------------------------------------------------------------------------------- categories

  getCategoryFrom(id: string): Category | undefined {
    return this.categoryList.find((category) => category.id === id)
  }

  getHighlightsFromCategory(id: string, sortType?: ContentSortType): AnyContent[] {
    return this.arrange(findAll(this, this.getCategoryFrom(id)?.highlights ?? []), sortType)
  }

  getContentsFromCategory(
    id: string,
    sortType?: ContentSortType,
    filterType?: ContentFilterType,
  ): AnyContent[] {
    return this.arrange(contentsOfCategory(this, id), sortType, filterType)
  }

  getUserContentsFromCategory(
    id: string,
    householdId: string,
    sortType?: ContentSortType,
    filterType?: ContentFilterType,
  ): AnyContent[] {
    const contents = contentsOfCategory(this, id).filter((content) => content.householdId === householdId)
    return this.arrange(contents, sortType, filterType)
  }

  // ------------------------------------------------------------------------------- dates, sorting, filtering

  getDownloadDate(content: AnyContent): number {
    return downloadDate(content, membersAtOnce(this))
  }

  getExpirationDate(content: AnyContent): number {
    return expirationDate(content, membersAtOnce(this))
  }

  /** To be asked for anew for each sort: it remembers what it has compared. */
  compareFn(sortType?: ContentSortType): Compare {
    return comparison(sortType, membersAtOnce(this))
  }

  filterFn(item: AnyContent, filterType?: ContentFilterType): boolean {
    switch (filterType) {
      case ContentFilterType.DIGITAL_COPY:
        return item.type === Video.TYPE && item.isDigitalCopy
      case ContentFilterType.RENT:
        return item.isRent
      case ContentFilterType.SELL:
        return item.isPurchased
      default:
        return true
    }
  }

  /** Filters before it sorts, which gives the same list sooner. */
  arrange(contents: AnyContent[], sortType?: ContentSortType, filterType?: ContentFilterType): AnyContent[] {
    const kept = filterType ? contents.filter((content) => this.filterFn(content, filterType)) : contents
    return sortType ? kept.sort(this.compareFn(sortType)) : kept
  }
}

function isOnDisk(video: Video): boolean {
  return video.isDownloaded || video.isInError
}
