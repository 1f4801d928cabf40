import { ContentSortType } from '@/constants'
import { frenchOrder } from '@/renderer/utils/french'
import type { AnyContent } from './ContentStore'
import type { VideosOf } from './members'

export type Compare = (a: AnyContent, b: AnyContent) => number

/** When the content was last downloaded; -Infinity for a pack or series without any video. */
export function downloadDate(content: AnyContent, videosOf: VideosOf): number {
  switch (content.type) {
    case 'VIDEO':
      return content.downloadDate || 0
    case 'SEASON':
      return 0
    default:
      return Math.max(...videosOf(content).map((video) => video.downloadDate || 0))
  }
}

/** When the first licence ends; Infinity for a pack or series without any video. */
export function expirationDate(content: AnyContent, videosOf: VideosOf): number {
  switch (content.type) {
    case 'VIDEO':
      return content.offline?.licenseExpirationDate || 0
    case 'SEASON':
      return 0
    default:
      return Math.min(...videosOf(content).map((video) => video.offline?.licenseExpirationDate || 0))
  }
}

/**
 * The order of a sort type. It is made for one sort: what a content is sorted by is read only once, for a
 * comparison runs some 60,000 times in a library of 5,000 titles.
 */
export function comparison(sortType: ContentSortType | undefined, videosOf: VideosOf): Compare {
  switch (sortType) {
    case ContentSortType.ALPHA: {
      const title = once((content) => content.title)
      return (a, b) => frenchOrder.compare(title(a), title(b))
    }
    case ContentSortType.DOWNLOAD_DATE:
      return latestFirst((content) => downloadDate(content, videosOf))
    case ContentSortType.EXPIRATION_DATE:
      return latestFirst((content) => expirationDate(content, videosOf))
    default:
      return latestFirst((content) => content.orderedDate || 0)
  }
}

function latestFirst(date: (content: AnyContent) => number): Compare {
  const known = once(date)
  // Two infinities have no difference: they are equal.
  return (a, b) => known(b) - known(a) || 0
}

function once<Key>(read: (content: AnyContent) => Key): (content: AnyContent) => Key {
  const keys = new Map<AnyContent, Key>()
  return (content) => {
    let key = keys.get(content)
    if (key === undefined) {
      key = read(content)
      keys.set(content, key)
    }
    return key
  }
}
