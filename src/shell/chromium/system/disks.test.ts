/*
 * Tries the folder functions on real files, in a temporary folder that is made before each test
 * and removed after it. Only `mkdtemp` is wrapped, so that a test can act between the moment
 * `canWrite` creates its trial folder and the moment it removes it. Refusals by mode mean nothing
 * to root, so those checks go through `asOrdinaryUser`.
 */
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import type * as Fs from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { canWrite, createFolder, createFolderIn, diskUsage, folderPlaces, listFolder } from './disks'

/** What another user does as soon as a folder appears. */
const other = vi.hoisted(() => ({ onFolder: undefined as ((path: string) => void) | undefined }))
// Vitest moves this call above the imports, which is why `other` has to be hoisted as well.
vi.mock('node:fs/promises', async (original) => {
  const fs = await original<typeof Fs>()
  const mkdtemp = async (prefix: string) => {
    const path = await fs.mkdtemp(prefix)
    other.onFolder?.(path)
    return path
  }
  return { ...fs, mkdtemp }
})

let folder: string
beforeEach(() => (folder = mkdtempSync(join(tmpdir(), 'disks-'))))
afterEach(() => rmSync(folder, { recursive: true }))

test('measures the disk of a folder that does not exist yet', async () => {
  // Both last parts are missing, so the search climbs two steps and measures the disk of `folder`
  // itself.
  const usage = await diskUsage(join(folder, 'not', 'yet'))
  expect(folder.startsWith(usage.diskPath)).toBe(true)
  expect(usage.free).toBeGreaterThan(0)
  expect(usage.size).toBeGreaterThanOrEqual(usage.free)
  await expect(diskUsage('not/absolute')).rejects.toThrow('absolute')
})

test('lists the folders that a user sees, in the order of their names', async () => {
  for (const name of ['Saison 10', 'Saison 2', 'été', '.hidden']) mkdirSync(join(folder, name))
  writeFileSync(join(folder, 'film.mp4'), '')
  symlinkSync(join(folder, 'été'), join(folder, 'lien'), 'junction')
  // The target is never made, so `stat` fails on this link and the listing leaves it out.
  symlinkSync(join(folder, 'gone'), join(folder, 'perdu'), 'junction')

  // Written as a template because `join` would already resolve the "..", which `listFolder` has to
  // do here.
  const listing = await listFolder(`${folder}/été/..`)
  expect(listing).toMatchObject({ path: folder, parent: tmpdir() })
  // Numbers compare by value, so 2 comes before 10, and "été" sorts as an e, before "lien". A
  // refusal would give false here and fail the test.
  expect('folders' in listing && listing.folders.map(({ name }) => name)).toEqual([
    'été',
    'lien',
    'Saison 2',
    'Saison 10',
  ])
  expect(await listFolder(join(folder, 'film.mp4'))).toMatchObject({ refusal: 'not-a-folder' })
  expect(await listFolder(join(folder, 'gone'))).toMatchObject({ refusal: 'missing', parent: folder })
  expect(await listFolder('gone')).toMatchObject({ refusal: 'relative' })
})

test('creates a folder only inside the one that is shown', async () => {
  expect(await createFolderIn(folder, 'Films')).toEqual({ path: join(folder, 'Films') })
  expect(await createFolderIn(folder, 'Films')).toEqual({ refusal: 'exists' })
  const onWindows = process.platform === 'win32' ? ['Films.', 'nul', 'Con.films', 'a:b'] : []
  // ".." equals its own base name and is caught only because it begins with a dot. The 300 letters
  // pass the name check outside Windows, where `mkdir` itself refuses them with ENAMETOOLONG.
  for (const name of ['', '..', '../Films 2', 'a/b', 'x'.repeat(300), ...onWindows]) {
    expect(await createFolderIn(folder, name)).toEqual({ refusal: 'bad-name' })
  }
})

test('creates a folder with its parents, and gives up where none can be made', async () => {
  await createFolder(join(folder, 'Films', '2027'))
  await createFolder(join(folder, 'Films', '2027'))
  expect(await createFolderIn(folder, 'Films')).toEqual({ refusal: 'exists' })
  // /proc exists but takes no new folders, so creating /proc/films fails at once instead of
  // climbing further.
  const nowhere = { linux: '/proc/films/2027', win32: 'Q:\\films\\2027' }[process.platform as string]
  if (nowhere) await expect(createFolder(nowhere)).rejects.toThrow('ENOENT')
})

test('begins with the folders that exist and the disks', async () => {
  // "Vidéos" is never created, so its place drops out and a disk directly follows the home folder.
  const places = await folderPlaces(folder, join(folder, 'Vidéos'))
  expect(places.map(({ kind }) => kind).slice(0, 2)).toEqual(['home', 'disk'])
})

test('tells a missing folder from one that refuses', async () => {
  // A link to itself refuses everybody, the administrator too.
  symlinkSync(join(folder, 'loop'), join(folder, 'loop'), 'junction')
  const answers = await Promise.all(['.', 'gone', 'loop'].map((name) => canWrite(join(folder, name))))
  expect(answers).toEqual([true, false, false])
  expect(readdirSync(folder)).toEqual(['loop'])

  // Windows closes no folder by its mode.
  if (process.platform === 'win32') return
  const closed = join(folder, 'closed')
  mkdirSync(closed, { mode: 0 })
  expect(await asOrdinaryUser(() => canWrite(closed))).toBe(false)
  expect(await asOrdinaryUser(() => listFolder(closed))).toMatchObject({ refusal: 'refused' })
  expect(await asOrdinaryUser(() => createFolderIn(closed, 'Films'))).toEqual({ refusal: 'refused' })
  // Nobody but the administrator removes a closed folder with what lies around it.
  chmodSync(closed, 0o700)
})

test('whether a folder takes others is found out without removing anything of anybody', async () => {
  // The letter makes `rmdir` fail, where a recursive removal would delete it along with the
  // folder.
  other.onFolder = (path) => writeFileSync(join(path, 'letter'), '')
  await canWrite(folder)
  other.onFolder = undefined
  expect(readdirSync(folder, { recursive: true })).toContainEqual(expect.stringMatching(/letter$/))
})

/** The administrator may open every folder, so tests that run as root do this work as an ordinary user. */
async function asOrdinaryUser<Result>(work: () => Promise<Result>): Promise<Result> {
  if (process.geteuid?.() !== 0) return work()
  // `mkdtempSync` opens the folder to its owner alone. Without this, the ordinary user would be
  // stopped here and never reach the closed folder inside.
  chmodSync(folder, 0o755)
  // Changes only the effective user of the whole process: the real one stays root, which allows
  // the way back.
  process.seteuid?.(65_534)
  try {
    // Without `await`, `finally` would bring root back while the work is still running.
    return await work()
  } finally {
    process.seteuid?.(0)
  }
}
