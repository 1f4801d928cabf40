import { access, mkdir } from 'node:fs/promises'
import path from 'node:path'
import type { Representations } from '../api/messages'
import { appSettings } from '../appSettings'
import { FRAGMENT_ERRORS, STATUSES, type Status } from '../constants'
import { LibraryFailure } from '../LibraryFailure'
import { DownloadsStorageController } from '../storage/DownloadsStorageController'
import { flushItem, readItem } from '../storage/files'
import { diskOf, inFilmFolder, makeFilmFolder } from '../storage/film-folder'
import { downloadFolderOf, isDownloadId, isEngineFolder } from '../storage/folders'
import type { StopReason } from '../storage/records'
import type { Download } from '../transfer/Download'
import { translationErrors } from '../translation'
import { DownloadStats } from './DownloadStats'
import { FragmentScheduler, type DownloadTools } from './FragmentScheduler'
import type { KnownManifest, ManifestController } from './ManifestController'
import type { OfflineController } from './OfflineController'
import { clearUpMove, moveDownload } from './move-download'
import { planDownload } from './plan-download'

const { downloads, manifests } = translationErrors

/**
 * A download from the first step of its start until it has ended, was stopped or could not start. While its files are
 * moved it has a run, too, which is being stopped from the beginning: who wants to stop, resume or remove it waits.
 */
interface Run {
  /** Settles when the fragments are queued, or when the start has failed. */
  started: Promise<void>
  /** Set by the first stop; later ones join it. */
  stopped?: Promise<void>
}

/** Starts, stops and ends downloads. In between, `FragmentScheduler` fetches their fragments. */
export class DownloadsController {
  readonly storage = new DownloadsStorageController<Download>()
  readonly downloadStats = new DownloadStats(this.storage)
  readonly fragments: FragmentScheduler
  private readonly runs = new Map<string, Run>()

  constructor(
    private readonly manifests: ManifestController,
    private readonly offline: OfflineController,
    tools: DownloadTools,
  ) {
    this.fragments = new FragmentScheduler(this.storage, tools, {
      ended: (id) => {
        console.log('FINISHED', id)
        this.release(id)
      },
      failed: (id, reason) => void this.stopByItself(id, reason),
    })
    offline.setDownloadStorage({
      keyExists: (id) => this.isRunning(id),
      folderInfo: (id) => {
        const stores = this.storage.getItem(id)
        const size = this.downloadStats.getSize(id)
        if (!stores || size === undefined) return undefined
        return { folder: downloadFolderOf(id, stores.manifest.getItem('folder')), size }
      },
    })
  }

  isRunning(id: string): boolean {
    return this.runs.has(id)
  }

  /** True once the final state is on disk; also for a download that was stopped or never started. */
  isDownloadFinishedAndSynced(id: string): boolean {
    return !this.isRunning(id)
  }

  /** Resolves when the fragments are queued, or when there was nothing left to fetch. */
  start(id: string, chosen: Representations = {}, folder?: string): Promise<void> {
    return this.run(id, chosen, folder, STATUSES.CREATED, downloads.ALREADY_STARTED)
  }

  /** Goes on with what is missing on disk. `chosen` adds to what was chosen before. */
  async resume(id: string, chosen: Representations = {}): Promise<void> {
    // After the computer's sleep this may be called while the download is still being stopped.
    await this.runs.get(id)?.stopped?.catch(() => undefined)
    const info = await this.offline.getManifestInfo(id).catch((cause: unknown) => {
      throw new LibraryFailure(downloads.RESUMING_FAILED, id, cause)
    })
    const isChosen = info?.manifest.files ?? Object.values(chosen).flat().length > 0
    // The download was never started, or its record is lost: with nothing chosen it would pass for finished.
    if (!info || !isChosen) throw new LibraryFailure(downloads.RESUMING_FAILED, id)
    await this.run(id, chosen, info.manifest.folder, info.status, downloads.ALREADY_RESUMED)
  }

  /** Resolves when no transfer of the download writes any more and its state is on disk. */
  async stop(id: string): Promise<void> {
    await this.stopWithStatus(id, STATUSES.STOPPED)
  }

  /** Like `stop`, but does not fail when the download does not run. */
  async stopIfRunning(id: string): Promise<void> {
    if (!this.isRunning(id)) return
    await this.stop(id).catch((failure: unknown) => {
      if (!(failure instanceof LibraryFailure) || failure.code !== downloads.ALREADY_STOPPED.code)
        throw failure
    })
  }

  /**
   * Records where a download's files lie now; moves nothing. Its manifest must be there: a removal deletes that folder.
   */
  async updateDownloadFolder(id: string, folder: string | undefined): Promise<void> {
    if (!isDownloadId(id) || !folder) throw new LibraryFailure(downloads.UPDATE_DOWNLOAD_FOLDER_FAILED, id)
    const manifest = await this.offline.getManifestDataFile(id)
    if (!manifest) throw new LibraryFailure(manifests.NOT_FOUND, id)
    const findDisk = async (held: string) => {
      await access(path.join(held, manifest.name ?? ''))
      return diskOf(folder)
    }
    const disk = await inFilmFolder(id, manifest, folder, findDisk).catch((cause: unknown) => {
      throw new LibraryFailure(downloads.UPDATE_DOWNLOAD_FOLDER_FAILED, id, cause)
    })
    await flushItem(id, 'manifest', { ...manifest, folder, disk }).catch((cause: unknown) => {
      throw new LibraryFailure(downloads.SAVING_DATA_FAILED, id, cause)
    })
  }

