/**
 * Removal in places where others may write. What Node.js itself has for it finds a folder's content by the folder's
 * name, and empties whatever somebody has meanwhile put a link to in its place: `rm` does so even for a single file,
 * when it finds a folder there at its second look.
 */
import { readdirSync, rmdirSync, unlinkSync } from 'node:fs'
import { lstat, readdir, rmdir, unlink } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { inFolder, inFolderSync } from './in-folder'
import { isInUse } from './patiently'

/** Files that are removed at the same time. */
const AT_ONCE = 16
/** Milliseconds between two tries. */
const PAUSE = 500
/** What a removal meets where another program changes the folder at the same time. */
const CHANGED = ['ENOENT', 'ENOTEMPTY', 'ENOTDIR', 'EISDIR']

/**
 * Removes a file, or a folder with everything below it; what does not exist counts as removed. Of links only they
 * themselves go. A folder that another program keeps changing, or holds something open in, is tried again, for five
 * seconds unless `retries` says otherwise. `mayGo` gets a path to the open folder, and can say that it stays.
 */
export async function removeDir(
  target: string,
  retries = 10,
  mayGo?: (held: string) => Promise<boolean>,
): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      const entry = await lstat(target).catch(() => undefined)
      return await (entry?.isDirectory() ? removeFolder(target, mayGo) : removeFile(target))
    } catch (error) {
      const { code = '' } = error as NodeJS.ErrnoException
      if (!(CHANGED.includes(code) || isInUse(error)) || attempt > retries) throw error
      console.log('ERROR', code, target, attempt)
      await wait(PAUSE)
    }
  }
}

/** Removes a file or a link, and never a folder. What does not exist counts as removed. */
export async function removeFile(file: string): Promise<void> {
  await unlink(file).catch(unlessMissing)
}

export function removeFileSync(file: string): void {
  try {
    unlinkSync(file)
  } catch (error) {
    unlessMissing(error)
  }
}

/** Also where what should be the folder above is none. */
function unlessMissing(error: unknown): void {
  const { code = '' } = error as NodeJS.ErrnoException
  if (!['ENOENT', 'ENOTDIR'].includes(code)) throw error
}

async function removeFolder(folder: string, mayGo?: (held: string) => Promise<boolean>): Promise<void> {
  const isEmpty = await inFolder(folder, async (held) => {
    if (mayGo && !(await mayGo(held))) return false
    const entries = (await readdir(held, { withFileTypes: true })).values()
    const removeNext = async () => {
      for (const entry of entries) {
        const place = join(held, entry.name)
        await (entry.isDirectory() ? removeFolder(place) : removeFile(place))
      }
    }
    // `held` may lead to another folder once this one is closed: wait for all, even if one fails.
    const removals = await Promise.allSettled(Array.from({ length: AT_ONCE }, removeNext))
    const failure = removals.find((removal) => removal.status === 'rejected')
    if (failure) throw failure.reason
    return true
  })
  if (isEmpty) await rmdir(folder)
}

/** Removes a folder while the process ends. */
export function removeDirSync(folder: string): void {
  inFolderSync(folder, (held) => {
    for (const entry of readdirSync(held, { withFileTypes: true })) {
      const place = join(held, entry.name)
      if (entry.isDirectory()) removeDirSync(place)
      else unlinkSync(place)
    }
  })
  rmdirSync(folder)
}
