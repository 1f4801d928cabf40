import { EngineError } from '@/lib/errors'
import { HttpFailure } from './HttpFailure'

/** The media engine's codes for a licence server that was not reached, or not in time. */
const SILENT = [6007, 1003]

/** Whether a request failed because no answer came. Nobody has refused it, so it can be tried again. */
export function isWithoutAnswer(error: unknown): boolean {
  if (error instanceof HttpFailure) return error.response === undefined
  if (error instanceof EngineError) return SILENT.includes(error.code) && error.data.status === undefined
  return error instanceof Error && error.cause !== undefined && isWithoutAnswer(error.cause)
}
