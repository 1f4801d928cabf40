import { ErrorType, JexError, type ErrorDetails } from './JexError'

/** The platform token has expired. */
export class TvInitError extends JexError {
  constructor(details: ErrorDetails) {
    super(ErrorType.TVINIT, details)
  }
}
