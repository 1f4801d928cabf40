import { FRAGMENT_ERRORS } from '../constants'
import { isDiskFull } from '@/patiently'

/** Failures of one kind share one count of retries. */
export type RetryKind = 'INTERNET' | 'CHUNK_SIZE_ERROR' | 'FILE_CREATING_ERROR' | 'FILE_WRITING_ERROR'

/** Why an attempt at a fragment failed. A full disk is never tried again. */
export class TransferFailure extends Error {
  readonly retryKind: RetryKind | undefined

  constructor(name: string, retryKind?: RetryKind, cause?: unknown) {
    const full = isDiskFull(cause)
    super(full ? FRAGMENT_ERRORS.NO_SPACE_LEFT_ERROR : name, { cause })
    this.name = 'TransferFailure'
    this.retryKind = full ? undefined : retryKind
  }
}

/** The server refused. */
export class HttpStatusFailure extends TransferFailure {
  constructor(readonly status: number) {
    super(FRAGMENT_ERRORS.CHUNK_ERROR, 'INTERNET')
  }
}

export const wrongSize = () => new TransferFailure(FRAGMENT_ERRORS.CHUNK_SIZE_ERROR, 'CHUNK_SIZE_ERROR')
