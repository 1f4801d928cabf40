import { ErrorType, JexError, type ErrorDetails } from './JexError'

/** Those with `VYK` in their name are refusals of the platform. */
export const DownloadErrorType = {
  /** The manifest could not be read, or the engine could not create the download. */
  DOWNLOAD_CREATE_ERROR: 100,
  DOWNLOAD_LICENSE_ERROR: 101,
  DOWNLOAD_PAUSE_ERROR: 102,
  /** For any cause but a full disk. */
  DOWNLOAD_RESUME_ERROR: 103,
  DOWNLOAD_REMOVE_ERROR: 104,
  /** The engine could not tell how to play the download. */
  DOWNLOAD_HARBEX_ERROR: 105,
  DOWNLOAD_VYK_MAX_TERMINAL_ERROR: 106,
  DOWNLOAD_VYK_MAX_SIMULTANEOUS_VIEW_REACHED_ERROR: 107,
  DOWNLOAD_VYK_MAX_TERMINAL_UNREGISTRATION_ERROR: 108,
  DOWNLOAD_VYK_ARTICLE_NOT_SUPPORTED_BY_TERMINAL: 109,
  DOWNLOAD_VYK_INVALID_TICKET: 112,
  DOWNLOAD_VYK_TICKET_NOT_ACTIVATED: 113,
  DOWNLOAD_VYK_NO_PERMANENT_DOWNLOAD_FOR_RENT: 114,
  DOWNLOAD_VYK_NO_MATCHING_MEDIA_FILE: 115,
  DOWNLOAD_VYK_VIDEO_NOT_PLAYABLE_ON_DEVICE: 116,
  DOWNLOAD_NO_WRITABLE_FOLDER: 117,
  /** The download folder was missing and the user chose no other. */
  DOWNLOAD_NO_DEFAULT_FOLDER: 118,
  DOWNLOAD_UPDATE_FOLDER_ERROR: 119,
  DOWNLOAD_NO_SPACE_LEFT: 120,
} as const
export type DownloadErrorType = (typeof DownloadErrorType)[keyof typeof DownloadErrorType]

export class DownloadError extends JexError {
  declare readonly details: ErrorDetails<DownloadErrorType>

  constructor(details: ErrorDetails<DownloadErrorType>, options?: ErrorOptions) {
    super(ErrorType.DOWNLOAD, details, options)
  }
}
