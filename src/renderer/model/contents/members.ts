import type { AnyContent, ContentStore } from './ContentStore'
import type { Video } from './Video'
import type { VideoCollection } from './VideoCollection'

/** In the order of the videos; several tickets for one member are all in it. */
export function membersOf(collection: VideoCollection | undefined, videos: Video[]): Video[] {
  const members = new Set(collection?.videos)
  return members.size === 0 ? [] : videos.filter((video) => members.has(video.videoId))
}

/** The videos of a pack, series or season, in any order. */
export type VideosOf = (collection: AnyContent) => Video[]

/**
 * Reads the store's lists once, when it is first asked, in place of once for each collection. It is thrown away
 * with the sort that it serves, since the lists can change.
 */
export function membersAtOnce(store: ContentStore): VideosOf {
  let videos: Map<string, Video[]> | undefined
  let seasons: Map<string, VideoCollection[]> | undefined

  const members = (collection: VideoCollection) => {
    videos ??= groupBy(store.videos, (video) => video.videoId)
    return [...new Set(collection.videos)].flatMap((videoId) => videos?.get(videoId) ?? [])
  }
  return (content) => {
    switch (content.type) {
      case 'VIDEO':
        return [content]
      case 'SERIE':
        seasons ??= groupBy(store.seasons, (season) => season.parentId ?? '')
        return (seasons.get(content.id) ?? []).flatMap(members)
      default:
        return members(content)
    }
  }
}

function groupBy<Item>(items: Item[], key: (item: Item) => string): Map<string, Item[]> {
  const groups = new Map<string, Item[]>()
  for (const item of items) {
    const name = key(item)
    const group = groups.get(name)
    if (group) group.push(item)
    else groups.set(name, [item])
  }
  return groups
}
