import { open, rename, rm, writeFile } from 'node:fs/promises'
import { patiently } from './patiently'

/** The last write of each file that is being replaced. */
const writes = new Map<string, Promise<void>>()

/**
 * Replaces a file in one step: killed, out of space or out of power, it holds the old content or the new one, whole.
 * Writes of one file follow one another.
 */
export async function replaceFile(file: string, content: string | Iterable<string>): Promise<void> {
  const earlier = writes.get(file) ?? Promise.resolve()
  const write = earlier.catch(() => undefined).then(() => replace(file, content))
  writes.set(file, write)
  try {
    await write
  } finally {
    if (writes.get(file) === write) writes.delete(file)
  }
}

async function replace(file: string, content: string | Iterable<string>): Promise<void> {
  const temporary = `${file}.tmp`
  try {
    const handle = await open(temporary, 'w')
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
