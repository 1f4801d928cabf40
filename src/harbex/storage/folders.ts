import path from 'node:path'
import { appSettings } from '../appSettings'

/**
 * Whether an id can name a download's folders: one plain folder name. Every id from outside must be checked before it
 * becomes part of a path: otherwise a request for ".." would reach the folder above.
 */
export function isDownloadId(id: unknown): id is string {
  return typeof id === 'string' && /^[^/\\:\0]+$/.test(id) && !/^[. ]+$/.test(id)
}

function requireDownloadId(id: string): string {
  if (!isDownloadId(id)) throw new Error('manifestId is missing')
  return id
}

/** Holds the download's state files and its manifest as first downloaded. Throws for what is no download's id. */
export function settingsFolderOf(id: string): string {
  return path.join(appSettings.getSettings().settingsFolder, requireDownloadId(id))
}

/** The manifest that the player gets. Where the fragments lie others may write, and could have the player call anybody. */
export function localManifestOf(id: string): string {
  return path.join(settingsFolderOf(id), 'local-manifest.xml')
}

/** Whether a folder of downloads is the engine's own. Any other belongs to the user: when it is missing it is away. */
export function isEngineFolder(parent: string): boolean {
  return path.relative(appSettings.getSettings().downloadsFolderPath, parent) === ''
}

/**
 * Holds the manifest that the player reads, and the fragments. Absolute; `parent` is the folder that the user chose.
 * Throws for what is no download's id.
 */
export function downloadFolderOf(id: string, parent = appSettings.getSettings().downloadsFolderPath): string {
  return path.resolve(parent, requireDownloadId(id))
}
