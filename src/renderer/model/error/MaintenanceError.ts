import { ErrorType, JexError, type ErrorDetails } from './JexError'

/** The platform announced in an answer, failed or not, that it is on maintenance. */
export class MaintenanceError extends JexError {
  constructor(details: ErrorDetails) {
    super(ErrorType.MAINTENANCE, details)
  }
}
