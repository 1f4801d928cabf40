import { DigitalCopyBackupStatus, OfflineStatus, type REQUESTED_QUALITY } from '@/constants'

/** One download of a video, with its licence. */
export interface DownloadData {
  status: OfflineStatus
  /** The download's identifier in the engine; written once. */
  id: string
  /** Session of the persistent licence. */
  licenseSessionId: string
  /** Milliseconds since the epoch; -1 while it is not known, and not a number for a licence without an end. */
  licenseExpirationDate: number
  /** Percent, as in `downloadProgressById` for each representation. */
  downloadProgress: number
  downloadProgressById: Record<string, number>
  isDigitalCopy: boolean
  manifestUrl: string
  mediaId: string
  size: number
}

/** What the video itself says of its current download. */
export interface DownloadTerms {
  playSessionId: string
  downloadQuality: REQUESTED_QUALITY
  downloadDate: number
}

/**
 * An earlier download of the video. Its status is `Finished` as long as the film can be watched or restored, and
 * `Removed` when it is to be removed.
 */
export interface ReplacedDownload extends DownloadData, DownloadTerms {}

/** What is on this machine of a video, or on its way. */
export interface OfflineData extends DownloadData {
  backupStatus: DigitalCopyBackupStatus
  /** Earlier downloads that are not completely removed yet. */
  replaced: ReplacedDownload[]
}

export function newDownload(): DownloadData {
  return {
    status: OfflineStatus.Unknown,
    id: '',
    licenseSessionId: '',
    licenseExpirationDate: -1,
    downloadProgress: 0,
    downloadProgressById: {},
    isDigitalCopy: false,
    manifestUrl: '',
    mediaId: '',
    size: 0,
  }
}

export function newOfflineData(): OfflineData {
  return { ...newDownload(), backupStatus: DigitalCopyBackupStatus.Unknown, replaced: [] }
}

/** Whether its licence lets the film be watched now. */
export function isPlayable({ licenseExpirationDate }: Pick<DownloadData, 'licenseExpirationDate'>): boolean {
  const hasEnd = licenseExpirationDate !== -1 && !Number.isNaN(licenseExpirationDate)
  return !hasEnd || licenseExpirationDate > Date.now()
}
