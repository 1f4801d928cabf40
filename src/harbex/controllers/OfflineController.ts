import { readFile, rmdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { removeDir, removeFile } from '@/remove-dir'
import { appSettings } from '../appSettings'
import { STATUSES, type Status } from '../constants'
import { exists, flushItem, folderSize, listFolders, readItem } from '../storage/files'
import { placedIn, removeFilmFolder } from '../storage/film-folder'
import { downloadFolderOf, localManifestOf, settingsFolderOf } from '../storage/folders'
import { replaceFile } from '../storage/replace-file'
import { readDownloaded, readManifestRecord, readStatusRecord } from '../storage/read-state'
import type { DownloadInfo, FolderInfo, Link, ManifestRecord, StatusRecord } from '../storage/records'
import { wholeFiles } from '../storage/whole-files'
import type { KnownManifest, ManifestController } from './ManifestController'
import { clearUpMove, leftoversOf } from './move-download'

/** A download can have its licence before it starts: then it has no manifest yet. */
class NeverStarted extends Error {}

/** What is known of the downloads that run in this process. */
export interface HeldDownloads {
  keyExists(id: string): boolean
  folderInfo(id: string): FolderInfo | undefined
}

export interface Playable extends Pick<DownloadInfo, 'status' | 'persistent'> {
  /** The manifest's file name. */
  name: string
  /** Holds the download's own folder. */
  folder: string
  files: Link[]
}

/** Reads downloads back from the disk, and deletes them. */
export class OfflineController {
  private running: HeldDownloads = { keyExists: () => false, folderInfo: () => undefined }
  /** What the files of each download weigh, with the times of the last changes to it. */
  private readonly counted = new Map<string, { changes: string; info: FolderInfo }>()
  /** Settles when the last count has ended. */
  private counting: Promise<unknown> = Promise.resolve()

  constructor(private readonly manifests: ManifestController) {}

  setDownloadStorage(storage: HeldDownloads): void {
    this.running = storage
  }

  /** Ids of all downloads. */
  getManifestsList(): Promise<string[]> {
    return listFolders(appSettings.getSettings().settingsFolder)
  }

  async isFinished(id: string): Promise<boolean> {
    return (await readStatusRecord(id)).status === STATUSES.FINISHED
  }

  /** The information of all downloads whose saved manifest is there; fails with the first failure. */
  async getManifestsListWithInfo(full?: boolean): Promise<DownloadInfo[]> {
    const unlessNeverStarted = (error: unknown) => {
      if (!(error instanceof NeverStarted)) throw error
    }
    const ids = await this.getManifestsList()
    const infos = await Promise.all(ids.map((id) => this.getManifestInfo(id, full).catch(unlessNeverStarted)))
    return infos.filter((info) => info !== undefined)
  }

  /**
   * The state of a download; nothing when its saved manifest was deleted. `full` true adds `downloadedFiles`, false
   * drops the manifest's `files`, absent does neither.
   */
  async getManifestInfo(id: string, full?: boolean): Promise<DownloadInfo | undefined> {
    const [record, downloaded, status, persistent, data] = await Promise.all([
      readManifestRecord(id),
      readDownloaded(id),
      readStatusRecord(id),
      readItem(id, 'persistent'),
      readItem(id, 'data'),
    ])
    const manifest = this.manifests.getManifestById(id) ?? (await this.loadSavedManifest(id, record))
    if (!manifest) return undefined

    const { files, ...withoutFiles } = record ?? {}
    return {
      status: this.statusOf(id, status),
      ...(status.details && { details: status.details }),
      ...(status.httpStatus && { httpStatus: status.httpStatus }),
      manifest: {
        ...(full === false ? withoutFiles : record),
        ...(files && { totalFiles: files.length }),
      },
      left: status.left ?? 0,
      persistent: persistent ?? '',
      downloaded: downloaded.length,
      ...(full && { downloadedFiles: downloaded }),
      data: data ?? '',
      manifestInfo: manifest.info,
    }
  }

  /** All that playing needs. Quick, because it reads neither the manifest nor `downloaded.json`. */
  async getPlayable(id: string): Promise<Playable | undefined> {
    const [record, status, persistent] = await Promise.all([
      readManifestRecord(id),
      readStatusRecord(id),
      readItem(id, 'persistent'),
    ])
    if (!record?.name || !(await exists(path.join(settingsFolderOf(id), record.name)))) return undefined
    return {
      name: record.name,
      folder: record.folder ?? appSettings.getSettings().downloadsFolderPath,
      files: record.files ?? [],
      status: this.statusOf(id, status),
      persistent: persistent ?? '',
    }
  }

  /** The manifest that the player gets. */
  async getLocalManifest(id: string): Promise<string> {
    const saved = await readFile(localManifestOf(id), 'utf8').catch(() => undefined)
    if (saved) return saved
    // A download of an earlier version has only the copy beside its fragments.
    const record = await readManifestRecord(id)
    if (!this.manifests.getManifestById(id)) await this.loadSavedManifest(id, record)
    const { video = [], audio = [], text = [] } = record ?? {}
    const made = await this.manifests.makeLocalManifest(id, { video, audio, text })
    // Where it can't be kept, the next play makes it again.
    await replaceFile(localManifestOf(id), made).catch(() => undefined)
    return made
  }

  /** Whether all fragments that a download has had are still there in their whole length. */
  async isIntact(id: string): Promise<boolean> {
    const [film, recorded] = await Promise.all([readManifestRecord(id), readDownloaded(id)])
    const fragments = placedIn(film?.folder, id, recorded)
    return fragments.length > 0 && (await wholeFiles(fragments)).length === fragments.length
  }

  /** Counts one download at a time, and again only when it has changed: a long film has ten thousand files. */
  getManifestFolderInfo(id: string): Promise<FolderInfo> {
    const running = this.running.folderInfo(id)
    if (running) return Promise.resolve(running)
    const info = this.counting.then(() => this.count(id))
    this.counting = info.catch(() => undefined)
    return info
  }

  private async count(id: string): Promise<FolderInfo> {
    const known = this.counted.get(id)
    if (known && known.changes === (await lastChanges(id, known.info.folder))) return known.info
    const folder = downloadFolderOf(id, (await readManifestRecord(id))?.folder)
    const changes = await lastChanges(id, folder)
    const info = { folder, size: await folderSize(folder) }
    this.counted.set(id, { changes, info })
    return info
  }

  /** `manifest.json`, or nothing. */
  getManifestDataFile(id: string): Promise<Partial<ManifestRecord> | undefined> {
    return readManifestRecord(id)
  }

  /**
   * Deletes the download's files, then its state; call it when all transfers have closed their files. While the files
   * can't be reached the state stays and says so, and a later start finishes the removal.
   */
  async remove(id: string): Promise<void> {
    const film = await readManifestRecord(id)
    if (film) {
      const { folder = appSettings.getSettings().downloadsFolderPath } = film
      const isGone = await removeFilmFolder(id, film, folder)
      await clearUpMove(id)
      if (!isGone || (await leftoversOf(id)).length > 0) return flushItem(id, 'removed', true)
    }
    await removeDir(settingsFolderOf(id))
  }

  /**
   * Undoes a first start that failed half-way: otherwise its files would make the next start fail. The licence and the
   * caller's data stay, which were there before.
   */
  async forgetStart(id: string, parent: string, manifestName: string): Promise<void> {
    const settings = settingsFolderOf(id)
    const written = ['status.json', 'downloaded.json', manifestName, 'manifest.json']
    const steps = [
      () => removeFilmFolder(id, { name: manifestName }, parent),
      () => removeFile(localManifestOf(id)),
      ...written.map((name) => () => removeFile(path.join(settings, name))),
      () => rmdir(settings),
    ]
    // A step fails when the start did not get far enough to leave that file.
    for (const step of steps) await step().catch(() => undefined)
  }

  async removeAll(): Promise<void> {
    const ids = await this.getManifestsList()
    await Promise.all(ids.map((id) => this.remove(id)))
    // It still holds what can't be reached now.
    if ((await this.getManifestsList()).length === 0)
      await removeDir(appSettings.getSettings().settingsFolder)
  }

  /** A download that is `STARTED` in its file, but does not run in this process, was interrupted. */
  private statusOf(id: string, { status = STATUSES.BROKEN }: Partial<StatusRecord>): Status {
    return status === STATUSES.STARTED && !this.running.keyExists(id) ? STATUSES.BROKEN : status
  }

  private async loadSavedManifest(
    id: string,
    record: Partial<ManifestRecord> | undefined,
  ): Promise<KnownManifest | undefined> {
    if (!record?.url || !record.name) throw new NeverStarted('wrong parameter')
    try {
      const text = await readFile(path.join(settingsFolderOf(id), record.name), 'utf8')
      const manifest = await this.manifests.readManifest(text, record.url, id)
      this.manifests.cacheManifest(manifest)
      return manifest
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
      throw error
    }
  }
}

/** Every run and every move of a download writes its state; who deletes its files himself changes their folder. */
async function lastChanges(id: string, folder: string): Promise<string> {
  const settings = settingsFolderOf(id)
  const places = [path.join(settings, 'manifest.json'), path.join(settings, 'status.json'), folder]
  const times = places.map((place) =>
    stat(place).then(
      ({ mtimeMs }) => mtimeMs,
      () => 0,
    ),
  )
  return (await Promise.all(times)).join()
}
