import { DigitalCopyBackupStatus } from '@/constants'
import type { Video } from '@/renderer/model/contents/Video'

const { Unknown, Downloading, Turning, Done, Error: Failed } = DigitalCopyBackupStatus

export interface BackupPlan {
  /** Their downloads go on; they are converted at its end. */
  running: Video[]
  /** Those of them that failed, and have to be taken up again first. */
  failed: Video[]
  finished: Video[]
  missing: Video[]
  /** Episodes of a chosen season that come as what they are: no backup can keep them. */
  rented: Video[]
}

/** What is backed up stays as it is, and so does a rental on this machine: it cannot be kept. */
export function canBeSaved({ isBackuped, isRent, isDownloaded }: Video): boolean {
  return !isBackuped && !(isRent && isDownloaded)
}

export function planBackup(videos: Video[]): BackupPlan {
  const plan: BackupPlan = { running: [], failed: [], finished: [], missing: [], rented: [] }
  for (const video of videos.filter(canBeSaved)) {
    if (video.isRent) plan.rented.push(video)
    else if (video.isFinished) plan.finished.push(video)
    else if (video.isDownloaded) plan.running.push(video)
    // Resumed as it is it would keep its ordinary licence, which runs out.
    else if (video.isInError && video.offline.id && !video.isDigitalCopy) plan.failed.push(video)
    else plan.missing.push(video)
  }
  return plan
}

/** Whether all that the backup could do for the video is done. */
export function isKept({ isFinished, isDigitalCopy, isRent, offline }: Video): boolean {
  return isFinished && (isRent || isDigitalCopy) && offline.backupStatus !== Failed
}

/** Whether the quality that is asked for now is the one that it will have. */
export function isDownloadedAnew({ isDownloaded, offline }: Video): boolean {
  return !isDownloaded && !offline.id
}

/** What the end of a download means for the video's backup: its new status, or its conversion. */
interface DownloadEnd {
  whole?: typeof Done | 'convert'
  /** An incomplete film is never made a digital copy. */
  failed?: typeof Failed
}

export const afterDownload: Record<DigitalCopyBackupStatus, DownloadEnd> = {
  [Unknown]: {},
  [Downloading]: { whole: Done, failed: Failed },
  [Turning]: { whole: 'convert', failed: Failed },
  // The copy was downloaded anew.
  [Done]: { failed: Failed },
  // The user has taken it up again.
  [Failed]: { whole: 'convert' },
}
