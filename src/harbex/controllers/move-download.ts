import { constants, copyFile, link, lstat, mkdir, open, readdir, realpath, rm } from 'node:fs/promises'
import path from 'node:path'
import { inParts } from '../in-parts'
import { removeDir } from '../storage/files'
import { inFolder, withFile } from '../storage/in-folder'

/** Files that are copied at the same time. */
const AT_ONCE = 16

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
  const isNew = await mkdir(destination, { recursive: true })
  try {
    await copyFolder(source, destination)
  } catch (error) {
    // Of a film that is too large for a disk nothing stays there.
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
    // Nothing is written any more when this fails.
    const copies = await Promise.allSettled(
      part.map(({ name }) => copy(path.join(from, name), path.join(to, name))),
    )
    const failure = copies.find(({ status }) => status === 'rejected')
    if (failure) throw (failure as PromiseRejectedResult).reason
  }
}

/** On the same disk a file gets a second name, which takes no room. A copy is on its disk when this resolves. */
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
