/**
 * Other users may write where films lie: in a family's common folder, on a shared disk. If one of them put a link in
 * the place of a film's folder, or below it, the application would read, change or delete files that only its own user
 * may touch. So it works through an open folder, which stays the same whatever happens to its name.
 */
import { closeSync, constants, existsSync, lstatSync, mkdirSync, openSync, type Stats } from 'node:fs'
import { lstat, open, type FileHandle } from 'node:fs/promises'
import path from 'node:path'

/** Where Linux has a path for each open file. On other systems a folder is checked right before it is used. */
const OPEN_FILES = '/proc/self/fd'
const hasOpenFiles = process.platform === 'linux' && existsSync(OPEN_FILES)
const FOLDER = constants.O_DIRECTORY | constants.O_NOFOLLOW
/** `O_NONBLOCK`, because opening a pipe that nobody writes to would wait for ever. */
const FILE = constants.O_RDONLY | constants.O_NOFOLLOW | constants.O_NONBLOCK

/**
 * Calls `work` with a path to the open folder. Fails when the folder itself is a link; links above it are the user's
 * own affair.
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

/**
 * Like `inFolder`, for threads that may block. With `makes` a missing folder is made, but nothing above it: that can be
 * a disk that is away.
 */
export function inFolderSync<Result>(folder: string, work: (held: string) => Result, makes = false): Result {
  if (!hasOpenFiles) {
    if (makes && !lstatSync(folder, { throwIfNoEntry: false })) mkdirSync(folder)
    refuseLink(folder, lstatSync(folder))
    return work(folder)
  }
  const handle = openFolder(folder, makes)
  try {
    return work(`${OPEN_FILES}/${handle}`)
  } finally {
    closeSync(handle)
  }
}

/**
 * Calls `work` with a path to a file somewhere below a folder. Fails when the folder, or one between it and the file,
 * is a link. `enter` is `inFolder` or `inFolderSync`.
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

/** Opens a plain file to read it, and calls `work` with it and a path to copy it from. Fails for anything else. */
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

function openFolder(folder: string, makes: boolean): number {
  try {
    return openSync(folder, FOLDER)
  } catch (failure) {
    if (!makes || (failure as NodeJS.ErrnoException).code !== 'ENOENT') throw failure
  }
  mkdirSync(folder)
  return openSync(folder, FOLDER)
}
