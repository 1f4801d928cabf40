/** Facts about the user's disks and folders, for the pages and for the folder chooser. */
import { mkdir, mkdtemp, readdir, rmdir, stat, statfs } from 'node:fs/promises'
import { userInfo } from 'node:os'
import { basename, dirname, isAbsolute, join, parse, resolve } from 'node:path'
import { patiently } from '@/patiently'
import type { FolderCreation, FolderListing, FolderPlace, FolderRefusal } from '../page/ui/types'
import { inTime } from './in-time'
import { askPowerShell } from './power-shell'

const onWindows = process.platform === 'win32'

export interface DiskUsage {
  /** The drive or the mount point. */
  diskPath: string
  /** Bytes that the user can still fill. */
  free: number
  size: number
}

/** Space of the disk that holds a path; a path that doesn't exist yet counts by its nearest existing parent. */
export async function diskUsage(path: string): Promise<DiskUsage> {
  refuseRelative(path)
  const folder = await nearestExisting(resolve(path))
  const { bsize, blocks, bavail } = await statfs(folder)
  return { diskPath: await diskOf(folder), free: bavail * bsize, size: blocks * bsize }
}

export const exists = (path: string): Promise<boolean> =>
  stat(path).then(
    () => true,
    () => false,
  )

/**
 * Whether the user may create folders in this one. Creates one to find out, since Windows and macOS also refuse for
 * reasons other than rights.
 */
export async function canWrite(path: string): Promise<boolean> {
  try {
    const folder = await mkdtemp(join(path, '.test-'))
    // Only an empty folder: where others may write, one of them can have put a full one in its place.
    await patiently(() => rmdir(folder))
    return true
  } catch (error) {
    return ['ENOSPC', 'EDQUOT'].includes(codeOf(error))
  }
}

/** Creates a folder with its parents; one that exists already is fine. */
export async function createFolder(path: string): Promise<void> {
  refuseRelative(path)
  const parent = dirname(path)
  // Not with `recursive`: `mkdir` then never returns in a folder that takes no new ones, such as /proc.
  // The top of a drive is its own parent, also when there is no such drive.
  if (parent !== path && !(await exists(parent))) await createFolder(parent)
  const found = await stat(path).catch(() => undefined)
  if (!found?.isDirectory()) await mkdir(path)
}

/** What the folder chooser shows of a folder: the folders in it that are not hidden. */
export async function listFolder(path: string): Promise<FolderListing> {
  if (!isAbsolute(path)) return { path, refusal: 'relative' }
  const folder = resolve(path)
  const parent = dirname(folder) === folder ? undefined : dirname(folder)
  try {
    const entries = await readdir(folder, { withFileTypes: true })
    const shown = entries.filter(({ name }) => !isHidden(name))
    const areFolders = await Promise.all(
      shown.map(async (entry) => {
        const found = entry.isSymbolicLink() ? await soon(join(folder, entry.name), stat) : entry
        return found?.isDirectory() ?? false
      }),
    )
    const byName = new Intl.Collator(undefined, { numeric: true })
    const folders = shown
      .filter((_, place) => areFolders[place])
      .map(({ name }) => ({ name, path: join(folder, name) }))
      .sort((one, other) => byName.compare(one.name, other.name))
    return { path: folder, parent, folders }
  } catch (error) {
    return { path: folder, parent, refusal: listingRefusals[codeOf(error)] ?? 'failed' }
  }
}

/** Creates the folder that the user names in the chooser. */
export async function createFolderIn(parent: string, name: string): Promise<FolderCreation> {
  if (!isAbsolute(parent)) return { refusal: 'failed' }
  // A hidden folder would be gone from the chooser as soon as it is made.
  const isName = name !== '' && name === basename(name) && !isHidden(name)
  if (!isName || (onWindows && noNameOnWindows.test(name))) return { refusal: 'bad-name' }
  const path = join(parent, name)
  try {
    await mkdir(path)
    return { path }
  } catch (error) {
    return { refusal: creationRefusals[codeOf(error)] ?? 'failed' }
  }
}

