import { ErrorType, JexError, type ErrorDetails } from './JexError'

export const VodErrorType = {
  GEOBLOCKING_ERROR: 700,
  INTERNAL_ERROR: 701,
  NOT_SUPPORTED_USER: 702,
  USER_NOT_FOUND: 703,
  CLOSE_PLAY_SESSION: 704,
  RESOURCE_NOT_FOUND: 705,
} as const
export type VodErrorType = (typeof VodErrorType)[keyof typeof VodErrorType]

/**
 * A refusal of the video platform. The failures that any of its requests can meet carry the platform's own code, or an
 * empty text, in place of a `VodErrorType`.
 */
export class VodError extends JexError {
  constructor(details: ErrorDetails) {
    super(ErrorType.VYK, details)
  }

  /** Any request can meet this failure: `VodErrorHandler` has told the user, if he had asked for this one. */
  get isCommon(): boolean {
    const codes: unknown[] = Object.values(VodErrorType)
    return !codes.includes(this.details.code)
  }
}
