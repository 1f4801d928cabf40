import { open, rename, stat, writeFile } from 'node:fs/promises'
import { patiently } from '@/patiently'
import { removeFile } from '@/remove-dir'

/**
 * Replaces a file in one step: after a kill, a full disk or a power cut it holds the old content or the new one, whole.
 * Writes of one file follow one another.
 */
export function replaceFile(file: string, content: string | Iterable<string>): Promise<void> {
  return inTurn(file, () => replace(file, content))
}

/**
 * Overwrites a file in place with a short text, for a full disk that has no room for a new file. Spaces fill the rest.
 */
export function overwriteFile(file: string, content: string): Promise<void> {
  return inTurn(file, async () => {
    const { size } = await stat(file)
    await writeFile(file, content.padEnd(size), { flag: 'r+' })
  })
}

/** Deletes the temporary file of a process that was killed while it wrote. */
export function removeHalfWritten(file: string): Promise<void> {
  return inTurn(file, () => removeFile(temporaryFor(file)))
}

const temporaryFor = (file: string) => `${file}.tmp`

/** The last write of each file that is being written. */
const writes = new Map<string, Promise<void>>()

async function inTurn(file: string, work: () => Promise<void>): Promise<void> {
  const earlier = writes.get(file) ?? Promise.resolve()
  const write = earlier.catch(() => undefined).then(work)
  writes.set(file, write)
  try {
    await write
  } finally {
    if (writes.get(file) === write) writes.delete(file)
  }
}

async function replace(file: string, content: string | Iterable<string>): Promise<void> {
  const temporary = temporaryFor(file)
  try {
    // Never write into a file that a killed process has left or somebody else has put there.
    await removeFile(temporary)
    const handle = await open(temporary, 'wx')
    try {
      // `writeFile` continues after a partial write, which is the first sign of a disk that has just run full.
      await writeFile(handle, content)
      await handle.sync()
    } finally {
      await handle.close()
    }
    await patiently(() => rename(temporary, file))
  } catch (error) {
    await removeFile(temporary)
    throw error
  }
}
