/** What a backup weighs, by the length of its titles and the bit rates of the qualities chosen for them. */
import type { REQUESTED_QUALITY } from '@/constants'
import type { Video } from '@/renderer/model/contents/Video'
import type { SystemKind } from '@/shell/types'

/** In bits per second. */
export type BitRates = Record<REQUESTED_QUALITY, number>

export interface Size {
  /** Bytes that the disk of the download folder will hold more than now. Less than 0 when smaller files come. */
  storage: number
  /** Bytes of the backup, as the user is told. */
  download: number
}

/** Minutes, for titles that tell none. */
const MOVIE_DURATION = 120
const EPISODE_DURATION = 60

function fileSize({ duration, isEpisode }: Video, bitRate: number): number {
  return ((duration || (isEpisode ? EPISODE_DURATION : MOVIE_DURATION)) * 60 * bitRate) / 8
}

/** In the quality that was chosen. Of a download on the same disk, only what is left of it counts. */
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
 * What tells the disks of two folders apart. Where paths tell nothing of disks, each download counts as lying on another
 * one.
 */
export const diskOf: { [System in SystemKind]?: (folder: string) => string | undefined } = {
  // The drive, or the server with its share.
  win32: (folder) => /^([a-z]:|[\\/]{2}[^\\/]+[\\/][^\\/]+)/i.exec(folder)?.[0],
  // All that is mounted lies in one folder.
  darwin: (folder) => /^\/([^/]+)\/./.exec(folder)?.[1],
}
