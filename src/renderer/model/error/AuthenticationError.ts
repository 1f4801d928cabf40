/*
 * Gives sign-in failures a class and numeric codes of their own. `disconnected` builds the error
 * for an ended sign-in, and `isDisconnectedError` recognises it by class and code together.
 */
import { ErrorType, JexError, type ErrorDetails } from './JexError'

export const AuthenticationErrorType = {
  AUTHENTICATION_WRONG_CREDENTIALS: 1,
  AUTHENTICATION_BLOCKED_ACCOUNT: 2,
  /** The platform no longer knows the user: his sign-in has ended. */
  AUTHENTICATION_DISCONNECTED_ERROR: 3,
} as const
export type AuthenticationErrorType = (typeof AuthenticationErrorType)[keyof typeof AuthenticationErrorType]

export class AuthenticationError extends JexError {
  /**
   * Only narrows the inherited type. Without `declare`, a class field could be initialised after
   * `super` and reset the details to undefined.
   */
  declare readonly details: ErrorDetails<AuthenticationErrorType>

  constructor(details: ErrorDetails<AuthenticationErrorType>) {
    super(ErrorType.AUTHENTICATION, details)
  }
}

export function isDisconnectedError(error: unknown): boolean {
  return (
    error instanceof AuthenticationError &&
    error.details.code === AuthenticationErrorType.AUTHENTICATION_DISCONNECTED_ERROR
  )
}

/** The platform no longer knows who asks. */
export function disconnected(): AuthenticationError {
  return new AuthenticationError({
    message: 'not authenticated',
    code: AuthenticationErrorType.AUTHENTICATION_DISCONNECTED_ERROR,
  })
}
