import type { ContentType } from '../storage/records'
import type { Period, RepresentationNode } from './nodes'

/** The share of its period that a track covers at least: credits may be silent, and subtitles end with the last line. */
const COVERED: Record<ContentType, number> = { video: 0.9, audio: 0.5, text: 0 }
/** Seconds by which tracks may end earlier all the same. */
const TOLERANCE = 10

/**
 * Throws when the chosen tracks would not give the film from its first to its last second: what cannot be read as a
 * whole must not become a finished download.
 */
export function checkWhole(
  periods: readonly Period[],
  { video, audio, text }: Record<ContentType, readonly RepresentationNode[]>,
): void {
  const filled = new Set([...video, ...audio].map(({ period }) => period))
  for (const [i, period] of periods.entries()) {
    if (period.seconds === undefined) throw new Error('The manifest does not tell how long the film is')
    if (filled.size > 0 && !filled.has(period) && period.seconds > 0) {
      throw new Error(`Period ${i + 1} of the film has neither picture nor sound`)
    }
  }
  for (const period of periods) checkFiles([...video, ...audio].filter((track) => track.period === period))
  // A film with the subtitles of another language is better than none.
  for (const track of text) checkFiles([track])
  for (const { contentType, period, segmentInformation } of [...video, ...audio, ...text]) {
    const { seconds = 0 } = period
    const track = `The track "${segmentInformation.representationID}"`
    const { mismatch } = segmentInformation
    if (mismatch)
      throw new Error(`${track} would be stored in other files than it is played from: ${mismatch}`)
    const last = [...segmentInformation.fragments()].at(-1)
    if (!last) throw new Error(`${track} has no fragments`)
    if (last.end + TOLERANCE < seconds * COVERED[contentType]) {
      throw new Error(`${track} ends after ${Math.round(last.end)} of ${Math.round(seconds)} seconds`)
    }
  }
}

/**
 * Throws when one file would have to hold two fragments: addresses that differ only after their "?" are stored under one
 * name. Ranges of one path are one file, whichever signature each has, unless it would have two beginnings or none. Only
 * within a period: several can play from the same file, which each may sign anew.
 */
function checkFiles(tracks: readonly RepresentationNode[]): void {
  const addresses = new Map<string, string>()
  const fragments = tracks.flatMap((track) => track.segmentInformation.mediaUrls)
  const begun = new Set(fragments.filter(({ isRest }) => !isRest).map(({ localPath }) => localPath))
  for (const { localPath, remoteUrl, isRest } of fragments) {
    if (isRest && begun.has(localPath)) continue
    if ((addresses.get(localPath) ?? remoteUrl) !== remoteUrl) {
      throw new Error(`Two fragments would be stored in one file: ${localPath}`)
    }
    addresses.set(localPath, remoteUrl)
  }
}
