/** Which downloads run next. */
import type { Configuration } from '@/configuration'
import type { Video } from '@/renderer/model/contents/Video'

/** Downloads that may be prepared or run at the same time. */
export function parallelDownloads(config: Partial<Configuration> | undefined): number {
  return config?.HARBEX?.NUMBER_OF_MANIFESTS_IN_PARALLEL || 2
}

/** The first of the `waiting` videos, as many as may start beside the `busy` ones. */
export function nextInQueue(waiting: Video[], busy: number, limit: number): Video[] {
  return waiting.slice(0, Math.max(0, limit - busy))
}

export function mostAdvancedFirst(videos: Video[]): Video[] {
  return videos.toSorted((a, b) => b.downloadProgress - a.downloadProgress)
}