  /** Moves a download's own folder into `folder`. Fails while the download runs. */
  async moveDownloadFolder(id: string, folder: string | undefined): Promise<void> {
    if (!folder || this.isRunning(id)) throw new LibraryFailure(downloads.UPDATE_DOWNLOAD_FOLDER_FAILED, id)
    const record = () => this.updateDownloadFolder(id, folder)
    await this.hold(id, moveDownload(id, folder, record)).catch((cause: unknown) => {
      throw new LibraryFailure(downloads.UPDATE_DOWNLOAD_FOLDER_FAILED, id, cause)
    })
  }

  /** Finishes the moves and removals that broke off with an earlier process, or with a disk that was away. */
  async clearUp(): Promise<void> {
    const unfinished = [
      ['removed', (id: string) => this.offline.remove(id)],
      ['leftovers', clearUpMove],
    ] as const
    for (const id of await this.offline.getManifestsList()) {
      for (const [note, finish] of unfinished) {
        const isLeft = (await readItem(id, note)) !== undefined
        if (isLeft && !this.isRunning(id)) await this.hold(id, finish(id)).catch(() => undefined)
      }
    }
  }

  /** Keeps a download's files for `work` alone. */
  private hold(id: string, work: Promise<void>): Promise<void> {
    const whole = work.finally(() => this.runs.delete(id))
    const end = whole.catch(() => undefined)
    this.runs.set(id, { started: end, stopped: end })
    return whole
  }

  private async run(
    id: string,
    chosen: Representations,
    folder: string | undefined,
    status: Status,
    refusal: (typeof downloads)['ALREADY_STARTED' | 'ALREADY_RESUMED'],
  ): Promise<void> {
    const manifest = this.manifests.getManifestById(id)
    if (!manifest) throw new LibraryFailure(manifests.NOT_FOUND, id)
    if (this.isRunning(id)) throw new LibraryFailure(refusal, id)
    const parent = path.resolve(folder || appSettings.getSettings().downloadsFolderPath)
    const isFirst = refusal === downloads.ALREADY_STARTED
    const started = this.prepare(manifest, chosen, parent, status).catch(async (failure: unknown) => {
      await this.fragments.remove(id)
      if (isFirst) await this.offline.forgetStart(id, parent, manifest.name)
      this.release(id)
      throw failure
    })
    this.runs.set(id, { started })
    await started
  }

  private async prepare(
    manifest: KnownManifest,
    chosen: Representations,
    parent: string,
    status: Status,
  ): Promise<void> {
    const { id } = manifest
    const info = await this.offline.getManifestInfo(id, true)
    if (isEngineFolder(parent)) await mkdir(parent, { recursive: true })
    if (info?.manifest.files) {
      // Fails when the disk is away: otherwise all fragments would count as missing. Only what has not yet come whole
      // may begin anew where its own folder is gone.
      if (status !== STATUSES.FINISHED) await makeFilmFolder(id, info.manifest, parent)
      await inFilmFolder(id, info.manifest, parent, async () => undefined)
    }
    const { record, downloaded, missing } = await planDownload(this.manifests, manifest, chosen, info, parent)
    const left = missing.length

    // Keep this order, so that a start that is killed half-way can be read back, or at least removed: first the
    // original manifest, then the state, which refers to it, then the folder, which the state names.
    await this.manifests.saveOriginalManifestOnceOnly(id)
    await this.storage.create(id, { manifest: record, downloaded, status: { status, left } })
    await this.manifests.saveManifestWithChosenRepresentations(id, record)
    if (left > 0) {
      this.fragments.add(id, missing)
      this.downloadStats.start()
      this.fragments.startQueue()
      // If the disk is full, the fragments will fail and report it.
      await this.storage.sync(id, 'status').catch(() => undefined)
    } else {
      console.log('ADDING ->>> ', id, left)
      this.storage.getItem(id)?.status.setItem('status', STATUSES.FINISHED)
      await this.storage.sync(id, 'status')
      this.release(id)
    }
  }

  private async stopByItself(id: string, reason: StopReason): Promise<void> {
    const isSuspended = reason.details === FRAGMENT_ERRORS.ERR_NETWORK_IO_SUSPENDED
    const status = isSuspended ? STATUSES.STOPPED : STATUSES.ERROR
    try {
      await this.stopWithStatus(id, status, reason)
      console.log('stopped', status)
    } catch (failure) {
      console.error('stopped', status, failure)
    }
  }

  private async stopWithStatus(id: string, status: Status, reason?: StopReason): Promise<void> {
    const run = this.runs.get(id)
    if (!run) throw new LibraryFailure(downloads.ALREADY_STOPPED, id)
    run.stopped ??= this.halt(id, run, status, reason)
    await run.stopped
  }

  private async halt(id: string, run: Run, status: Status, reason?: StopReason): Promise<void> {
    await run.started.catch(() => undefined)
    // The download could not start, or has just ended.
    if (this.runs.get(id) !== run) throw new LibraryFailure(downloads.ALREADY_STOPPED, id)
    // Stop the transfers first: they delete their unfinished files, which makes room for the state on a full disk.
    await this.fragments.remove(id)
    const stores = this.storage.getItem(id)
    const left = (stores?.left.count() ?? 0) + (stores?.errors.count() ?? 0)
    stores?.status.setItems({ status, left, ...reason })
    try {
      await this.storage.saveFinalState(id)
    } catch (cause) {
      throw new LibraryFailure(downloads.STOPPING_FAILED, id, cause)
    } finally {
      this.release(id)
      this.fragments.serveWaiting()
    }
  }

  /** Forgets a download that has ended or stopped, except for its last figures. */
  private release(id: string): void {
    this.downloadStats.refresh()
    this.storage.removeItem(id)
    this.runs.delete(id)
    if (this.fragments.isIdle) this.downloadStats.stop()
  }
}
