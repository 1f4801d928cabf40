import type { Worker } from 'node:worker_threads'
import type { Order, Outcome } from './startWriter'
import { TransferFailure } from './TransferFailure'
import type { WritePiece } from './write-piece'

/** Milliseconds without a piece after which the thread ends, and gives its memory back. */
const IDLE_TIME = 30_000

/**
 * Has pieces of files written by a thread of their own. A slow disk then blocks nothing else, and one order for each
 * piece costs much less than separate calls to open, write, close and rename.
 */
export class PieceWriter {
  private thread: Worker | undefined
  private idle: NodeJS.Timeout | undefined
  private readonly waiting = new Map<number, (failure: Outcome['failure']) => void>()
  private last = 0

  constructor(private readonly startThread: () => Worker) {}

  /** Writes into a download's own folder. The blocks are empty afterwards: their memory goes to the thread. */
  readonly writeTo =
    (folder: string): WritePiece =>
    async ({ blocks, ...piece }) => {
      const order = { id: ++this.last, folder, ...piece, blocks: blocks.map(withOwnMemory) }
      const failure = await this.order(order)
      if (failure) throw new TransferFailure(failure.name, failure.retryKind, failure.cause)
    }

  private order(order: Order): Promise<Outcome['failure']> {
    clearTimeout(this.idle)
    this.thread ??= this.start()
    this.thread.ref()
    this.thread.postMessage(
      order,
      order.blocks.map(({ buffer }) => buffer),
    )
    return new Promise((resolve) => this.waiting.set(order.id, resolve))
  }

  private start(): Worker {
    const thread = this.startThread()
    thread.on('message', ({ id, failure }: Outcome) => this.settle(id, failure))
    thread.on('error', (error) => console.error('ERROR', error))
    thread.on('exit', () => {
      if (this.thread !== thread) return
      // The thread has ended unexpectedly. The next piece starts a new one.
      this.thread = undefined
      const name = 'FILE_WRITING_ERROR'
      for (const id of this.waiting.keys())
        this.settle(id, { name, retryKind: name, cause: 'The thread ended' })
    })
    return thread
  }

  private settle(id: number, failure: Outcome['failure']): void {
    this.waiting.get(id)?.(failure)
    this.waiting.delete(id)
    if (this.waiting.size > 0) return
    this.thread?.unref()
    this.idle = setTimeout(() => this.end(), IDLE_TIME).unref()
  }

  private end(): void {
    void this.thread?.terminate()
    this.thread = undefined
  }
}

/**
 * Copies a block whose memory others may still use: a block smaller than half the pool that the whole process shares
 * may lie in it, and behind a block that ends before its memory does the connection may keep data still to be read.
 */
function withOwnMemory(block: Uint8Array): Uint8Array<ArrayBuffer> {
  const { buffer, byteOffset, length } = block
  const isOwn = length >= Buffer.poolSize >>> 1 && byteOffset + length === buffer.byteLength
  return isOwn ? (block as Uint8Array<ArrayBuffer>) : new Uint8Array(block)
}
