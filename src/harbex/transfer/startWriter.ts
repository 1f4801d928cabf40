/** The thread that writes what the process downloads. */
import { parentPort } from 'node:worker_threads'
import type { RetryKind, TransferFailure } from './TransferFailure'
import { writePiece, type Piece } from './write-piece'

export interface Order extends Piece {
  id: number
  /** The download's own folder. */
  folder: string
  blocks: Uint8Array<ArrayBuffer>[]
}

export interface Outcome {
  id: number
  failure?: { name: string; retryKind: RetryKind | undefined; cause: string }
}

parentPort?.on('message', async ({ id, folder, ...piece }: Order) => {
  const failure = await writePiece(folder, piece).then(() => undefined, describe)
  const outcome: Outcome = { id, ...(failure && { failure }) }
  // Gives the blocks' memory back to the main process: this thread would free it only much later.
  parentPort?.postMessage(
    outcome,
    piece.blocks.map(({ buffer }) => buffer),
  )
})

function describe(failure: unknown): Outcome['failure'] {
  const { message, retryKind, cause } = failure as TransferFailure
  return { name: message, retryKind, cause: String(cause) }
}
