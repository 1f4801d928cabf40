/** How seasons, series and packs are kept between two starts. */
import { CsaLevel, toCsaLevel } from '@/constants'
import { DEFAULT_CATEGORY_ID } from '@/renderer/model/contents/Category'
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

const seasonFields = {
  ...common,
  parentId: text,
  seasonNumber: number,
  orderedDate: number,
  episodes: listOf(memberId),
}
const serieFields = { ...common, seasons: listOf(text) }
const packFields = { ...common, ticketId: text, videos: listOf(text) }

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
