/** One request for one address, written into one file. */
import { open, type FileHandle } from 'node:fs/promises'
import type { HttpAnswer, HttpClient, HttpRequest } from '../platform'
import { NetworkFailure } from './NetworkFailure'
import { TransferFailure } from './TransferFailure'

export interface Attempt {
  http: HttpClient
  address: string
  request: HttpRequest
  path: string
  /** "w" begins the file anew, "a" goes on where it ends. */
  flags: 'w' | 'a'
  onAnswer?(answer: HttpAnswer): void
  /** Hears the length of every block once it is written. */
  onBlock(length: number): void
}

/** Resolves when the answer's whole body is in the file. Rejects with a `TransferFailure`. */
export async function attempt({ path, flags, ...exchange }: Attempt): Promise<void> {
  const file = await open(path, flags).catch((cause: unknown) => {
    throw new TransferFailure('FILE_CREATING_ERROR', 'FILE_CREATING_ERROR', cause)
  })
  try {
    await receive(file, exchange)
  } finally {
    await file.close().catch(() => undefined)
  }
}

async function receive(
  file: FileHandle,
  { http, address, request, onAnswer, onBlock }: Omit<Attempt, 'path' | 'flags'>,
): Promise<void> {
  const answer = await http.request(address, request).catch(lineFailure)
  if (answer.status >= 400) {
    answer.body.destroy()
    throw new TransferFailure('CHUNK_ERROR', 'INTERNET', new Error(`status ${answer.status}`))
  }
  onAnswer?.(answer)
  // Only a body whose blocks count is a fragment: 200 and 206.
  const counts = answer.status === 200 || answer.status === 206
  const blocks = answer.body[Symbol.asyncIterator]() as AsyncIterator<Buffer>
  try {
    for (;;) {
      const next = await blocks.next().catch(lineFailure)
      if (next.done) return
      await write(file, next.value)
      if (counts) onBlock(next.value.length)
    }
  } finally {
    answer.body.destroy()
  }
}

async function write(file: FileHandle, block: Buffer): Promise<void> {
  try {
    for (let written = 0; written < block.length;) {
      written += (await file.write(block, written)).bytesWritten
    }
  } catch (cause) {
    throw new TransferFailure('FILE_WRITING_ERROR', 'FILE_WRITING_ERROR', cause)
  }
}

function lineFailure(cause: unknown): never {
  if (!(cause instanceof NetworkFailure) || cause.isFinal) throw cause
  const timedOut = ['ETIMEDOUT', 'ESOCKETTIMEDOUT', 'ENOTFOUND'].includes(cause.code)
  throw new TransferFailure(timedOut ? 'TIMEOUT' : 'CHUNK_ERROR', 'INTERNET', cause)
}
