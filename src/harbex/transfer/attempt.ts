/** One request for one address, written into one file. */
import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { HttpAnswer, HttpClient, HttpRequest } from '../platform'
import { NetworkFailure } from './NetworkFailure'
import { close, open, writev } from './quick-files'
import { HttpStatusFailure, TransferFailure } from './TransferFailure'

export interface Attempt {
  http: HttpClient
  address: string
  request: HttpRequest
  path: string
  /** Where in the file the answer's body belongs. At 0 the file begins anew. */
  placeOf(answer: HttpAnswer): number
  /** Hears how many bytes were written, some hundred thousand at a time. */
  onWritten(length: number): void
}

/** Bytes that gather before they are written: fewer steps for the disk, and still little memory. */
const WRITE_SIZE = 256 * 1024

/** Milliseconds that the line may be gone before an attempt has failed. */
const OUTAGE = 120_000

/** Resolves when the answer's whole body is in the file. Rejects with a `TransferFailure`. */
export async function attempt({ http, address, request, path, placeOf, onWritten }: Attempt): Promise<void> {
  const answer = await http.request(address, { outage: OUTAGE, ...request }).catch(lineFailure)
  try {
    if (answer.status >= 400) throw new HttpStatusFailure(answer.status)
    const place = placeOf(answer)
    const file = await openFile(path, place > 0 ? 'r+' : 'w')
    try {
      await writeBody(file, place, answer, onWritten)
    } finally {
      // A network disk may only now say that it has no room.
      await close(file).catch(writingFailure)
    }
  } finally {
    answer.body.drop()
  }
}

/** Makes the folder only when it turns out to be missing: thousands of fragments share one. */
async function openFile(path: string, flags: string): Promise<number> {
  try {
    return await open(path, flags)
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code === 'ENOENT') await mkdir(dirname(path), { recursive: true })
  }
  return open(path, flags).catch((cause: unknown) => {
    throw new TransferFailure('FILE_CREATING_ERROR', 'FILE_CREATING_ERROR', cause)
  })
}

async function writeBody(
  file: number,
  place: number,
  { status, body }: HttpAnswer,
  onWritten: Attempt['onWritten'],
): Promise<void> {
  // Only a body whose bytes count is a fragment.
  const counts = status === 200 || status === 206
  for (;;) {
    const blocks = await body.read(WRITE_SIZE).catch(lineFailure)
    if (blocks.length === 0) return
    const length = blocks.reduce((sum, block) => sum + block.length, 0)
    await writeAll(file, blocks, length, place)
    if (counts) onWritten(length)
    place += length
  }
}

/** A disk that is just running full takes a part and refuses the rest. */
async function writeAll(file: number, blocks: Buffer[], length: number, place: number): Promise<void> {
  try {
    for (let left = length; left > 0;) {
      const { bytesWritten } = await writev(file, blocks, place + length - left)
      left -= bytesWritten
      if (left > 0) blocks = [Buffer.concat(blocks).subarray(bytesWritten)]
    }
  } catch (cause) {
    writingFailure(cause)
  }
}

function writingFailure(cause: unknown): never {
  throw new TransferFailure('FILE_WRITING_ERROR', 'FILE_WRITING_ERROR', cause)
}

function lineFailure(cause: unknown): never {
  if (!(cause instanceof NetworkFailure) || cause.isFinal) throw cause
  const timedOut = ['ETIMEDOUT', 'ESOCKETTIMEDOUT', 'ENOTFOUND'].includes(cause.code)
  throw new TransferFailure(timedOut ? 'TIMEOUT' : 'CHUNK_ERROR', 'INTERNET', cause)
}
