import { DigitalCopyBackupStatus } from '@/constants'
import type { Video } from '@/renderer/model/contents/Video'

const { Unknown, Downloading, Turning, Done, Error: Failed } = DigitalCopyBackupStatus

export interface BackupPlan {
  /** Still being downloaded: they are made digital copies at the end. */
  running: Video[]
  /** Their download has failed: it must be resumed before they can be made digital copies. */
  failed: Video[]
  finished: Video[]
  /** Also rented episodes of a chosen season, which stay rentals. */
  missing: Video[]
}

/** False for a video whose backup is done or under way, and for a downloaded rental, which can't be kept. */
export function canBeSaved({ isBackuped, isRent, isDownloaded }: Video): boolean {
  return !isBackuped && !(isRent && isDownloaded)
}

export function planBackup(videos: Video[]): BackupPlan {
  const plan: BackupPlan = { running: [], failed: [], finished: [], missing: [] }
  for (const video of videos.filter(canBeSaved)) {
    if (video.isFinished) plan.finished.push(video)
    else if (video.isDownloaded) plan.running.push(video)
    // When resumed, it keeps its ordinary licence, which runs out: it has to be made a digital copy afterwards.
    else if (video.isInError && video.offline.id && !video.isDigitalCopy) plan.failed.push(video)
    else plan.missing.push(video)
  }
  return plan
}

/** Whether all that the backup could do for the video is done. */
export function isKept({ isFinished, isDigitalCopy, isRent, offline }: Video): boolean {
  return isFinished && (isRent || isDigitalCopy) && offline.backupStatus !== Failed
}

/** Whether the backup downloads the video from its beginning, so that the user can choose the quality. */
export function isDownloadedAnew({ isDownloaded, offline }: Video): boolean {
  return !isDownloaded && !offline.id
}

/** What the end of a download means for the video's backup: its new status, or its conversion. */
interface DownloadEnd {
  whole?: typeof Done | 'convert'
  /** An incomplete film is never made a digital copy. */
  failed?: typeof Failed
}

const ends: Record<DigitalCopyBackupStatus, DownloadEnd> = {
  [Unknown]: {},
  [Downloading]: { whole: Done, failed: Failed },
  [Turning]: { whole: 'convert', failed: Failed },
  // A saved copy that is downloaded again stays saved unless that fails.
  [Done]: { failed: Failed },
  // The user has resumed the failed download.
  [Failed]: { whole: 'convert' },
}

export function afterDownload({ offline, isRent }: Video, end: keyof DownloadEnd) {
  const next = ends[offline.backupStatus][end]
  return next === 'convert' && isRent ? Done : next
}
