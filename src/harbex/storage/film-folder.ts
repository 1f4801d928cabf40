/**
 * A film's own folder lies where others may write. They can give its name to a private folder, or have the folder above
 * lead to the application's own state. So nothing is written to it, moved from it or removed unless it is the film's.
 */
import { mkdir, opendir, stat } from 'node:fs/promises'
import path from 'node:path'
import { inFolder } from '@/in-folder'
import { removeDir } from '@/remove-dir'
import { exists } from './files'
import { downloadFolderOf, isEngineFolder, settingsFolderOf } from './folders'
import type { LinkSave, ManifestRecord } from './records'

/** What is known of a film whose folder is looked for: `manifest.json` as it was read. */
type Film = Partial<Pick<ManifestRecord, 'name' | 'files' | 'folder' | 'disk'>>

/** A fragment that has not come whole. */
const PART = /^\.[\da-f]{16}\.part$/
/** What file managers and macOS leave in any folder. */
const OF_SYSTEM = /^(\._.+|\.DS_Store|\.directory|desktop\.ini|Thumbs\.db)$/i

/**
 * Makes a film's own folder, unless it is there, and nothing above it. Fails when that is away: a film that came in its
 * place would be hidden, or in the way, when it is back.
 */
export async function makeFilmFolder(id: string, film: Film, parent: string): Promise<void> {
  const folder = downloadFolderOf(id, parent)
  if (await exists(folder)) return
  if (await isAway(film, parent)) throw Object.assign(new Error(`${parent} is away`), { code: 'ENOENT' })
  await mkdir(folder)
}

/**
 * Where the disk that holds a folder is mounted, or linked to. Fails when the folder is missing. Says more than the
 * number of the disk or of the folder, which can be another one after each mount.
 */
export async function diskOf(folder: string): Promise<string> {
  const above = path.dirname(folder)
  const { dev } = await stat(folder)
  const isMount = above === folder || (await stat(above).catch(() => undefined))?.dev !== dev
  return isMount ? folder : diskOf(above)
}

/**
 * Whether a folder in which a film was is missing, or only the mount point of its disk is there: then the folder lies on
 * the disk above. Any other disk in the place of the film's has come to stay.
 */
async function isAway({ folder, disk = '' }: Film, parent: string): Promise<boolean> {
  if (isEngineFolder(parent)) return false
  const found = await diskOf(parent).catch(() => undefined)
  // Both are on the way to the same folder: the longer path is the lower one.
  return found === undefined || (parent === folder && disk.length > found.length)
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

/** False when the film may still be there: its disk is away, or something else has its name. */
export async function removeFilmFolder(id: string, film: Film, parent: string): Promise<boolean> {
  const folder = downloadFolderOf(id, parent)
  let isFound = false
  await removeDir(folder, undefined, async (held) => (isFound = await isOfFilm(id, film, held)))
  const isThere = isFound ? await exists(parent) : !(await isAway(film, parent))
  return isThere && !(await exists(folder))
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
 * It holds the film's manifest, or one of its fragments. A start, a move or a removal that was killed half-way can have
 * left none, but then there is nothing else either.
 */
async function isOfFilm(id: string, film: Film, held: string): Promise<boolean> {
  if (await isSame(held, settingsFolderOf(id))) return false
  if (await isCleared(held)) return true
  const { name = '' } = film
  for (const file of [name, `${name}.tmp`, ...fragmentsOf(id, film)]) {
    if (file && (await exists(path.join(held, file)))) return true
  }
  return false
}

/** Whether a folder and those in it hold nothing but unfinished fragments, and what systems leave in any folder. */
async function isCleared(held: string): Promise<boolean> {
  // Entry by entry: a private folder can be large, and its first file tells.
  for await (const entry of await opendir(held)) {
    const isNothing = entry.isDirectory()
      ? await inFolder(path.join(held, entry.name), isCleared)
      : PART.test(entry.name) || OF_SYSTEM.test(entry.name)
    if (!isNothing) return false
  }
  return true
}

async function isSame(one: string, other: string): Promise<boolean> {
  const [a, b] = await Promise.all(
    [one, other].map((folder) => stat(folder, { bigint: true }).catch(() => undefined)),
  )
  return a !== undefined && a.ino === b?.ino && a.dev === b.dev
}
