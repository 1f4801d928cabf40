/**
 * What the last backup of each household was asked to save. A download that the platform refused leaves no trace in the
 * library: only this tells at the end, after a restart too, whether anything is missing.
 */
import type { Video } from '@/renderer/model/contents/Video'

const KEY = 'backupRequest'

/** Joins the earlier request while some of it is `pending`. */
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

/** Earlier versions kept a list without its household. */
function stored(): Record<string, string[]> {
  const requests = JSON.parse(localStorage.getItem(KEY) ?? '{}') as Record<string, string[]> | string[]
  return Array.isArray(requests) ? {} : requests
}
