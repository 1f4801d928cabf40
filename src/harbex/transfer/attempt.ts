/** One request for one address, written into one file. */
import type { HttpAnswer, HttpClient, HttpRequest } from '../platform'
import { NetworkFailure } from './NetworkFailure'
import type { Passage } from './Passage'
import { HttpStatusFailure, TransferFailure } from './TransferFailure'
import { withoutQueries } from '../without-queries'
import { lengthOf, type WritePiece } from './write-piece'

export interface Attempt {
  http: HttpClient
  write: WritePiece
  address: string
  request: HttpRequest & { signal: AbortSignal }
  passage: Passage
  path: string
  /** What the file is called once it is whole. */
  wholeName: string
  /** Called when the answer has come to its end, with the number of bytes that the file has then. */
  isWhole(length: number): boolean
  /** Where in the file the answer's body belongs. At 0 the file begins anew. */
  placeOf(answer: HttpAnswer): number
  /** Called with the number of bytes written, some hundred thousand at a time. */
  onWritten(length: number): void
}

/** Bytes that gather before they are written: fewer steps for the disk, and still little memory. */
const WRITE_SIZE = 256 * 1024

/** Milliseconds that the line may be gone before an attempt has failed. */
const OUTAGE = 120_000

/** The status that a network's sign-in page should have. */
const SIGN_IN_REQUIRED = 511

/** Resolves when the answer's whole body is in the file. Rejects with a `TransferFailure`. */
export async function attempt(options: Attempt): Promise<void> {
  const { http, write, address, request, passage, path, wholeName, isWhole, placeOf, onWritten } = options
  const ask = () => http.request(address, { outage: OUTAGE, ...request })
  const answer = await firstAnswer(ask, passage).catch(lineFailure)
  const { status, headers, body } = answer
  try {
    if (status >= 400) throw new HttpStatusFailure(status)
    // A web page in place of the film: the network asks the user to sign in.
    if (/^text\/html/i.test(String(headers['content-type']))) throw new HttpStatusFailure(SIGN_IN_REQUIRED)
    // Other statuses bring no fragment: their bytes are not counted, so the caller finds the size wrong.
    const counts = status === 200 || status === 206
    let place = placeOf(answer)
    passage.receive(body)
    for (let hasEnded = false; !hasEnded;) {
      const blocks = await body.read(WRITE_SIZE).catch(lineFailure)
      hasEnded = body.hasEnded
      const length = lengthOf(blocks)
      const isLast = hasEnded && isWhole(counts ? place + length : 0)
      await write({ path, place, blocks, ...(isLast && { wholeName }) })
      if (counts) onWritten(length)
      place += length
    }
  } catch (failure) {
    // The next attempt may mend it, and nobody else would tell.
    const reason = String((failure as Error).cause ?? failure)
    if (!request.signal.aborted) console.log(`ERROR (${withoutQueries(address)}) :`, reason)
    throw failure
  } finally {
    body.drop()
  }
}

/** Asks once more whenever somebody has waited too long. A slow host loses nothing by that: its first answer counts. */
export function firstAnswer(ask: () => Promise<HttpAnswer>, passage: Passage): Promise<HttpAnswer> {
  return new Promise((resolve, reject) => {
    let open = 0
    let isAnswered = false
    let askedAt = 0
    const askAgain = () => {
      open++
      askedAt = performance.now()
      ask().then(
        (answer) => {
          if (isAnswered) answer.body.drop()
          isAnswered = true
          resolve(answer)
        },
        (failure: Error) => {
          if (--open === 0) reject(failure)
        },
      )
    }
    askAgain()
    passage.expect(() => askedAt, askAgain)
  })
}

function lineFailure(cause: unknown): never {
  if (!(cause instanceof NetworkFailure) || cause.isFinal) throw cause
  const timedOut = ['ETIMEDOUT', 'ESOCKETTIMEDOUT', 'ENOTFOUND'].includes(cause.code)
  throw new TransferFailure(timedOut ? 'TIMEOUT' : 'CHUNK_ERROR', 'INTERNET', cause)
}
