/** One request for one address, written into one file. */
import { mkdir, open, type FileHandle } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { HttpAnswer, HttpClient, HttpRequest } from '../platform'
import { NetworkFailure } from './NetworkFailure'
import { HttpStatusFailure, TransferFailure } from './TransferFailure'

export interface Attempt {
  http: HttpClient
  address: string
  request: HttpRequest
  path: string
  /** "w" begins the file anew, "r+" keeps what it has. */
  flags: 'w' | 'r+'
  /** Where in the file the answer's body belongs. At 0 nothing is kept after all. */
  placeOf(answer: HttpAnswer): number
  /** Hears how many bytes were written, some hundred thousand at a time. */
  onWritten(length: number): void
}

/** Bytes that gather before they are written: fewer steps for the disk, and still little memory. */
const WRITE_SIZE = 256 * 1024

/** Milliseconds that the line may be gone before an attempt has failed. */
const OUTAGE = 120_000

/** Resolves when the answer's whole body is in the file. Rejects with a `TransferFailure`. */
export async function attempt({ path, flags, ...exchange }: Attempt): Promise<void> {
  const file = await openFile(path, flags)
  try {
    await receive(file, flags === 'r+', exchange)
  } finally {
    await file.close().catch(() => undefined)
  }
}

/** Makes the folder only when it turns out to be missing: thousands of fragments share one. */
async function openFile(path: string, flags: string): Promise<FileHandle> {
  try {
    return await open(path, flags)
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code === 'ENOENT') await mkdir(dirname(path), { recursive: true })
  }
  return open(path, flags).catch((cause: unknown) => {
    throw new TransferFailure('FILE_CREATING_ERROR', 'FILE_CREATING_ERROR', cause)
  })
}

async function receive(
  file: FileHandle,
  isBegun: boolean,
  { http, address, request, placeOf, onWritten }: Omit<Attempt, 'path' | 'flags'>,
): Promise<void> {
  const answer = await http.request(address, { outage: OUTAGE, ...request }).catch(lineFailure)
  let blocks: Buffer[] = []
  let length = 0
  try {
    if (answer.status >= 400) throw new HttpStatusFailure(answer.status)
    let place = placeOf(answer)
    if (isBegun && place === 0) await file.truncate().catch(writingFailure)
    // Only a body whose bytes count is a fragment: 200 and 206.
    const counts = answer.status === 200 || answer.status === 206
    const write = async () => {
      await writeAll(file, blocks, length, place)
      if (counts) onWritten(length)
      place += length
      blocks = []
      length = 0
    }

    const body = answer.body[Symbol.asyncIterator]() as AsyncIterator<Buffer>
    for (;;) {
      const next = await body.next().catch(async (failure: unknown) => {
        // A bad line may never bring more at a time than what has gathered here.
        await write()
        return lineFailure(failure)
      })
      if (next.done) return await write()
      blocks.push(next.value)
      length += next.value.length
      if (length >= WRITE_SIZE) await write()
    }
  } finally {
    answer.body.destroy()
  }
}

/** A disk that is just running full takes a part and refuses the rest. */
async function writeAll(file: FileHandle, blocks: Buffer[], length: number, place: number): Promise<void> {
  try {
    for (let left = length; left > 0;) {
      const { bytesWritten } = await file.writev(blocks, place + length - left)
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
