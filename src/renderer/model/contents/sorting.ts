import { ContentSortType } from '@/constants'
import { titleOrder } from '@/renderer/utils/locale'
import type { AnyContent, ContentIndex } from './content-index'
import { Season } from './Season'
import { Video } from './Video'

export type Compare = (a: AnyContent, b: AnyContent) => number

/** When the content was last downloaded; -Infinity for a pack or series without any video. */
export function downloadDate(content: AnyContent, index: ContentIndex): number {
  if (content instanceof Season) return 0
  const date = (video: Video) => video.downloadDate || 0
  return content instanceof Video ? date(content) : Math.max(...index.videosOf(content).map(date))
}

/** When the first licence ends; Infinity for a pack or series without any video. */
export function expirationDate(content: AnyContent, index: ContentIndex): number {
  if (content instanceof Season) return 0
  const date = (video: Video) => video.offline.licenseExpirationDate || 0
  return content instanceof Video ? date(content) : Math.min(...index.videosOf(content).map(date))
}

/** How contents are compared. `key` is read once for each, since sorting 5,000 takes some 60,000 comparisons. */
interface Order<Key> {
  key: (content: AnyContent) => Key
  compare: (a: Key, b: Key) => number
}

function orderOf(sortType: ContentSortType | undefined, index: ContentIndex): Order<string> | Order<number> {
  switch (sortType) {
    case ContentSortType.ALPHA:
      return { key: (content) => content.title ?? '', compare: titleOrder.compare }
    case ContentSortType.DOWNLOAD_DATE:
      return { key: (content) => downloadDate(content, index), compare: latestFirst }
    case ContentSortType.EXPIRATION_DATE:
      return { key: (content) => expirationDate(content, index), compare: latestFirst }
    default:
      return { key: (content) => content.orderedDate || 0, compare: latestFirst }
  }
}

/** The difference of two infinities is `NaN`: they are equal. */
function latestFirst(a: number, b: number): number {
  return b - a || 0
}

export function sorted(contents: AnyContent[], sortType: ContentSortType, index: ContentIndex): AnyContent[] {
  const { key, compare } = orderOf(sortType, index) as Order<unknown>
  return contents
    .map((content) => ({ content, key: key(content) }))
    .sort((a, b) => compare(a.key, b.key))
    .map(({ content }) => content)
}

/** The order as a function, for lists that callers sort themselves. Valid for one sort, since each key is read once. */
export function comparison(sortType: ContentSortType | undefined, index: ContentIndex): Compare {
  const { key, compare } = orderOf(sortType, index) as Order<unknown>
  const keys = new Map<AnyContent, unknown>()
  const keyOf = (content: AnyContent) => {
    let known = keys.get(content)
    if (known === undefined) keys.set(content, (known = key(content)))
    return known
  }
  return (a, b) => compare(keyOf(a), keyOf(b))
}
