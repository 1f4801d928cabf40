import { cp, mkdir, realpath, stat } from 'node:fs/promises'
import path from 'node:path'
import { removeDir } from '../storage/files'

/**
 * Moves a download's own folder. `record` says where the files lie from now on; the old ones go last, so that whatever
 * fails in between leaves a whole film behind.
 */
export async function moveDownload(
  source: string,
  destination: string,
  record: () => Promise<void>,
): Promise<void> {
  const parent = path.dirname(destination)
  await mkdir(parent, { recursive: true })
  // One folder can be named in several ways: by links, or in other letters.
  if (await isSame(source, destination)) return
  const inside = path.relative(await realpath(source), await realpath(parent))
  if (!inside.startsWith('..') && !path.isAbsolute(inside)) {
    throw new Error(`${destination} lies in the folder that is to be moved`)
  }
  await cp(source, destination, { recursive: true, force: true })
  await record()
  await removeDir(source)
}

async function isSame(one: string, other: string): Promise<boolean> {
  const [a, b] = await Promise.all(
    [one, other].map((folder) => stat(folder, { bigint: true }).catch(() => null)),
  )
  return a?.ino === b?.ino && a?.dev === b?.dev && a !== null
}
