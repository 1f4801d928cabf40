/** Why a download did not start, or does not go on: whether the wish for it ends, or waits for a better moment. */
import { codes } from '@/harbex/api/downloads/codes'
import { FRAGMENT_ERRORS } from '@/harbex/constants'
import { EngineError } from '@/lib/errors'
import { HttpFailure } from '@/renderer/business/http/HttpFailure'
import { isDisconnectedError } from '@/renderer/model/error/AuthenticationError'
import { DownloadError, DownloadErrorType } from '@/renderer/model/error/DownloadError'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { VodError, VodErrorType } from '@/renderer/model/error/VodError'
import { GivenUp } from '@/renderer/utils/given-up'

export type Verdict =
  /** The platform or the disk says no in words that the user can be told, or there is no film that could be played. */
  | 'refused'
  /** The user is where the service may not be used: that holds for all that he asks for, until he is back. */
  | 'abroad'
  /** The session has ended, or a maintenance has begun: what was asked for can be asked for again after it. */
  | 'ended'
  /** A host answers that it does not have a part of the film, or does not give it. */
  | 'withheld'
  /** What came makes no sense: the trouble can lie with this title alone. */
  | 'doubtful'
  /** A service has failed at it: that passes, unless this title is what it fails at. */
  | 'failing'
  /** Nobody answers, a service has no time, or the folder is away: that passes. */
  | 'passing'

const ofDownloads: { [Code in DownloadErrorType]?: Verdict } = {
  [DownloadErrorType.DOWNLOAD_VYK_MAX_TERMINAL_ERROR]: 'refused',
  [DownloadErrorType.DOWNLOAD_VYK_MAX_SIMULTANEOUS_VIEW_REACHED_ERROR]: 'refused',
  [DownloadErrorType.DOWNLOAD_VYK_MAX_TERMINAL_UNREGISTRATION_ERROR]: 'refused',
  [DownloadErrorType.DOWNLOAD_VYK_ARTICLE_NOT_SUPPORTED_BY_TERMINAL]: 'refused',
  [DownloadErrorType.DOWNLOAD_VYK_INVALID_TICKET]: 'refused',
  [DownloadErrorType.DOWNLOAD_VYK_TICKET_NOT_ACTIVATED]: 'refused',
  [DownloadErrorType.DOWNLOAD_VYK_NO_PERMANENT_DOWNLOAD_FOR_RENT]: 'refused',
  [DownloadErrorType.DOWNLOAD_VYK_NO_MATCHING_MEDIA_FILE]: 'refused',
  [DownloadErrorType.DOWNLOAD_VYK_VIDEO_NOT_PLAYABLE_ON_DEVICE]: 'refused',
  [DownloadErrorType.DOWNLOAD_NO_SPACE_LEFT]: 'refused',
  [DownloadErrorType.DOWNLOAD_NO_DEFAULT_FOLDER]: 'passing',
  [DownloadErrorType.DOWNLOAD_NO_WRITABLE_FOLDER]: 'passing',
}

const ofPlatform: { [Code in number | string]?: Verdict } = {
  [VodErrorType.GEOBLOCKING_ERROR]: 'abroad',
  [VodErrorType.RESOURCE_NOT_FOUND]: 'refused',
}

/** The media engine's codes for a licence server that was not reached, or not in time. */
const SILENT = [6007, 1003]
/** The title names no key for which a licence could be had. */
const WITHOUT_KEY = 6010
const MANIFEST = 4

export function verdictOn(error: unknown): Verdict {
  if (error instanceof GivenUp || error instanceof MaintenanceError || isDisconnectedError(error))
    return 'ended'
  if (error instanceof VodError) {
    const { code = '', response } = error.details
    return ofPlatform[code] ?? verdictOnStatus(response?.status)
  }
  if (error instanceof HttpFailure) return verdictOnStatus(error.response?.status)
  if (error instanceof EngineError) {
    if (error.code === WITHOUT_KEY || error.category === MANIFEST) return 'refused'
    return SILENT.includes(error.code) ? verdictOnStatus(error.data.status) : 'doubtful'
  }
  const known = error instanceof DownloadError && error.details.code && ofDownloads[error.details.code]
  if (known) return known
  if (error instanceof Error) return error.cause === undefined ? 'doubtful' : verdictOn(error.cause)
  const causes = codesIn(error)
  // The engine can't read a whole film from the manifest that it was given.
  if (causes.includes(codes.ERRORS.LOADING)) return 'refused'
  // It did not reach its files: the system's own codes are words, such as `ENOENT`.
  return causes.some((code) => typeof code === 'string') ? 'passing' : 'doubtful'
}

/** For a download that the engine has ended: its name for the reason, and the status by which a host refused a fragment. */
export function verdictOnEnd({ details, httpStatus }: { details?: string; httpStatus?: number }): Verdict {
  if (details === FRAGMENT_ERRORS.NO_SPACE_LEFT_ERROR) return 'refused'
  const verdict = verdictOnStatus(httpStatus)
  return verdict === 'doubtful' ? 'withheld' : verdict
}

/** Without a status nobody has answered. */
function verdictOnStatus(status = 503): Verdict {
  if (status === 500) return 'failing'
  return status >= 500 || status === 408 || status === 429 ? 'passing' : 'doubtful'
}

/** The code of an engine's record, and those of its causes. */
function codesIn(record: unknown): unknown[] {
  if (typeof record !== 'object' || record === null) return []
  const { code, details } = record as { code?: unknown; details?: unknown }
  return [code, ...codesIn(details)]
}
