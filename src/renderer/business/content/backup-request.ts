/**
 * What the last backup was asked to save. A download that the platform refused leaves no trace in the library: only
 * this tells at the end, after a restart too, whether anything is missing.
 */
import type { Video } from '@/renderer/model/contents/Video'

const KEY = 'backupRequest'

/** Joins the earlier request while some of it is `pending`. */
export function rememberBackup(videos: readonly Video[], pending: readonly Video[]): void {
  const earlier = pending.length > 0 ? requestedIds() : []
  localStorage.setItem(KEY, JSON.stringify([...earlier, ...videos.map(({ id }) => id)]))
}

export function requestedIds(): string[] {
  return JSON.parse(localStorage.getItem(KEY) ?? '[]') as string[]
}
