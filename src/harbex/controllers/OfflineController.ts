import type { DownloadInfo, FolderInfo, ManifestRecord } from '../storage/records'
import type { ManifestController } from './ManifestController'

/** Tells whether a download runs in this process. */
export interface HeldDownloads {
  keyExists(id: string): boolean
}

/** Reads downloads back from the disk, and deletes them. */
export class OfflineController {
  readonly #manifests: ManifestController
  #running: HeldDownloads | undefined

  constructor(manifests: ManifestController) {
    this.#manifests = manifests
  }

  setDownloadStorage(storage: HeldDownloads): void {
    this.#running = storage
  }

  /** Ids of all downloads. */
  async getManifestsList(): Promise<string[]> {
    throw new Error('to come')
  }

  /** The information of every download that has one; fails with the first failure. */
  async getManifestsListWithInfo(_full?: boolean): Promise<DownloadInfo[]> {
    throw new Error('to come')
  }

  /**
   * The state of a download; nothing when its saved manifest was deleted. `full` true adds `downloadedFiles`, false
   * drops the manifest's `files`, absent does neither.
   */
  async getManifestInfo(_id: string, _full?: boolean): Promise<DownloadInfo | undefined> {
    throw new Error('to come')
  }

  async getManifestFolderInfo(_id: string): Promise<FolderInfo> {
    throw new Error('to come')
  }

  /** `manifest.json`, or nothing. */
  async getManifestDataFile(_id: string): Promise<ManifestRecord | undefined> {
    throw new Error('to come')
  }

  /** Deletes the download's files, then its state; call it when all transfers have closed their files. */
  async remove(_id: string): Promise<void> {
    throw new Error('to come')
  }

  async removeAll(): Promise<void> {
    throw new Error('to come')
  }
}
