import type { AnyContent, ContentStore } from './ContentStore'
import type { Video } from './Video'

/**
 * Stand-alone videos, packs and series. A video whose season or pack is in the same category is left out: that one,
 * or its series, stands for it.
 */
export function contentsOfCategory(store: ContentStore, id: string): AnyContent[] {
  const isInside = (content: AnyContent | undefined) => content?.categoryId === id
  const seasons = firstById(store.seasons)
  const packs = firstById(store.packs)
  const alone: Video[] = []
  const strays: Video[] = []
  for (const video of store.videos) {
    if (!isInside(video)) continue
    if (!video.parentId) alone.push(video)
    else if (!isInside((video.isEpisode ? seasons : packs).get(video.parentId))) strays.push(video)
  }
  return [...alone, ...strays, ...store.packs.filter(isInside), ...store.series.filter(isInside)]
}

/** For each identifier the first content that has it, as `videoId` or `id`; none for an unknown one. */
export function findAll(store: ContentStore, ids: string[]): AnyContent[] {
  if (ids.length === 0) return []
  const wanted = new Set(ids)
  const found = new Map<string, AnyContent>()
  for (const content of store.contents) {
    for (const id of content.type === 'VIDEO' ? [content.videoId, content.id] : [content.id]) {
      if (wanted.has(id) && !found.has(id)) found.set(id, content)
    }
  }
  return ids.flatMap((id) => found.get(id) ?? [])
}

function firstById<Item extends { id: string }>(items: Item[]): Map<string, Item> {
  const found = new Map<string, Item>()
  for (const item of items) if (!found.has(item.id)) found.set(item.id, item)
  return found
}
