import type { Video } from '@/renderer/model/contents/Video'

export interface BackupPlan {
  /** Their downloads go on; they are converted at its end. */
  running: Video[]
  /** Those of them that failed, and have to be taken up again first. */
  failed: Video[]
  finished: Video[]
  missing: Video[]
}

/**
 * What is to be done with the selected videos. What is backed up already stays as it is, and so does a rental on this
 * machine: it cannot be kept.
 */
export function planBackup(videos: Video[]): BackupPlan {
  const plan: BackupPlan = { running: [], failed: [], finished: [], missing: [] }
  for (const video of videos) {
    if (video.isBackuped || (video.isRent && video.isDownloaded)) continue
    if (video.isFinished) plan.finished.push(video)
    else if (video.isDownloaded) plan.running.push(video)
    // Resumed as it is it would keep its ordinary licence, which runs out.
    else if (video.isInError && video.offline.id && !video.isDigitalCopy) plan.failed.push(video)
    else plan.missing.push(video)
  }
  return plan
}
