/**
 * Remembers which videos each household last asked to back up. A download that the platform refused leaves no trace in
 * the library: only this list shows at the end, even after a restart, what is missing.
 */
import type { Video } from '@/renderer/model/contents/Video'

const KEY = 'backupRequest'

/** Adds to the earlier request while some of its videos are `pending`. */
export function rememberBackup(
  householdId: string,
  videos: readonly Video[],
  pending: readonly Video[],
): void {
  const earlier = pending.length > 0 ? requestedIds(householdId) : []
  const requests = { ...stored(), [householdId]: [...earlier, ...videos.map(({ id }) => id)] }
  localStorage.setItem(KEY, JSON.stringify(requests))
}

export function requestedIds(householdId = ''): string[] {
  return stored()[householdId] ?? []
}

/** Earlier versions stored a list that names no household: it is ignored. */
function stored(): Record<string, string[]> {
  const requests = JSON.parse(localStorage.getItem(KEY) ?? '{}') as Record<string, string[]> | string[]
  return Array.isArray(requests) ? {} : requests
}
