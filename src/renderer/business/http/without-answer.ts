import { EngineError } from '@/lib/errors'
import { HttpFailure } from './HttpFailure'

/** Of the media engine: the licence server was not reached, or not in time. */
const SILENT = [6007, 1003]

/** Whether something failed because nobody has answered: nothing was refused, and it can be asked for again. */
export function isWithoutAnswer(error: unknown): boolean {
  if (error instanceof HttpFailure) return error.response === undefined
  if (error instanceof EngineError) return SILENT.includes(error.code) && error.data.status === undefined
  return error instanceof Error && error.cause !== undefined && isWithoutAnswer(error.cause)
}
