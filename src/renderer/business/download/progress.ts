/** How far a download is, in percent. */
import type { DownloadInfo } from '@/harbex/storage/records'

/** Fragments in flight count in neither number. Nothing when there are no fragments at all. */
export function computeProgression({
  downloaded,
  left,
}: Pick<DownloadInfo, 'downloaded' | 'left'>): number | undefined {
  return downloaded + left > 0 ? (downloaded * 100) / (downloaded + left) : undefined
}

/**
 * Whether fragments have come since. The progress as a whole also grows when the last ones are only asked for: it counts
 * none in flight. The first of several in a representation tells nothing: hosts can give it and withhold all others.
 */
export function hasGrown(before: Record<string, number> = {}, now: Record<string, number>): boolean {
  return Object.entries(now).some(([id, percent]) => {
    const earlier = before[id] ?? 0
    return percent > earlier && (earlier > 0 || percent === 100)
  })
}

/** Of each representation, with two decimals. */
export function computeProgressionById({
  downloadedFiles,
  manifest,
}: Pick<DownloadInfo, 'downloadedFiles' | 'manifest'>): Record<string, number> {
  if (!downloadedFiles || !manifest.files) return {}
  const done = countById(downloadedFiles)
  const all = countById(manifest.files)
  return Object.fromEntries(
    [...all].map(([id, total]) => [id, Math.round(((done.get(id) ?? 0) / total) * 10_000) / 100]),
  )
}

function countById(fragments: { id: string }[]): Map<string, number> {
  const counts = new Map<string, number>()
  for (const { id } of fragments) counts.set(id, (counts.get(id) ?? 0) + 1)
  return counts
}
