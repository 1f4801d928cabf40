import { open, rename, rm, stat, writeFile } from 'node:fs/promises'
import { patiently } from '@/patiently'

/**
 * Replaces a file in one step: killed, out of space or out of power, it holds the old content or the new one, whole.
 * Writes of one file follow one another.
 */
export function replaceFile(file: string, content: string | Iterable<string>): Promise<void> {
  return inTurn(file, () => replace(file, content))
}

/**
 * Writes a short text over a file where it lies: on a full disk that is the only room left for it. Spaces make up for
 * what it is shorter.
 */
export function overwriteFile(file: string, content: string): Promise<void> {
  return inTurn(file, async () => {
    const { size } = await stat(file)
    await writeFile(file, content.padEnd(size), { flag: 'r+' })
  })
}

/** Deletes what a killed process has left of its write of a file. */
export function removeHalfWritten(file: string): Promise<void> {
  return inTurn(file, () => rm(temporaryFor(file), { force: true }))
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
    // What a killed process has left there, or somebody else put there, is not written to.
    await rm(temporary, { force: true })
    const handle = await open(temporary, 'wx')
    try {
      // Goes on after a short write, which is how a disk that has just run full answers first.
      await writeFile(handle, content)
      await handle.sync()
    } finally {
      await handle.close()
    }
    await patiently(() => rename(temporary, file))
  } catch (error) {
    await rm(temporary, { force: true })
    throw error
  }
}
