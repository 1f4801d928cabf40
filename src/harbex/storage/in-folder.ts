/**
 * Others may write where films lie: in a folder common to a family, on a shared disk. A link that one of them puts in
 * the place of a film's folder, or below it, would lead to files that only the user may read, change or delete. All
 * that is done there is therefore done in an open folder, which stays the same whatever becomes of its name.
 */
import { closeSync, constants, existsSync, lstatSync, mkdirSync, openSync, type Stats } from 'node:fs'
import { lstat, open, type FileHandle } from 'node:fs/promises'
import path from 'node:path'

/** Here Linux names what is open. On other systems a folder is looked at right before it is used. */
const OPEN_FILES = '/proc/self/fd'
const hasOpenFiles = process.platform === 'linux' && existsSync(OPEN_FILES)
const FOLDER = constants.O_DIRECTORY | constants.O_NOFOLLOW
/** Who waits for a pipe that nobody fills, waits for ever. */
const FILE = constants.O_RDONLY | constants.O_NOFOLLOW | constants.O_NONBLOCK

/**
 * Does something in a folder, and hands it the name to use. The folders above may be reached by links, which are the
 * user's own affair; fails when the folder itself is one.
 */
export async function inFolder<Result>(
  folder: string,
  work: (held: string) => Promise<Result>,
): Promise<Result> {
  if (!hasOpenFiles) {
    refuseLink(folder, await lstat(folder))
    return work(folder)
  }
  const handle = await open(folder, FOLDER)
  try {
    return await work(`${OPEN_FILES}/${handle.fd}`)
  } finally {
    await handle.close()
  }
}

/** The same for threads that may stand still. Makes the folder when it is missing. */
export function inFolderSync<Result>(folder: string, work: (held: string) => Result): Result {
  if (!hasOpenFiles) {
    const stats = lstatSync(folder, { throwIfNoEntry: false })
    if (stats) refuseLink(folder, stats)
    else mkdirSync(folder, { recursive: true })
    return work(folder)
  }
  const handle = openOrMake(folder)
  try {
    return work(`${OPEN_FILES}/${handle}`)
  } finally {
    closeSync(handle)
  }
}

/**
 * Does something with a file somewhere below a folder, and hands it the name to use. Fails when the folder, or one
 * between it and the file, is a link. `enter` is one of the two above.
 */
export function reach<Result>(
  enter: (folder: string, work: (held: string) => Result) => Result,
  folder: string,
  file: string,
  work: (place: string) => Result,
): Result {
  const [name = '', ...rest] = path.relative(folder, file).split(path.sep)
  return enter(folder, (held) => {
    const place = path.join(held, name)
    return rest.length > 0 ? reach(enter, place, path.join(place, ...rest), work) : work(place)
  })
}

/** Opens a file to read it, and hands the name by which it can be copied. Fails for whatever else has its name. */
export async function withFile<Result>(
  place: string,
  work: (file: FileHandle, held: string) => Promise<Result>,
): Promise<Result> {
  if (!(await lstat(place)).isFile()) throw new Error(`${place} is no file of its own`)
  const file = await open(place, FILE)
  try {
    return await work(file, hasOpenFiles ? `${OPEN_FILES}/${file.fd}` : place)
  } finally {
    await file.close()
  }
}

/** The junctions of Windows count as links, too. */
function refuseLink(folder: string, stats: Stats): void {
  if (stats.isDirectory()) return
  throw Object.assign(new Error(`${folder} is no folder of its own`), { code: 'ENOTDIR' })
}

function openOrMake(folder: string): number {
  try {
    return openSync(folder, FOLDER)
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code !== 'ENOENT') throw failure
  }
  mkdirSync(folder, { recursive: true })
  return openSync(folder, FOLDER)
}
