/** What went wrong with a download: for the platform's log, and for the caller. */
import { failureText } from '@/renderer/business/servicePlatform/logger/VykLogRecord'
import { VykLoggerService } from '@/renderer/business/servicePlatform/logger/VykLoggerService'
import type { Video } from '@/renderer/model/contents/Video'
import { DownloadError, DownloadErrorType } from '@/renderer/model/error/DownloadError'
import { GivenUp } from '@/renderer/utils/given-up'

interface Report {
  errorCode: string
  detail: string
  /** The download error that the caller gets; without one it gets the failure itself. */
  code?: DownloadErrorType | ((failure: unknown) => DownloadErrorType | undefined)
  /** How the download error's message begins; without it the message is the whole failure as JSON. */
  message?: string
  /** The message ends with the whole failure as JSON: only there the engine gives its reason. */
  isWhole?: true
}

/** By the operation that failed. */
const reports = {
  start: {
    errorCode: 'DOWNLOAD_SERVICE_DOWNLOAD_VIDEO_ERROR',
    detail: 'Failed to download video',
    code: (failure) => (isDiskFull(failure) ? DownloadErrorType.DOWNLOAD_NO_SPACE_LEFT : undefined),
  },
  pause: {
    errorCode: 'DOWNLOAD_PAUSE_ERROR',
    detail: 'Failed to pause download',
    code: DownloadErrorType.DOWNLOAD_PAUSE_ERROR,
    message: 'Failed to pause download',
  },
  resume: {
    errorCode: 'DOWNLOAD_RESUME_ERROR',
    detail: 'Failed to resume download',
    code: (failure) =>
      isDiskFull(failure)
        ? DownloadErrorType.DOWNLOAD_NO_SPACE_LEFT
        : DownloadErrorType.DOWNLOAD_RESUME_ERROR,
    message: 'Failed to resume download',
    isWhole: true,
  },
  remove: {
    errorCode: 'DOWNLOAD_REMOVE_ERROR',
    detail: 'Failed to remove video',
    code: DownloadErrorType.DOWNLOAD_REMOVE_ERROR,
    message: 'Failed to remove download',
  },
  updateFolder: {
    errorCode: 'DOWNLOAD_UPDATE_FOLDER_ERROR',
    detail: 'Failed to update download folder',
    code: DownloadErrorType.DOWNLOAD_UPDATE_FOLDER_ERROR,
    message: 'Failed to update download folder',
  },
  move: {
    errorCode: 'DOWNLOAD_UPDATE_FOLDER_ERROR',
    detail: 'Failed to move download folder',
    code: DownloadErrorType.DOWNLOAD_UPDATE_FOLDER_ERROR,
    message: 'Failed to move download folder',
  },
  getLicense: {
    errorCode: 'DOWNLOAD_LICENSE_ERROR',
    detail: 'Failed to get licence',
    code: DownloadErrorType.DOWNLOAD_LICENSE_ERROR,
    message: 'Failed to get license',
  },
  updateLicenseInfo: {
    errorCode: 'UPDATE_LICENCE_INFO_ERROR',
    detail: 'Failed to update licence information',
    code: DownloadErrorType.DOWNLOAD_LICENSE_ERROR,
    message: 'Failed to update license information',
  },
  removeLicense: {
    errorCode: 'REMOVE_LICENCE_ERROR',
    detail: 'Failed to remove licence',
    code: DownloadErrorType.DOWNLOAD_REMOVE_ERROR,
    message: 'Failed to remove license',
  },
  play: {
    errorCode: 'DOWNLOAD_HARBEX_ERROR',
    detail: 'Failed to get offline playing info',
    code: DownloadErrorType.DOWNLOAD_HARBEX_ERROR,
    message: 'Failed to get offline playing info',
  },
  readAll: {
    errorCode: 'DOWNLOAD_SERVICE_GET_ALL_DOWNLOADED_VIDEO_ERROR',
    detail: 'Failed to get all downloaded video',
  },
  readCopies: {
    errorCode: 'DOWNLOAD_SERVICE_GET_LOCAL_DIGITAL_COPY_ERROR',
    detail: 'Failed to get local digital copy',
  },
  readOwn: {
    errorCode: 'DOWNLOAD_SERVICE_GET_DOWNLOADED_VIDEO_ERROR',
    detail: 'Failed to get the downloaded videos of the household',
  },
} satisfies Record<string, Report>

/** Runs `act`, and reports its failure to the platform's log, without headers or licences. */
export async function reported<Result>(
  wish: keyof typeof reports,
  video: Video | undefined,
  act: () => Promise<Result>,
): Promise<Result> {
  try {
    return await act()
  } catch (failure) {
    if (failure instanceof GivenUp) throw failure
    const { errorCode, detail, code, message, isWhole }: Report = reports[wish]
    const data = failureText(failure)
    VykLoggerService.getInstance().log({ errorCode, detail, data }, video)
    const type = typeof code === 'function' ? code(failure) : code
    if (type === undefined) throw failure
    const details = {
      code: type,
      message: message ? `${message}: ${isWhole ? data : causeOf(failure)}` : data,
    }
    throw new DownloadError(details, { cause: failure })
  }
}

/** The message in a failure of the engine or of a licence; without one, the whole failure as JSON. */
export function causeOf(failure: unknown): string {
  if (typeof failure === 'string') return failure
  const { msg, error, message } = failure as { msg?: string; error?: { message?: string }; message?: string }
  return msg ?? error?.message ?? message ?? failureText(failure)
}

/** The engine's own code for what it refused, or nothing. */
export function engineCode(failure: unknown): number | undefined {
  return typeof failure === 'object' && failure !== null && 'code' in failure
    ? (failure.code as number)
    : undefined
}

/** The disk that holds the film is full. */
export function isDiskFull(failure: unknown): boolean {
  return (failure as { details?: unknown } | undefined)?.details === 'NO_SPACE_LEFT_ERROR'
}
