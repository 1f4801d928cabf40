import { HttpFailure } from './HttpFailure'

/** Whether a request failed because no answer came. */
export function isWithoutAnswer(error: unknown): boolean {
  if (error instanceof HttpFailure) return error.response === undefined
  return error instanceof Error && error.cause !== undefined && isWithoutAnswer(error.cause)
}
