import type { Dirent } from 'node:fs'
import { access, lstat, mkdir, readdir, readFile, rm, rmdir, stat, unlink } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { isInUse } from '@/patiently'
import { appSettings } from '../appSettings'
import { inParts } from '../in-parts'
import { downloadFolderOf, settingsFolderOf } from './folders'
import { inFolder } from './in-folder'
import { jsonPieces, readPieces } from './json-pieces'
import { overwriteFile, removeHalfWritten, replaceFile } from './replace-file'

/**
 * The state files of a download, each with ".json" after its name. `leftovers` names folders that a move must clear;
 * `removed` says that the download goes as soon as its disk is back.
 */
const STATE_FILES = [
  'manifest',
  'status',
  'downloaded',
  'persistent',
  'data',
  'leftovers',
  'removed',
] as const
export type StateFile = (typeof STATE_FILES)[number]

/** Makes the folder when it is missing. */
export async function saveFile(
  folder: string,
  name: string,
  content: string | Iterable<string>,
): Promise<void> {
  await mkdir(folder, { recursive: true })
  await replaceFile(path.join(folder, name), content)
}

/** Writes one state file at once, without waiting for `DownloadsStorageController.sync`. */
export async function flushItem(id: string, name: StateFile, value: unknown): Promise<void> {
  await saveFile(settingsFolderOf(id), `${name}.json`, jsonPieces(value))
}

/** Like `flushItem`, for a short value when the disk is full. The file must exist. */
export async function flushItemInPlace(id: string, name: StateFile, value: unknown): Promise<void> {
  await overwriteFile(path.join(settingsFolderOf(id), `${name}.json`), JSON.stringify(value))
}

/** Deletes a killed process's half-written state, which can hold a licence's session and would stay for ever. */
export async function removeLeftovers(): Promise<void> {
  const { settingsFolder } = appSettings.getSettings()
  for (const id of await listFolders(settingsFolder)) {
    for (const name of STATE_FILES) await removeHalfWritten(path.join(settingsFolder, id, `${name}.json`))
  }
}

/** The content of a state file, or nothing when it is missing or damaged. Rejects only when the id is invalid. */
export async function readItem(id: string, name: StateFile): Promise<unknown> {
  const file = path.join(settingsFolderOf(id), `${name}.json`)
  try {
    // Another program may have written the file in another layout, which `readPieces` can't read.
    return await readPieces(file).catch(async () => JSON.parse(await readFile(file, 'utf8')) as unknown)
  } catch {
    return undefined
  }
}

export function exists(file: string): Promise<boolean> {
  return access(file).then(
    () => true,
    () => false,
  )
}

const EXISTS = 'Folder already exists'

/**
 * What stands in the way of a new download: a finding for its settings folder and one for its own folder, each empty
 * when that folder is free.
 */
export async function canCreateManifest(id: string, parent?: string): Promise<[string?, string?]> {
  const finding = async (folder: string) => {
    const entry = await stat(folder).catch(() => undefined)
    return entry?.isDirectory() ? EXISTS : undefined
  }
  return Promise.all([finding(settingsFolderOf(id)), finding(downloadFolderOf(id, parent))])
}

/** Files that are removed at the same time. */
const AT_ONCE = 16
const REMOVAL_RETRIES = 10
const REMOVAL_PAUSE = 500

/**
 * Removes a file, or a folder with everything below it; what does not exist counts as removed. A folder that another
 * program keeps filling, or holds something open in, is tried again for five seconds.
 */
export async function removeDir(target: string): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      const entry = await lstat(target).catch(() => undefined)
      return await (entry?.isDirectory() ? removeFolder(target) : rm(target, { force: true }))
    } catch (error) {
      const { code = '' } = error as NodeJS.ErrnoException
      if (!(code === 'ENOTEMPTY' || isInUse(error)) || attempt > REMOVAL_RETRIES) throw error
      console.log('ERROR', code, target, attempt)
      await wait(REMOVAL_PAUSE)
    }
  }
}

/** Removes links themselves, never what they lead to, not even when a link has just taken a folder's place. */
async function removeFolder(folder: string): Promise<void> {
  const remove = (entry: Dirent, place: string) => (entry.isDirectory() ? removeFolder(place) : unlink(place))
  await inFolder(folder, async (held) => {
    for await (const part of inParts(await readdir(held, { withFileTypes: true }), AT_ONCE)) {
      await Promise.all(part.map((entry) => remove(entry, path.join(held, entry.name))))
    }
  })
  await rmdir(folder)
}

/** Names of the folders in a folder, links followed; none when it is missing or no folder. */
export async function listFolders(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return []
    throw error
  })
  const areFolders = await Promise.all(
    names.map(async (name) => (await stat(path.join(folder, name))).isDirectory()),
  )
  return names.filter((_, i) => areFolders[i])
}

/** Bytes of all files below a folder; what cannot be measured, or has just vanished, counts nothing. */
export async function folderSize(folder: string): Promise<number> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const sizes = await Promise.all(
    entries.map((entry) => {
      const entryPath = path.join(folder, entry.name)
      return entry.isDirectory()
        ? folderSize(entryPath)
        : stat(entryPath).then(
            ({ size }) => size,
            () => 0,
          )
    }),
  )
  return sizes.reduce((sum, size) => sum + size, 0)
}
