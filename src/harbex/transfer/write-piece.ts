import { closeSync, mkdirSync, openSync, renameSync, writevSync } from 'node:fs'
import { dirname } from 'node:path'
import { patiently } from '../storage/patiently'
import { TransferFailure } from './TransferFailure'

/** Some bytes of a file on their way to the disk. */
export interface Piece {
  path: string
  /** Where in the file they belong. At 0 the file begins anew. */
  place: number
  blocks: Uint8Array[]
  /** What the file is called from now on, when this piece makes it whole. */
  wholeName?: string
}

/** Rejects with a `TransferFailure`. */
export type WritePiece = (piece: Piece) => Promise<void>

/** Stands still for a slow disk: for threads that have nothing else to do. */
export const writePiece: WritePiece = async ({ path, place, blocks, wholeName }) => {
  const file = openFile(path, place > 0 ? 'r+' : 'w')
  try {
    try {
      writeAll(file, blocks, place)
    } finally {
      // A network disk may only now say that it has no room.
      closeSync(file)
    }
  } catch (cause) {
    throw new TransferFailure('FILE_WRITING_ERROR', 'FILE_WRITING_ERROR', cause)
  }
  if (!wholeName) return
  await patiently(async () => renameSync(path, wholeName)).catch((cause: unknown) => {
    throw new TransferFailure('FILE_CREATING_ERROR', undefined, cause)
  })
}

/** Makes the folder only when it turns out to be missing: thousands of fragments share one. */
function openFile(path: string, flags: string): number {
  try {
    return openSync(path, flags)
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code === 'ENOENT') makeFolder(dirname(path))
  }
  try {
    return openSync(path, flags)
  } catch (cause) {
    throw new TransferFailure('FILE_CREATING_ERROR', 'FILE_CREATING_ERROR', cause)
  }
}

function makeFolder(path: string): void {
  try {
    mkdirSync(path, { recursive: true })
  } catch (cause) {
    throw new TransferFailure((cause as Error).message, undefined, cause)
  }
}

/** A disk that is just running full takes a part and refuses the rest. */
function writeAll(file: number, blocks: Uint8Array[], place: number): void {
  const length = lengthOf(blocks)
  for (let done = 0; done < length;) {
    const rest = done > 0 ? [Buffer.concat(blocks).subarray(done)] : blocks
    done += writevSync(file, rest, place + done)
  }
}

export const lengthOf = (blocks: Uint8Array[]) => blocks.reduce((sum, block) => sum + block.length, 0)
