/**
 * Removal in places where others may write. The recursive removal of Node.js finds a folder's content by the folder's
 * name, and empties whatever somebody has meanwhile put a link to in its place.
 */
import { readdirSync, rmdirSync, unlinkSync } from 'node:fs'
import { lstat, readdir, rm, rmdir, unlink } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { inFolder, inFolderSync } from './in-folder'
import { isInUse } from './patiently'

/** Files that are removed at the same time. */
const AT_ONCE = 16
/** Milliseconds between two tries. */
const PAUSE = 500

/**
 * Removes a file, or a folder with everything below it; what does not exist counts as removed. Of links only they
 * themselves go. A folder that another program keeps filling, or holds something open in, is tried again, for five
 * seconds unless `retries` says otherwise.
 */
export async function removeDir(target: string, retries = 10): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      const entry = await lstat(target).catch(() => undefined)
      return await (entry?.isDirectory() ? removeFolder(target) : rm(target, { force: true }))
    } catch (error) {
      const { code = '' } = error as NodeJS.ErrnoException
      if (!(code === 'ENOTEMPTY' || isInUse(error)) || attempt > retries) throw error
      console.log('ERROR', code, target, attempt)
      await wait(PAUSE)
    }
  }
}

async function removeFolder(folder: string): Promise<void> {
  await inFolder(folder, async (held) => {
    const entries = (await readdir(held, { withFileTypes: true })).values()
    const removeNext = async () => {
      for (const entry of entries) {
        const place = join(held, entry.name)
        await (entry.isDirectory() ? removeFolder(place) : unlink(place))
      }
    }
    // `held` may lead to another folder once this one is closed: wait for all, even if one fails.
    const removals = await Promise.allSettled(Array.from({ length: AT_ONCE }, removeNext))
    const failure = removals.find((removal) => removal.status === 'rejected')
    if (failure) throw failure.reason
  })
  await rmdir(folder)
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
