import { access, mkdir, readdir, readFile, stat } from 'node:fs/promises'
import path from 'node:path'
import { appSettings } from '../appSettings'
import { downloadFolderOf, settingsFolderOf } from './folders'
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

/**
 * Names of the folders in a folder, links followed; none when it is missing or no folder. What has just vanished, or is a
 * link to nowhere, hides none of the others.
 */
export async function listFolders(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return []
    throw error
  })
  const areFolders = await Promise.all(
    names.map(async (name) => (await stat(path.join(folder, name)).catch(() => undefined))?.isDirectory()),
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
