/*
 * Builds videos, packs, series, seasons and categories from the platform's loosely typed answers.
 * Each title passes through `describe`, which sets what all kinds share, before the method for its
 * kind adds order data, ids and children. Values are read through `textOf`, `numberOf` and their
 * list forms, so that a field of the wrong type yields a default instead of an error. Films and
 * packs are kept only if ordered for this terminal, while series, seasons, episodes and the films
 * inside a pack are not filtered by it. The mapping holds only the user and the settings, so calls
 * don't depend on one another.
 */
import { CommercializationUsage, QUALITY, VideoType } from '@/constants'
import type { User } from '@/renderer/model/authentication/User'
import { Category } from '@/renderer/model/contents/Category'
import type { Content } from '@/renderer/model/contents/Content'
import { Pack } from '@/renderer/model/contents/Pack'
import { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import { toContentInfo } from './content-info'
import {
  idsOf,
  numberOf,
  recordsOf,
  textOf,
  textsOf,
  type ArticleItem,
  type CategoryAnswer,
  type CategoryEntry,
  type OrderInfo,
} from './platform-items'

/** How the platform names this application's kind of terminal. */
export const TERMINAL_MODEL = 'PC_WIN'

export interface MappingSettings {
  /** The image proxy's address. */
  imageBase?: string
  /** Minutes, for a pack's film and for an episode without a duration. */
  movieDuration: number
  /**
   * Used for a duration of 0 as well as for a missing one.
   */
  episodeDuration: number
}

/**
 * The series hold only the ids of their seasons, and the films of a pack are reached through the
 * pack: they are not repeated in `videos`.
 */
export interface CategoryContents {
  videos: Video[]
  series: Serie[]
  packs: Pack[]
}

/** Turns the platform's items into the titles of a user. */
export class CatalogueMapping {
  constructor(
    private readonly user: User,
    private readonly settings: MappingSettings,
  ) {}

  /** The films, packs and series of a category; its seasons come with the user's articles. */
  getContentsFromCategoryResponse(answer: CategoryAnswer, categoryId: string | undefined): CategoryContents {
    const items = recordsOf(answer.articles?.items)
    return {
      videos: this.getVideos(ofType(items, 'VIDEO'), categoryId),
      series: ofType(items, 'SERIES').map((item) => this.createSerie(item, categoryId)),
      packs: this.getPackages(ofType(items, 'PACKAGE'), categoryId).packs,
    }
  }

  getVideos(items: ArticleItem[], categoryId?: string): Video[] {
    return items.filter(isForThisTerminal).map((item) => this.createVideo(item, categoryId))
  }

  /** The packs, with the films of all of them in one list. */
  getPackages(items: ArticleItem[], categoryId?: string): { packs: Pack[]; videos: Video[] } {
    // Both lists come from one pass, so the films in the flat list are the same objects as those
    // in the packs.
    const created = items.filter(isForThisTerminal).map((item) => this.createPackage(item, categoryId))
    return { packs: created.map(({ pack }) => pack), videos: created.flatMap(({ videos }) => videos) }
  }

  /**
   * The ordered seasons with their episodes, and an empty season for each further one that the user can still order.
   * An empty season can precede the ordered one of the same id: the later of the two counts.
   */
  getSeasons(items: ArticleItem[]): { seasons: Season[]; episodes: Video[] } {
    // Suppose `S1` offers `S2` and `S3`, and the next item is the ordered `S2`, offering `S1` and
    // `S3`. The result is `S1`, empty `S2`, empty `S3`, ordered `S2`: the second item's offers are
    // already known, but an ordered season is added regardless. Whoever stores the list must let
    // later entries replace earlier ones.
    const seasons: Season[] = []
    const episodes: Video[] = []
    const known = new Set<string>()
    // Stands around the whole loop, so an unreadable item ends the reading but keeps what came
    // before. As the lists are extended only after an item has been mapped completely, no
    // half-read season gets in.
    try {
      for (const item of items) {
        const ordered = this.getSeason(item)
        const offered = recordsOf(item.seriesInfo?.seasonInfo)
          .filter(({ browsable }) => browsable === true)
          .map(({ id, title, seasonNumber }) =>
            Object.assign(new Season(textOf(id) ?? '', textOf(title)), {
              householdId: this.user.householdId,
              seasonNumber: numberOf(seasonNumber) ?? 0,
              parentId: ordered.season.parentId,
            }),
          )
          .filter(({ id }) => id && id !== ordered.season.id && !known.has(id))
        for (const season of [ordered.season, ...offered]) known.add(season.id)
        seasons.push(ordered.season, ...offered)
        episodes.push(...ordered.episodes)
      }
    } catch (error) {
      log.error('Cadmo - the seasons after the first', seasons.length, 'could not be read: ', error)
    }
    return { seasons, episodes }
  }

  /** An ordered title is known by its ticket and household: each household has its own copy. */
  getInternalVideoId({ id, orderInfo }: ArticleItem): string {
    const ticketId = textOf(orderInfo?.ticketId)
    // Ticket `T` in household `H1` gives `T_H1`; without a ticket, the article's own id serves.
    // Stored titles are found by this id, so its form must stay the same.
    return ticketId ? `${ticketId}_${this.user.householdId}` : (textOf(id) ?? '')
  }

  private createVideo(article: ArticleItem, categoryId?: string): Video {
    const { id, seasonInfo, orderInfo: order } = article
    const video = this.describe(new Video(this.getInternalVideoId(article)), article, categoryId)
    // Set before `isEpisode` is asked below, since the kind decides whether the season's data are
    // taken over.
    video.videoType = article.videoType ?? ''
    // With `||`, an empty `videoId` falls back to the article's id too.
    video.videoId = textOf(order?.videoId) || (textOf(id) ?? '')
    if (video.isEpisode && seasonInfo) {
      video.parentId = textOf(seasonInfo.id)
      video.episodeNumber = numberOf(seasonInfo.episodeNumber) ?? 0
    }
    // Without an order the video keeps the defaults of its class for these fields.
    if (order) {
      setOrder(video, order)
      video.playId = textOf(order.playId) ?? ''
      // An order that doesn't tell its quality counts as standard definition.
      video.availableQuality = order.quality ?? QUALITY.SD
      video.maxWatchingDate = numberOf(order.maxWatchingDate) ?? 0
    }
    return video
  }

  private createPackage(article: ArticleItem, categoryId?: string): { pack: Pack; videos: Video[] } {
    const pack = this.describe(new Pack(textOf(article.id) ?? ''), article, categoryId)
    setOrder(pack, article.orderInfo)
    // Not filtered by terminal: the check has been made on the pack's order, and a film inside may
    // have none of its own.
    const videos = recordsOf(article.videos).map((film) => this.createVideo(film, categoryId))
    for (const video of videos) {
      video.duration ||= this.settings.movieDuration
      pack.addVideo(video)
    }
    return { pack, videos }
  }

  private createSerie(article: ArticleItem, categoryId?: string): Serie {
    const serie = this.describe(new Serie(textOf(article.id) ?? ''), article, categoryId)
    setOrder(serie, article.orderInfo)
    for (const id of idsOf(article.seasons)) serie.addSeasonId(id)
    return serie
  }

  private getSeason(item: ArticleItem): { season: Season; episodes: Video[] } {
    const { orderInfo: order, seriesInfo } = item
    const season = this.describe(new Season(textOf(item.id) ?? ''), item)
    // Taken from the order's `id`, whereas films, packs and series use its `ticketId` by way of
    // `setOrder`.
    season.ticketId = textOf(order?.id)
    season.orderedDate = numberOf(order?.orderedDate) ?? 0
    season.parentId = textOf(seriesInfo?.id)
    season.seasonNumber = numberOf(seriesInfo?.seasonNumber) ?? 0

    const episodes = recordsOf(item.episodes).map((episode) =>
      this.createVideo({ ...episode, videoType: VideoType.Episode }),
    )
    for (const episode of episodes) {
      episode.duration ||= this.settings.episodeDuration
      // The first episode with a poster wins, and only if the season has none itself.
      season.coverUrl ||= episode.coverUrl
      season.addVideo(episode)
    }
    return { season, episodes }
  }

  private describe<Title extends Content>(content: Title, item: ArticleItem, categoryId?: string): Title {
    content.title = textOf(item.title) ?? ''
    content.householdId = this.user.householdId
    // An undefined category leaves the field as the constructor set it.
    if (categoryId !== undefined) content.categoryId = categoryId
    // Merged last, so details from the article replace equal keys set before. The same object is
    // returned, with its own class as type.
    return Object.assign(content, toContentInfo(item, this.settings.imageBase))
  }
}

export function createCategory({ id, title, nbArticles, superGenres, highlights }: CategoryEntry): Category {
  const category = new Category(id, textOf(title) ?? '')
  category.contentNumber = nbArticles
  const filters = textsOf(superGenres)
  // Left unset rather than empty when the platform names none.
  if (filters.length) category.superGenres = filters
  for (const id of idsOf(highlights?.items)) category.addHighlight(id)
  return category
}

/**
 * Also drops null entries, which `isForThisTerminal` could not destructure.
 */
export function ofType(items: ArticleItem[], type: ArticleItem['type']): ArticleItem[] {
  return items.filter((item) => item?.type === type)
}

/** False for an item without an order. */
export function isForThisTerminal({ orderInfo }: ArticleItem): boolean {
  // `??` falls back only when the newer list is missing: an empty one still decides, and means no
  // terminal.
  return textsOf(orderInfo?.eligibleTerminalModels ?? orderInfo?.terminalModels).includes(TERMINAL_MODEL)
}

function setOrder(content: Content, order: OrderInfo | undefined): void {
  if (!order) return
  // A `giftId` is passed on only for an order of type `GIFT`, even if another order carries one.
  // An unreadable date becomes 0.
  content.updateOrderInfoData(
    textOf(order.ticketId),
    order.type === 'GIFT' ? textOf(order.giftId) : undefined,
    numberOf(order.orderedDate) ?? 0,
    order.usage ?? CommercializationUsage.Unknwon,
  )
}