/** Where the folder chooser can begin: the user's own folder, his videos, and the disks. */
export async function folderPlaces(home: string, videos: string): Promise<FolderPlace[]> {
  const [hasVideos, disks] = await Promise.all([
    soon(videos, stat),
    onWindows ? drives(home) : mountedDisks(),
  ])
  return [
    { kind: 'home', path: home },
    ...(hasVideos ? [{ kind: 'videos', path: videos } as const] : []),
    ...disks,
  ]
}

const listingRefusals: Record<string, FolderRefusal> = {
  ENOENT: 'missing',
  ENOTDIR: 'not-a-folder',
  EACCES: 'refused',
  EPERM: 'refused',
}

const creationRefusals: Record<string, Extract<FolderCreation, { refusal: string }>['refusal']> = {
  EEXIST: 'exists',
  EINVAL: 'bad-name',
  ENAMETOOLONG: 'bad-name',
  EACCES: 'refused',
  EPERM: 'refused',
  EROFS: 'refused',
}

/** Names that Windows refuses. Node.js creates some of them, but no other program can open such a folder. */
const noNameOnWindows = /[<>:"|?*]|.{256}|[. ]$|^(con|prn|aux|nul|com\d|lpt\d)(\.|$)/i

const codeOf = (error: unknown): string => (error as NodeJS.ErrnoException).code ?? ''

const isMissing = (error: unknown): boolean => ['ENOENT', 'ENOTDIR'].includes(codeOf(error))

function refuseRelative(path: string): void {
  if (!isAbsolute(path)) throw new Error(`Not an absolute path: ${path}`)
}

/** Windows marks its own folders at the top of a disk with a dollar sign. */
const isHidden = (name: string): boolean => name.startsWith('.') || (onWindows && name.startsWith('$'))

/** Nothing where the path is missing or its disk does not answer: that must not hide the other folders and disks. */
const soon = <Answer>(path: string, ask: (path: string) => Promise<Answer>): Promise<Answer | undefined> =>
  inTime(path, () => ask(path)).catch(() => undefined)

async function nearestExisting(path: string): Promise<string> {
  try {
    await stat(path)
    return path
  } catch (error) {
    if (!isMissing(error) || dirname(path) === path) throw error
    return nearestExisting(dirname(path))
  }
}

/** The highest folder above a path that lies on the same disk. */
async function diskOf(path: string): Promise<string> {
  if (onWindows) return parse(path).root
  const parent = dirname(path)
  if (parent === path || (await stat(parent)).dev !== (await stat(path)).dev) return path
  return diskOf(parent)
}

/** Asks Windows for the list: trying each drive would mean waiting for a network drive that has gone. */
async function drives(home: string): Promise<FolderPlace[]> {
  const list = await askPowerShell('[Environment]::GetLogicalDrives()', process.env).catch(() => '')
  return (list || parse(home).root)
    .split(/\s+/)
    .map((path) => ({ kind: 'disk', path, name: `Disque ${path.slice(0, 2)}` }))
}

/** The system's disk, and the ones mounted where users find them. */
async function mountedDisks(): Promise<FolderPlace[]> {
  const user = userInfo().username
  const folders = ['/Volumes', '/media', `/media/${user}`, `/run/media/${user}`, '/mnt']
  const found = await Promise.all(folders.map(mountPointsIn))
  return [{ kind: 'disk', path: '/', name: 'Disque système' }, ...found.flat()]
}

async function mountPointsIn(folder: string): Promise<FolderPlace[]> {
  const listing = await listFolder(folder)
  if ('refusal' in listing) return []
  const disks = await Promise.all(listing.folders.map(({ path }) => soon(path, diskOf)))
  return listing.folders
    .filter(({ path }, place) => disks[place] === path)
    .map(({ name, path }) => ({ kind: 'disk', path, name }))
}
