import { constants, copyFile, link, lstat, mkdir, open, readdir, realpath, rm } from 'node:fs/promises'
import path from 'node:path'
import { inParts } from '../in-parts'
import { removeDir } from '../storage/files'
import { inFolder, withFile } from '../storage/in-folder'

/** Files that are copied at the same time. */
const AT_ONCE = 16

/**
 * Moves a download's own folder. `record` stores the new place. The old files are deleted last, so that a failure at
 * any step leaves a whole film behind.
 */
export async function moveDownload(
  source: string,
  destination: string,
  record: () => Promise<void>,
): Promise<void> {
  const parent = path.dirname(destination)
  await mkdir(parent, { recursive: true })
  // Source and destination can be one folder under two names: through a link, or in upper and lower case.
  if (await isSame(source, destination)) return
  const inside = path.relative(await realpath(source), await realpath(parent))
  if (!inside.startsWith('..') && !path.isAbsolute(inside)) {
    throw new Error(`${destination} lies in the folder that is to be moved`)
  }
  const isNew = await mkdir(destination, { recursive: true })
  try {
    await copyFolder(source, destination)
  } catch (error) {
    // If the film is too large for the disk, its copied part must not stay there.
    if (isNew) await removeDir(destination)
    throw error
  }
  await record()
  await removeDir(source)
}

async function copyFolder(source: string, destination: string): Promise<void> {
  await mkdir(destination, { recursive: true })
  await inFolder(source, (from) => inFolder(destination, (to) => copyEntries(from, to)))
}

async function copyEntries(from: string, to: string): Promise<void> {
  const entries = await readdir(from, { withFileTypes: true })
  const folders = entries.filter((entry) => entry.isDirectory())
  for (const { name } of folders) await copyFolder(path.join(from, name), path.join(to, name))
  const files = entries.filter((entry) => entry.isFile())
  for await (const part of inParts(files, AT_ONCE)) {
    // Wait for all copies even if one fails: `moveDownload` then deletes the folder that they write to.
    const copies = await Promise.allSettled(
      part.map(({ name }) => copy(path.join(from, name), path.join(to, name))),
    )
    const failure = copies.find(({ status }) => status === 'rejected')
    if (failure) throw (failure as PromiseRejectedResult).reason
  }
}

/** On the same disk a hard link is made, which takes no room. A copy is on its disk when this resolves. */
async function copy(file: string, place: string): Promise<void> {
  await rm(place, { force: true })
  const isLinked = await link(file, place).then(
    () => true,
    () => false,
  )
  if (isLinked) return
  await withFile(file, (_, held) => copyFile(held, place, constants.COPYFILE_EXCL))
  const written = await open(place, 'r+')
  await written.sync().finally(() => written.close())
}

async function isSame(one: string, other: string): Promise<boolean> {
  const [a, b] = await Promise.all(
    [one, other].map((folder) => lstat(folder, { bigint: true }).catch(() => null)),
  )
  return a?.ino === b?.ino && a?.dev === b?.dev && a !== null
}
