/** What a backup weighs, by the length of its titles and the bit rates of the qualities chosen for them. */
import type { REQUESTED_QUALITY } from '@/constants'
import type { Video } from '@/renderer/model/contents/Video'
import type { SystemKind } from '@/shell/types'

/** In bits per second. */
export type BitRates = Record<REQUESTED_QUALITY, number>

/** Minutes, for titles without a `duration`. */
const MOVIE_DURATION = 120
const EPISODE_DURATION = 60

function fileSize({ duration, isEpisode }: Video, bitRate: number): number {
  return ((duration || (isEpisode ? EPISODE_DURATION : MOVIE_DURATION)) * 60 * bitRate) / 8
}

/**
 * Bytes in the `requestedQuality` that have to be downloaded, or moved, to the disk of the download folder. What an
 * existing download already holds there is taken into account.
 */
export function sizeOf(video: Video, bitRates: BitRates, isOnSameDisk: boolean): number {
  const { isDownloaded, isDigitalCopy, requestedQuality, downloadProgress } = video
  if (isDownloaded && isDigitalCopy) return 0
  const whole = fileSize(video, bitRates[requestedQuality])
  return isOnSameDisk ? whole * (1 - downloadProgress / 100) : whole
}

/**
 * The part of a folder's path that names its disk. On systems without an entry paths don't name disks: there each
 * download counts as lying on another disk than the download folder.
 */
export const diskOf: { [System in SystemKind]?: (folder: string) => string | undefined } = {
  // The drive, or the server with its share.
  win32: (folder) => /^([a-z]:|[\\/]{2}[^\\/]+[\\/][^\\/]+)/i.exec(folder)?.[0],
  // Other disks than that of the system are mounted in `/Volumes`.
  darwin: (folder) => /^\/Volumes\/[^/]+/.exec(folder)?.[0] ?? '/',
}
