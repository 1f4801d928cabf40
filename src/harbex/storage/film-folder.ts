/**
 * A film's own folder lies where others may write. They can give its name to a private folder, or have the folder above
 * lead to the application's own state. So nothing is written to it, moved from it or removed unless it is the film's.
 */
import { access, mkdir, readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { inFolder } from '@/in-folder'
import { removeDir } from '@/remove-dir'
import { exists } from './files'
import { downloadFolderOf, isEngineFolder, settingsFolderOf } from './folders'
import type { LinkSave, ManifestRecord } from './records'

/** What is known of a film whose folder is looked for: `manifest.json` as it was read. */
type Film = Partial<Pick<ManifestRecord, 'name' | 'files' | 'folder' | 'folderId'>>

/** A fragment that has not come whole. */
const PART = /^\.[\da-f]{16}\.part$/

/**
 * Makes a film's own folder, unless it is there, and nothing above it. Fails when that is away: a film that came in its
 * place would be hidden, or in the way, when it is back.
 */
export async function makeFilmFolder(id: string, film: Film, parent: string): Promise<void> {
  const folder = downloadFolderOf(id, parent)
  if (await exists(folder)) return
  await access(parent)
  // Without a code of the system's: should the folder have been deleted for good, the user must hear of it some time.
  if (await isAway(film, parent)) throw new Error(`${parent} is not the folder that the film was in`)
  await mkdir(folder)
}

/** Nothing when the folder is missing. */
export async function folderIdOf(folder: string): Promise<string | undefined> {
  return stat(folder, { bigint: true }).then(
    ({ ino }) => String(ino),
    () => undefined,
  )
}

/**
 * Whether a folder in which a film was can't be the one that stands there now. That can be the mount point of a disk, or
 * a folder that the application has made at its start.
 */
async function isAway({ folder, folderId }: Film, parent: string): Promise<boolean> {
  if (isEngineFolder(parent)) return false
  const found = await folderIdOf(parent)
  return found === undefined || (parent === folder && found !== (folderId ?? found))
}

/** Calls `work` with a path to the film's own folder, open. Fails when it is missing or another has its name. */
export function inFilmFolder<Result>(
  id: string,
  film: Film,
  parent: string,
  work: (held: string) => Promise<Result>,
): Promise<Result> {
  const folder = downloadFolderOf(id, parent)
  return inFolder(folder, async (held) => {
    if (await isOfFilm(id, film, held)) return work(held)
    throw Object.assign(new Error(`${folder} is not the film's`), { code: 'EEXIST' })
  })
}

/** Gives those of `parents` where the film may still be: their disk is away, or something else has its name there. */
export async function removeFilmFolders(id: string, film: Film, parents: string[]): Promise<string[]> {
  const left: string[] = []
  for (const parent of parents) {
    const folder = downloadFolderOf(id, parent)
    let isFound = false
    await removeDir(folder, undefined, async (held) => (isFound = await isOfFilm(id, film, held)))
    const isThere = isFound ? await exists(parent) : !(await isAway(film, parent))
    if (!isThere || (await exists(folder))) left.push(parent)
  }
  return left
}

/** The paths of a film's fragments in its own folder. */
export function fragmentsOf(id: string, { files = [] }: Film): string[] {
  return files.map(({ localUrl }) => pathInFilm(id, localUrl))
}

/** Recorded fragments with the paths that they have now: the film can have moved since. */
export function placedIn(parent: string | undefined, id: string, fragments: LinkSave[]): LinkSave[] {
  const folder = downloadFolderOf(id, parent)
  return fragments.map((each) => ({ ...each, localUrl: path.join(folder, pathInFilm(id, each.localUrl)) }))
}

function pathInFilm(id: string, localUrl: string): string {
  const own = path.sep + id + path.sep
  const recorded = path.normalize(String(localUrl))
  const start = recorded.indexOf(own)
  return start < 0 ? '' : recorded.slice(start + own.length)
}

/**
 * It holds the film's manifest. A start, a move or a removal that was killed half-way can have left none, but then there
 * is nothing else than the film's files either.
 */
async function isOfFilm(id: string, film: Film, held: string): Promise<boolean> {
  if (await isSame(held, settingsFolderOf(id))) return false
  const { name = '' } = film
  if (name && (await exists(path.join(held, name)))) return true
  const own = new Set(fragmentsOf(id, film).map((file) => file.split(path.sep)[0]))
  const entries = await readdir(held)
  return entries.every((entry) => own.has(entry) || PART.test(entry) || entry === `${name}.tmp`)
}

async function isSame(one: string, other: string): Promise<boolean> {
  const [a, b] = await Promise.all(
    [one, other].map((folder) => stat(folder, { bigint: true }).catch(() => undefined)),
  )
  return a !== undefined && a.ino === b?.ino && a.dev === b.dev
}
