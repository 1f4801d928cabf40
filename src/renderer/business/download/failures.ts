/** What went wrong with a download: for the platform's log, and for the caller. */
import { failureText } from '@/renderer/business/servicePlatform/logger/VykLogRecord'
import { VykLoggerService } from '@/renderer/business/servicePlatform/logger/VykLoggerService'
import type { Video } from '@/renderer/model/contents/Video'
import { DownloadError, type DownloadErrorType } from '@/renderer/model/error/DownloadError'

interface Report {
  errorCode: string
  detail: string
  /** The download error that the caller gets, and how its message begins; without them it gets the failure itself. */
  code?: DownloadErrorType | ((failure: unknown) => DownloadErrorType)
  message?: string
}

/** Does something with a download; a failure is reported to the platform's log, without headers or licences. */
export async function reported<Result>(
  { errorCode, detail, code, message }: Report,
  video: Video | undefined,
  act: () => Promise<Result>,
): Promise<Result> {
  try {
    return await act()
  } catch (failure) {
    const data = failureText(failure)
    VykLoggerService.getInstance().log({ errorCode, detail, data }, video)
    if (code === undefined) throw failure
    throw new DownloadError({
      code: typeof code === 'function' ? code(failure) : code,
      message: `${message}: ${causeOf(failure)}`,
    })
  }
}

/** The words of an engine's or a licence's failure, else the failure as it is. */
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
