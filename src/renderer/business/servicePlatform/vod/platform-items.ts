/** The platform's catalogue answers. Any field can be absent. */
import type { CommercializationUsage, QUALITY, VideoType } from '@/constants'
import type { Person } from '@/renderer/model/contents/Content'

export interface ArticleItem {
  id?: string
  /** Items of other types mean nothing to the application. */
  type?: 'VIDEO' | 'PACKAGE' | 'SERIES' | 'SEASON'
  title?: string
  videoType?: VideoType
  images?: ImageEntry[]
  /** Looked at when `images` has none of the wanted format. */
  covers?: ImageEntry[]
  genres?: string[]
  superGenres?: string[]
  /** Minutes. */
  duration?: number
  csa?: number
  productionDate?: string
  productionYear?: string
  productionCountries?: string[]
  actors?: Person[]
  directors?: Person[]
  synopsis?: string
  longSummary?: string
  orderInfo?: OrderInfo

  /** An episode's season. */
  seasonInfo?: { id?: string; episodeNumber?: number; browsable?: boolean }
  /** A season's series, with all of its seasons. */
  seriesInfo?: { id?: string; seasonNumber?: number; seasonInfo?: SeasonEntry[] }
  /** A pack's films. */
  videos?: ArticleItem[]
  /** A season's episodes. */
  episodes?: ArticleItem[]
  /** A series' seasons. */
  seasons?: { id?: string }[]
}

export type ImageFormat = 'COVER' | 'BANNER_1'

export interface ImageEntry {
  format?: ImageFormat
  /** An address, or a path for the image proxy. */
  url?: string
}

export interface SeasonEntry {
  id: string
  title?: string
  seasonNumber?: number
  /** It can still be ordered. */
  browsable?: boolean
}

/** The user's order of an item. */
export interface OrderInfo {
  ticketId?: string
  /** The ticket of a season, which has no `ticketId`. */
  id?: string
  playId?: string
  /** The video to play, when it is another than the article's. */
  videoId?: string
  orderedDate?: number
  quality?: QUALITY
  maxWatchingDate?: number
  usage?: CommercializationUsage
  type?: string
  giftId?: string
  eligibleTerminalModels?: string[]
  /** Counts when the list above is absent. */
  terminalModels?: string[]
}

export interface CatalogueAnswer {
  nature?: string
  /** Of a composite catalogue. */
  categories?: CategoryEntry[]
  /** Any other catalogue is its own and only category. */
  id?: string
  title?: string
  nbArticles?: number
  articles?: { items?: ArticleItem[] }
}

export interface CategoryEntry {
  id: string
  title?: string
  nbArticles?: number
  superGenres?: string[]
  highlights?: { items?: { id?: string }[] }
}

export interface CategoryAnswer {
  name?: string
  nbArticles?: number
  articles?: { items?: ArticleItem[] }
}

/** The records of a list; whatever else is in it, or in its place, is as good as absent. */
export function recordsOf<Item extends object>(list: Item[] | undefined): Item[] {
  return Array.isArray(list) ? list.filter((item) => typeof item === 'object' && item !== null) : []
}

/** The texts of a list, likewise. */
export function textsOf(list: string[] | undefined): string[] {
  return Array.isArray(list) ? list.filter((item) => typeof item === 'string') : []
}

/** The ids in a list of records that have one. */
export function idsOf(list: { id?: string }[] | undefined): string[] {
  return recordsOf(list).flatMap(({ id }) => textOf(id) || [])
}

/** A text, or a number as one; anything else is as good as absent. */
export function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : typeof value === 'number' ? String(value) : undefined
}

/** A number, or a text that is one, likewise. */
export function numberOf(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}
