import { closeSync, constants, lstatSync, openSync, renameSync, unlinkSync, writevSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { inFolderSync, reach } from '@/in-folder'
import { patiently } from '@/patiently'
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

/**
 * `folder` is the download's own: nothing in it may be a link. Blocks while the disk is slow, so it needs a thread that
 * has nothing else to do.
 */
export async function writePiece(folder: string, { path, place, blocks, wholeName }: Piece): Promise<void> {
  const file = openPart(folder, path, place)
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
  const name = (part: string) => renameSync(part, join(dirname(part), basename(wholeName)))
  await patiently(async () => reach(inFolderSync, folder, path, name)).catch((cause: unknown) => {
    throw new TransferFailure('FILE_CREATING_ERROR', undefined, cause)
  })
}

function openPart(folder: string, path: string, place: number): number {
  try {
    // The film's own folder is there since its start. Where it is gone, the film has gone with it, or its whole disk.
    const enter = <Result>(each: string, work: (held: string) => Result) =>
      inFolderSync(each, work, each !== folder)
    return reach(enter, folder, path, (part) => {
      const found = lstatSync(part, { throwIfNoEntry: false })
      if (place > 0) {
        // A disk that was pulled out can come back without what was written last.
        if (!found || found.size < place) throw new Error(`The first ${place} bytes of ${part} are gone`)
        return openSync(part, constants.O_WRONLY | constants.O_NOFOLLOW)
      }
      // Never write into a file that a killed run has left or somebody else has put there.
      if (found) unlinkSync(part)
      return openSync(part, 'wx')
    })
  } catch (cause) {
    const { syscall, message } = cause as NodeJS.ErrnoException
    if (syscall === 'mkdir') throw new TransferFailure(message, undefined, cause)
    throw new TransferFailure('FILE_CREATING_ERROR', 'FILE_CREATING_ERROR', cause)
  }
}

/** Repeats partial writes: a disk that is running full takes a part first, and refuses the rest. */
function writeAll(file: number, blocks: Uint8Array[], place: number): void {
  const length = lengthOf(blocks)
  for (let done = 0; done < length;) {
    const rest = done > 0 ? [Buffer.concat(blocks).subarray(done)] : blocks
    done += writevSync(file, rest, place + done)
  }
}

export const lengthOf = (blocks: Uint8Array[]) => blocks.reduce((sum, block) => sum + block.length, 0)
