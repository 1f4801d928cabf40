import { access, constants, copyFile, link, lstat, mkdir, open, readdir, realpath } from 'node:fs/promises'
import path from 'node:path'
import { inFolder, withFile } from '@/in-folder'
import { removeFile } from '@/remove-dir'
import { inParts } from '../in-parts'
import { flushItem, readItem } from '../storage/files'
import { inFilmFolder, makeFilmFolder, removeFilmFolder } from '../storage/film-folder'
import { downloadFolderOf, settingsFolderOf } from '../storage/folders'
import { readManifestRecord } from '../storage/read-state'

/** Files that are copied at the same time. */
const AT_ONCE = 16

/**
 * Moves a download's own folder into another parent folder. `record` stores the new place. A failure or a kill at any
 * step leaves a whole film where the state says, and `clearUpMove` deletes what lies in the other place.
 */
export async function moveDownload(id: string, to: string, record: () => Promise<void>): Promise<void> {
  const film = await readManifestRecord(id)
  const from = film?.folder
  if (!from) throw new Error('Nobody knows where the files are')
  const [source, destination] = [downloadFolderOf(id, from), downloadFolderOf(id, to)]
  await access(to)
  // Source and destination can be one folder under two names: through a link, or in upper and lower case.
  if (await isSame(source, destination)) return
  const inside = path.relative(await realPathOf(source), await realPathOf(to))
  if (!inside.startsWith('..') && !path.isAbsolute(inside)) {
    throw new Error(`${destination} lies in the folder that is to be moved`)
  }
  const earlier = await leftoversOf(id)
  await flushItem(id, 'leftovers', [...earlier, to])
  try {
    await inFilmFolder(id, film, from, async (held) => {
      await makeFilmFolder(id, film, to)
      await inFilmFolder(id, film, to, (other) => copyEntries(held, other))
    })
    // From now on both places have the whole film.
    await flushItem(id, 'leftovers', [...earlier, from, to])
    await record()
  } finally {
    await clearUpMove(id).catch((failure: unknown) => console.error('ERROR', failure))
  }
}

/** Deletes what moves have left where the download is not. What can't be deleted now is tried again by the next call. */
export async function clearUpMove(id: string): Promise<void> {
  const film = await readManifestRecord(id)
  if (!film?.folder) return
  const current = downloadFolderOf(id, film.folder)
  const left: string[] = []
  for (const parent of await leftoversOf(id)) {
    const folder = downloadFolderOf(id, parent)
    if (folder === current || (await isSame(folder, current))) continue
    const isGone = await removeFilmFolder(id, film, parent).catch((failure: unknown) => {
      console.error('ERROR', failure)
      return false
    })
    if (!isGone) left.push(parent)
  }
  if (left.length > 0) await flushItem(id, 'leftovers', left)
  else await removeFile(path.join(settingsFolderOf(id), 'leftovers.json'))
}

/** The folders in which a move may have left the download's own one. */
export async function leftoversOf(id: string): Promise<string[]> {
  const parents = await readItem(id, 'leftovers')
  return Array.isArray(parents) ? parents.map(String) : []
}

async function copyEntries(from: string, to: string): Promise<void> {
  const entries = await readdir(from, { withFileTypes: true })
  const folders = entries.filter((entry) => entry.isDirectory())
  for (const { name } of folders) {
    await mkdir(path.join(to, name), { recursive: true })
    await inFolder(path.join(from, name), (source) =>
      inFolder(path.join(to, name), (destination) => copyEntries(source, destination)),
    )
  }
  const files = entries.filter((entry) => entry.isFile())
  for await (const part of inParts(files, AT_ONCE)) {
    // Wait for all copies even if one fails: the folder that they write to is deleted then.
    const copies = await Promise.allSettled(
      part.map(({ name }) => copy(path.join(from, name), path.join(to, name))),
    )
    const failure = copies.find(({ status }) => status === 'rejected')
    if (failure) throw (failure as PromiseRejectedResult).reason
  }
}

/** On the same disk a hard link is made, which takes no room. A copy is on its disk when this resolves. */
async function copy(file: string, place: string): Promise<void> {
  await removeFile(place)
  const isLinked = await link(file, place).then(
    () => true,
    () => false,
  )
  if (isLinked) return
  await withFile(file, (_, held) => copyFile(held, place, constants.COPYFILE_EXCL))
  const written = await open(place, 'r+')
  await written.sync().finally(() => written.close())
}

/** The path itself where the system knows no other, as Windows on disks that a program provides. */
const realPathOf = (folder: string) => realpath(folder).catch(() => folder)

async function isSame(one: string, other: string): Promise<boolean> {
  const [a, b] = await Promise.all(
    [one, other].map((folder) => lstat(folder, { bigint: true }).catch(() => null)),
  )
  return a?.ino === b?.ino && a?.dev === b?.dev && a !== null
}
