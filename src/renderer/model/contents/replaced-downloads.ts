/**
 * A video's download can take the place of an earlier one. Its record names the earlier one until nothing is left of it:
 * whenever the application ends, the next start finds in one record what was asked for and what still has to go.
 */
import { DigitalCopyBackupStatus, OfflineStatus, type REQUESTED_QUALITY } from '@/constants'
import type { DownloadData, Video } from './Video'

/** Its status is `Finished` as long as the film can be watched or restored, else `Removed`: it only has to go. */
export interface ReplacedDownload extends DownloadData {
  playSessionId: string
  downloadQuality: REQUESTED_QUALITY
  downloadDate: number
}

/**
 * A whole film is `kept` until the new download is whole, too: it is watched, or comes back when that is refused. One of
 * which nothing is left to watch is `lost`.
 */
export type Earlier = 'kept' | 'lost'

/** The video waits for a new download, of the same kind and for the same backup. */
export function replaceDownload(video: Video, earlier: Earlier = 'kept'): void {
  const { isFinished, isBackuped } = video
  const { backupStatus, replaced, ...download } = video.offline
  const isKept = isFinished && earlier === 'kept'
  const last = setAside(video, download, isKept ? OfflineStatus.Finished : OfflineStatus.Removed)
  // Those that a whole film had replaced must not come back in its place.
  const before = isFinished ? replaced.map((each) => ({ ...each, status: OfflineStatus.Removed })) : replaced

  video.initOfflineData()
  Object.assign(video.offline, {
    status: OfflineStatus.Queued,
    isDigitalCopy: download.isDigitalCopy,
    // The failed backup of a film is not taken up by this.
    backupStatus: isFinished && !isBackuped ? DigitalCopyBackupStatus.Unknown : backupStatus,
    replaced: [...before, ...last],
  })
  video.playSessionId = ''
  // Only what has not been whole yet keeps its place in the queue.
  if (isFinished) video.downloadDate = 0
}

/** The new download is given up for the film that it was to replace. A backup that waited for it has failed. */
export function restoreKeptFilm(video: Video): void {
  const { keptFilm } = video
  if (!keptFilm) return
  const { backupStatus, replaced, ...download } = video.offline
  const { playSessionId, downloadQuality, downloadDate, ...film } = keptFilm
  const givenUp = setAside(video, download, OfflineStatus.Removed)

  video.initOfflineData()
  Object.assign(video.offline, {
    ...film,
    backupStatus: pending.has(backupStatus) ? DigitalCopyBackupStatus.Error : backupStatus,
    replaced: [...replaced.filter(({ id }) => id !== film.id), ...givenUp],
  })
  Object.assign(video, { playSessionId, downloadQuality, downloadDate, resumeFlag: false })
}

/** Whether its licence lets the film be watched now. */
export function isPlayable({ licenseExpirationDate }: Pick<DownloadData, 'licenseExpirationDate'>): boolean {
  const hasEnd = licenseExpirationDate !== -1 && !Number.isNaN(licenseExpirationDate)
  return !hasEnd || licenseExpirationDate > Date.now()
}

/** The earlier downloads of which nothing is needed any more. A film that is being watched is. */
export function superseded({ isFinished, offline, playParameters }: Video): ReplacedDownload[] {
  const isReplaced = isFinished && !playParameters.isPlaying
  return offline.replaced.filter(({ status }) => isReplaced || status === OfflineStatus.Removed)
}

const pending = new Set<DigitalCopyBackupStatus>([
  DigitalCopyBackupStatus.Downloading,
  DigitalCopyBackupStatus.Turning,
])

/** Nothing as long as neither the engine nor the platform knows of the download. */
function setAside(
  { playSessionId, downloadQuality, downloadDate }: Video,
  download: DownloadData,
  status: OfflineStatus,
): ReplacedDownload[] {
  if (!download.id && !playSessionId) return []
  return [{ ...download, status, playSessionId, downloadQuality, downloadDate }]
}
