/**
 * A file that takes some room on the disk, and is deleted when the disk is full. The pages' databases open only where
 * something can still be written, and without them the user would not find the films that he could delete.
 */
import { randomBytes } from 'node:crypto'
import { existsSync, statfsSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { removeFile, removeFileSync } from '@/remove-dir'

const RESERVE_BYTES = 4_000_000

const pathIn = (folder: string) => join(folder, 'reserve')

function freeBytes(folder: string): number {
  try {
    const { bavail, bsize } = statfsSync(folder)
    return bavail * bsize
  } catch {
    return Infinity
  }
}

/** Tells whether the disk is full, and then deletes the reserve. Call it before anything is written. */
export function releaseReserve(folder: string): boolean {
  const isFull = freeBytes(folder) < RESERVE_BYTES
  if (isFull) removeFileSync(pathIn(folder))
  return isFull
}

/** Writes the reserve, unless the disk is nearly full already. */
export async function keepReserve(folder: string): Promise<void> {
  const path = pathIn(folder)
  if (existsSync(path) || freeBytes(folder) < 10 * RESERVE_BYTES) return
  // Random bytes, which no file system can store in less.
  await writeFile(path, randomBytes(RESERVE_BYTES)).catch(() => removeFile(path))
}
