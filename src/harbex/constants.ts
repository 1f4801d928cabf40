/** The states of a download. `BROKEN` is what `OfflineController` concludes from the state files. */
export const STATUSES = {
  /** Its state has just been written at start; neither queued nor running yet. */
  CREATED: 'CREATED',
  /** Started, but waits for an earlier download to end. */
  QUEUED: 'QUEUED',
  STARTED: 'STARTED',
  /** By request, or because the system suspended the network. */
  STOPPED: 'STOPPED',
  FINISHED: 'FINISHED',
  ERROR: 'ERROR',
  /** No status on disk, or started by a run of the application that ended without stopping it. */
  BROKEN: 'BROKEN',
} as const
export type Status = keyof typeof STATUSES

/** The texts with which a fragment fails. If that ends the download, the text becomes the `details` of its status. */
export const FRAGMENT_ERRORS = {
  ABORTED: 'ABORTED',
  CHUNK_ERROR: 'CHUNK_ERROR',
  CHUNK_SIZE_ERROR: 'CHUNK_SIZE_ERROR',
  FILE_CREATING_ERROR: 'FILE_CREATING_ERROR',
  FILE_WRITING_ERROR: 'FILE_WRITING_ERROR',
  NO_SPACE_LEFT_ERROR: 'NO_SPACE_LEFT_ERROR',
  INTERNET: 'INTERNET',
  TIMEOUT: 'TIMEOUT',
  ERR_NETWORK_IO_SUSPENDED: 'net::ERR_NETWORK_IO_SUSPENDED',
} as const

/** Names Widevine's protection data in a manifest. */
export const WIDEVINE = 'urn:uuid:edef8ba9-79d6-4ace-a3c8-27dcd51d21ed'

/** The scheme of an absolute web address. Relative addresses and local paths have none. */
export const regexpProtocolRemove = /^https?:\/\//i
