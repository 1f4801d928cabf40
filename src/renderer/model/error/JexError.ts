import { withoutSecrets } from './without-secrets'

export const ErrorType = {
  INTERNAL: 'INTERNAL',
  NETWORK: 'NETWORK',
  AUTHENTICATION: 'AUTHENTICATION',
  DOWNLOAD: 'DOWNLOAD',
  /** The video platform. */
  VYK: 'VYK',
  MAINTENANCE: 'MAINTENANCE',
  TVINIT: 'TVINIT',
} as const
export type ErrorType = (typeof ErrorType)[keyof typeof ErrorType]

export interface ErrorDetails<Code = number | string> {
  message?: string
  /** A code of the application's tables, or one of the platform or of the sign-on service. */
  code?: Code
  httpStatus?: number
  /** The HTTP answer that was the failure. */
  response?: { status: number; data?: unknown }
  /** The platform's own code, from the answer's body. */
  apiCode?: number
}

/**
 * A failure that callers tell apart by class and code. They also choose the text for the user by these: the message is
 * never shown.
 */
export class JexError extends Error {
  readonly type: ErrorType

  constructor(
    type: ErrorType | '' | undefined,
    readonly details: ErrorDetails,
    options?: ErrorOptions,
  ) {
    super(details.message, options)
    this.type = type || ErrorType.INTERNAL
  }

  toJSON(): { type: ErrorType; details: ErrorDetails } {
    return { type: this.type, details: withoutSecrets(this.details) }
  }
}
