/** When a part of a file can be asked for, and when an answer is that part. */
import type { HttpAnswer } from '../platform'
import { TransferFailure } from './TransferFailure'

export interface Part {
  /** First and last byte, both included; without a last one all the rest. */
  start: number
  end?: number
  /** Bytes of the whole file. */
  size: number
  /** Of the file that the part must belong to. */
  version: string
}

/** A host announces parts of its files, but does not give them. */
export class NoParts extends Error {}

/** Tells a file from every other that its address gave before. Nothing where the host has no such mark. */
export function versionOf({
  etag,
  'last-modified': changed,
  date,
}: HttpAnswer['headers']): string | undefined {
  // A weak one, which begins with W/, only means that the file serves the same purpose.
  if (typeof etag === 'string' && etag.startsWith('"')) return etag
  // A file can change again within the second in which it was sent.
  const isPast = Date.parse(String(changed)) < Date.parse(String(date))
  return isPast ? String(changed) : undefined
}

/** The headers that ask for a part. A host that has another file by now sends all of it. */
export const askFor = ({ start, end, version }: Part) => ({
  range: `bytes=${start}-${end ?? ''}`,
  'if-range': version,
})

export function isPart({ status, headers }: HttpAnswer, { start, end, size, version }: Part): boolean {
  const last = end ?? size - 1
  const length = last - start + 1
  return (
    status === 206 &&
    headers['content-range'] === `bytes ${start}-${last}/${size}` &&
    // Some hosts announce the part, and send all of the file.
    Number(headers['content-length'] ?? length) === length &&
    versionOf(headers) === version
  )
}

/**
 * Whether a request that has brought so many bytes may have failed because it asked for a part. A wrong size always says
 * so; other failures only if nothing has come, and silence never.
 */
export function isRefusal(failure: unknown, received: number): boolean {
  if (!(failure instanceof TransferFailure)) return false
  const { message, retryKind } = failure
  return (
    retryKind === 'CHUNK_SIZE_ERROR' || (received === 0 && retryKind !== undefined && message !== 'TIMEOUT')
  )
}
