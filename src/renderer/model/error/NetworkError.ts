/*
 * Gives failures of the connection their own class, kind and code.
 */
import { ErrorType, JexError, type ErrorDetails } from './JexError'

export const NetworkErrorType = {
  NETWORK_ERROR_NO_INTERNET: 600,
} as const
export type NetworkErrorType = (typeof NetworkErrorType)[keyof typeof NetworkErrorType]

export class NetworkError extends JexError {
  /**
   * `declare` narrows the type without creating a field; a real one could overwrite what the
   * parent's constructor has set.
   */
  declare readonly details: ErrorDetails<NetworkErrorType>

  constructor(details: ErrorDetails<NetworkErrorType>) {
    super(ErrorType.NETWORK, details)
  }
}
