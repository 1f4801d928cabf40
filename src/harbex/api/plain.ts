import { LibraryFailure } from '../LibraryFailure'
import { codes } from './downloads/codes'
import type { LibraryError } from '../translation'

/** What a window may receive of a value. Of an error only message and code: no stack, no server's answer. */
export function toPlain(value: unknown): unknown {
  if (value instanceof LibraryFailure) return toErrorRecord(value)
  if (value instanceof Error) {
    const code: unknown = 'code' in value ? value.code : undefined
    return { message: value.message, ...(typeof code === 'string' && { code }) }
  }
  if (value === undefined) return undefined
  try {
    return JSON.parse(JSON.stringify(value) ?? 'null') as unknown
  } catch {
    return String(value)
  }
}

/** The record that a window receives of a failure; its cause becomes the `details`. */
export function toErrorRecord(failure: unknown): LibraryError {
  if (failure instanceof LibraryFailure) {
    return { ...failure.record, ...(failure.cause !== undefined && { details: toPlain(failure.cause) }) }
  }
  return { code: codes.GENERAL, msg: 'Internal Error', details: toPlain(failure) }
}
