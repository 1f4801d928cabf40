/** How seasons, series and packs are kept between two starts. */
import { CsaLevel, toCsaLevel } from '@/constants'
import { DEFAULT_CATEGORY_ID } from '@/renderer/model/contents/Category'
import type { Image } from '@/renderer/model/contents/Content'
import { Pack } from '@/renderer/model/contents/Pack'
import { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import type { List } from '@/renderer/utils/List'
import {
  listOf,
  number,
  oneOf,
  readFields,
  recordOf,
  text,
  type OwnFields,
  type Read,
  type Reader,
} from '@/renderer/utils/fields'
import { describedContent } from './described-content'

export type Collection = Season | Serie | Pack

/** Earlier versions stored the platform's number in place of the `CsaLevel`. */
const rating: Reader<CsaLevel> = (value) => oneOf(CsaLevel)(value) ?? toCsaLevel(value)

/** Earlier versions stored whole episodes in place of their ids. */
const memberId: Reader<string> = (value) => text(value) ?? recordOf({ id: text })(value)?.id

const common = { ...describedContent, csa: rating, longSummary: text }

/**
 * One entry for each field of the model but those `Left` out: the compiler demands it. Images are stored apart, and the
 * members under names of their own; the household and its order come from the videos.
 */
type Stored<Kind, Left> = Record<string, Reader<unknown>> &
  Record<Exclude<OwnFields<Kind>, Elsewhere | Left>, Reader<unknown>>
type Elsewhere = Image | 'videoList' | 'seasonList' | 'householdId' | 'giftId' | 'commercializationUsage'

const seasonFields = {
  ...common,
  parentId: text,
  seasonNumber: number,
  orderedDate: number,
  episodes: listOf(memberId),
} satisfies Stored<Season, 'ticketId' | 'hasAllEpisodes'>

type SerieFields = Stored<Serie, 'ticketId' | 'parentId' | 'orderedDate'>
const serieFields = { ...common, seasons: listOf(text) } satisfies SerieFields

type PackFields = Stored<Pack, 'parentId' | 'orderedDate'>
const packFields = { ...common, ticketId: text, videos: listOf(text) } satisfies PackFields

/** Any field but the `id` can be missing. */
export type CollectionRecord = Read<typeof seasonFields & typeof serieFields & typeof packFields> & {
  id: string
}

export interface CollectionKind<Kind extends Collection> {
  database: string
  fields: object
  /** The field that holds the ids of the members. */
  members: 'episodes' | 'seasons' | 'videos'
  /** The banner is stored as well as the cover. */
  hasBanner: boolean
  make(id: string): Kind
  membersOf(collection: Kind): List<string>
}

export const seasons: CollectionKind<Season> = {
  database: 'seasonStore',
  fields: seasonFields,
  members: 'episodes',
  hasBanner: true,
  make: (id) => new Season(id),
  membersOf: (season) => season.videoList,
}

export const series: CollectionKind<Serie> = {
  database: 'serieStore',
  fields: serieFields,
  members: 'seasons',
  hasBanner: true,
  make: (id) => new Serie(id),
  membersOf: (serie) => serie.seasonList,
}

export const packs: CollectionKind<Pack> = {
  database: 'packStore',
  fields: packFields,
  members: 'videos',
  hasBanner: false,
  make: (id) => new Pack(id),
  membersOf: (pack) => pack.videoList,
}

export function recordOfCollection<Kind extends Collection>(
  { fields, members, membersOf }: CollectionKind<Kind>,
  collection: Kind,
): CollectionRecord {
  return {
    ...readFields(fields, collection),
    id: collection.id,
    categoryId: collection.categoryId || DEFAULT_CATEGORY_ID,
    [members]: [...membersOf(collection).items],
  }
}

export function collectionOfRecord<Kind extends Collection>(
  { members, make, membersOf }: CollectionKind<Kind>,
  { longSummary, episodes, seasons, videos, ...record }: CollectionRecord,
): Kind {
  const collection = Object.assign(make(record.id), record)
  collection.categoryId ||= DEFAULT_CATEGORY_ID
  collection.summary = longSummary || record.summary || record.synopsis || ''
  membersOf(collection).items = { episodes, seasons, videos }[members] ?? []
  return collection
}
