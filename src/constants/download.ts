/**
 * The download state of a video. `Created`, `Queued`, `Started`, `Stopped`, `Finished`, `Broken` and `Error` are
 * the download engine's own texts and are stored as it reports them.
 */
export const OfflineStatus = {
  /** No download exists. */
  Unknown: 'UNKNOWN',
  /** Its playback information is requested and its engine download created. */
  Creating: 'CREATING',
  /** The engine download exists; licence and representations are set up before it starts. */
  Created: 'CREATED',
  Started: 'STARTED',
  Stopped: 'STOPPED',
  /** Waits for a place in the download queue. */
  Queued: 'QUEUED',
  Finished: 'FINISHED',
  /** Interrupted; it can be resumed. */
  Broken: 'BROKEN',
  Error: 'ERROR',
  /** Being removed, or its removal did not complete. */
  Removed: 'REMOVED',
} as const
export type OfflineStatus = (typeof OfflineStatus)[keyof typeof OfflineStatus]

/** The state of a video in the digital copy backup. */
export const DigitalCopyBackupStatus = {
  /** Not part of a backup. */
  Unknown: 'UNKNOWN',
  /** Was not downloaded before and is now downloaded as a digital copy. */
  Downloading: 'DOWNLOADING',
  /** Being turned into a digital copy: permanent licence, files moved to the backup folder. */
  Turning: 'TURNING',
  Done: 'DONE',
  Error: 'ERROR',
} as const
export type DigitalCopyBackupStatus = (typeof DigitalCopyBackupStatus)[keyof typeof DigitalCopyBackupStatus]

/** The usage asked of the playback API for a download. */
export const DELIVERY_MODE = {
  /** A digital copy of a bought title. */
  PERMANENT_DOWNLOAD: 'PERMANENT_DOWNLOAD',
  DOWNLOAD: 'DOWNLOAD',
} as const
export type DELIVERY_MODE = (typeof DELIVERY_MODE)[keyof typeof DELIVERY_MODE]

/** The quality that the user chooses for a download or a backup. */
export const REQUESTED_QUALITY = {
  MAXIMUM: 'maximum',
  MEDIUM: 'medium',
  MINIMUM: 'minimum',
} as const
export type REQUESTED_QUALITY = (typeof REQUESTED_QUALITY)[keyof typeof REQUESTED_QUALITY]
