/** What a backup weighs, by the length of its titles and the bit rates of the qualities chosen for them. */
import type { REQUESTED_QUALITY } from '@/constants'
import type { Video } from '@/renderer/model/contents/Video'
import type { SystemKind } from '@/shell/types'

/** In bits per second. */
export type BitRates = Record<REQUESTED_QUALITY, number>

export interface Size {
  /** Bytes that the disk of the download folder will hold more than now. Less than 0 when smaller files come. */
  storage: number
  /** Bytes to download, as the user is told. */
  download: number
}

/** Minutes, for titles without a `duration`. */
const MOVIE_DURATION = 120
const EPISODE_DURATION = 60

function fileSize({ duration, isEpisode }: Video, bitRate: number): number {
  return ((duration || (isEpisode ? EPISODE_DURATION : MOVIE_DURATION)) * 60 * bitRate) / 8
}

/** In the `requestedQuality`. What a download on the same disk already holds is taken into account. */
export function sizeOf(video: Video, bitRates: BitRates, isOnSameDisk: boolean): Size {
  const { isDownloaded, isDigitalCopy, downloadQuality, requestedQuality, downloadProgress } = video
  if (isDownloaded && isDigitalCopy) return { storage: 0, download: 0 }
  const whole = fileSize(video, bitRates[requestedQuality])
  if (!isDownloaded || !isOnSameDisk) return { storage: whole, download: whole }

  const done = downloadProgress / 100
  const left = 1 - done
  if (requestedQuality === downloadQuality) return { storage: left * whole, download: left * whole }
  return {
    storage: whole + (left - done) * fileSize(video, bitRates[downloadQuality]),
    download: whole,
  }
}

export function sum(sizes: readonly Size[]): Size {
  const total = { storage: 0, download: 0 }
  for (const { storage, download } of sizes) {
    total.storage += storage
    total.download += download
  }
  return total
}

/**
 * The part of a folder's path that names its disk. On systems without an entry paths don't name disks: there each
 * download counts as lying on another disk than the download folder.
 */
export const diskOf: { [System in SystemKind]?: (folder: string) => string | undefined } = {
  // The drive, or the server with its share.
  win32: (folder) => /^([a-z]:|[\\/]{2}[^\\/]+[\\/][^\\/]+)/i.exec(folder)?.[0],
  // The top folder: external disks are mounted in `/Volumes`.
  darwin: (folder) => /^\/([^/]+)\/./.exec(folder)?.[1],
}
