/**
 * A video's download can replace an earlier one. The video's record names both until the earlier one is removed:
 * whenever the application ends, the next start can finish the replacement.
 */
import { DigitalCopyBackupStatus, OfflineStatus } from '@/constants'
import { newDownload, type DownloadData, type DownloadTerms, type ReplacedDownload } from './offline-data'
import type { Video } from './Video'

/**
 * What happens to a finished film that is replaced. `kept`: it can be watched until the new download is finished, and
 * is restored if that is given up. `lost`: it can't be watched any more, and is removed.
 */
export type Earlier = 'kept' | 'lost'

/** Queues a new download of the video in place of its current one, of the same kind and for the same backup. */
export function replaceDownload(video: Video, earlier: Earlier = 'kept'): void {
  const { isFinished, isBackuped } = video
  const { backupStatus, replaced, ...download } = video.offline
  const isKept = isFinished && earlier === 'kept'
  const last = setAside(video, download, isKept ? OfflineStatus.Finished : OfflineStatus.Removed)
  // Films that a finished one had replaced must not be restored in its place.
  const before = isFinished ? replaced.map((each) => ({ ...each, status: OfflineStatus.Removed })) : replaced

  video.offline = {
    ...newDownload(),
    status: OfflineStatus.Queued,
    isDigitalCopy: download.isDigitalCopy,
    // The new download of a finished film does not retry a failed backup.
    backupStatus: isFinished && !isBackuped ? DigitalCopyBackupStatus.Unknown : backupStatus,
    replaced: [...before, ...last],
  }
  const terms: DownloadTerms = {
    playSessionId: '',
    downloadQuality: video.downloadQuality,
    // Only an unfinished download keeps its place in the queue.
    downloadDate: isFinished ? 0 : video.downloadDate,
  }
  Object.assign(video, terms)
}

/** Gives up the new download for the film that it was to replace. A backup that waited for it has failed. */
export function restoreKeptFilm(video: Video): void {
  const { keptFilm } = video
  if (!keptFilm) return
  const { backupStatus, replaced, ...download } = video.offline
  const { playSessionId, downloadQuality, downloadDate, ...film } = keptFilm
  const terms: DownloadTerms = { playSessionId, downloadQuality, downloadDate }
  const givenUp = setAside(video, download, OfflineStatus.Removed)

  video.offline = {
    ...newDownload(),
    ...film,
    backupStatus: pending.has(backupStatus) ? DigitalCopyBackupStatus.Error : backupStatus,
    replaced: [...replaced.filter(({ id }) => id !== film.id), ...givenUp],
  }
  Object.assign(video, terms, { resumeFlag: false })
}

/** The earlier downloads that can be removed now. A film that is being watched stays. */
export function superseded({ isFinished, offline, playParameters }: Video): ReplacedDownload[] {
  const isReplaced = isFinished && !playParameters.isPlaying
  return offline.replaced.filter(({ status }) => isReplaced || status === OfflineStatus.Removed)
}

const pending = new Set<DigitalCopyBackupStatus>([
  DigitalCopyBackupStatus.Downloading,
  DigitalCopyBackupStatus.Turning,
])

/** None if neither the engine nor the platform knows the download: there is nothing to remove. */
function setAside(
  { playSessionId, downloadQuality, downloadDate }: Video,
  download: DownloadData,
  status: OfflineStatus,
): ReplacedDownload[] {
  if (!download.id && !playSessionId) return []
  return [{ ...download, status, playSessionId, downloadQuality, downloadDate }]
}
