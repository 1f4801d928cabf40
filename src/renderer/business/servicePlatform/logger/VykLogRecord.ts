/** An error as the platform's log takes it. A field without a value is left out. */
import { HttpFailure } from '@/renderer/business/http/HttpFailure'
import { JexError } from '@/renderer/model/error/JexError'
import { withoutSecrets } from '@/renderer/model/error/without-secrets'
import { refusalOf } from '../platform-refusal'

/** What the caller of `VykLoggerService` says of the error. */
export interface VykLogRecord {
  /** The platform's code, or one of the reporter's own. */
  errorCode?: string | number
  detail?: string
  message?: string
  /** Further details as JSON. */
  data?: string
  /** The HTTP status of the platform's answer. */
  status?: number
  /** The address of the request that failed. */
  urlOnError?: string
}

/** The record of a failed request: the platform's own words when it gave any. */
export function failureRecord(failure: unknown, urlOnError: string): VykLogRecord {
  const response = failure instanceof JexError ? failure.details.response : undefined
  if (!response?.data) return { errorCode: 'VYK_ERROR', data: failureText(failure), urlOnError }
  const { code, description, message } = refusalOf(response.data)
  return {
    errorCode: code,
    detail: description,
    message,
    data: JSON.stringify(withoutSecrets(response.data)),
    status: response.status,
    urlOnError,
  }
}

/** The failure as JSON: `JexError` and `HttpFailure` leave out headers and tokens, other errors all but the message. */
export function failureText(failure: unknown): string {
  const isPlain = failure instanceof Error && !(failure instanceof JexError || failure instanceof HttpFailure)
  return JSON.stringify(isPlain ? { message: failure.message } : failure)
}

/**
 * Splits a text that is too long for one field into `data0`, `data1` and so on, at the record's end. A piece also ends
 * at each line break, which is left out.
 */
export function splitPropertyIfNeeded(record: Record<string, unknown>, name: string, longest: number): void {
  const text = record[name]
  if (typeof text !== 'string' || text.length <= longest) return
  delete record[name]
  const pieces = text.match(new RegExp(`.{1,${longest}}`, 'g')) ?? []
  pieces.forEach((piece, place) => (record[name + place] = piece))
}
