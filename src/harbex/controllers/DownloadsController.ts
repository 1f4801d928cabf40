import { mkdir, rm } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Representations } from '../api/messages'
import { appSettings } from '../appSettings'
import { FRAGMENT_ERRORS, STATUSES, type Status } from '../constants'
import { LibraryFailure } from '../LibraryFailure'
import type { HttpClient } from '../platform'
import { DownloadsStorageController } from '../storage/DownloadsStorageController'
import { flushItem, removeDir } from '../storage/files'
import { downloadFolderOf, isDownloadId } from '../storage/folders'
import { toLinkSave, type ContentType, type Link } from '../storage/records'
import { wholeFiles } from '../storage/wholeFiles'
import { Download } from '../transfer/Download'
import { isDiskFull } from '../transfer/TransferFailure'
import { translationErrors } from '../translation'
import { DownloadStats } from './DownloadStats'
import { getAllLinks, withoutDownloaded } from './downloadUtil'
import type { ManifestController } from './ManifestController'
import type { OfflineController } from './OfflineController'
import { fragmentsInFlight, interleave, rotateTo } from './queue'

const { downloads, manifests } = translationErrors

/** A download from the first step of its start until it has ended, was stopped or could not start. */
interface Run {
  /** Settles when the fragments are queued, or when the start has failed. */
  started: Promise<void>
  /** Set by the first stop; later ones join it. */
  stopped?: Promise<void>
}

/** A state write that fails is tried again: another program may be reading the file just then. */
const STATE_WRITE_PAUSES = [100, 400, 1500]

/** Why a seek finds nothing to wait for. */
const NO_DOWNLOAD = 'No download found'

/**
 * Runs the downloads: a few at a time, each with a bounded number of fragments in flight. A fragment counts once the
 * state file that lists it is on disk; only then does the next one take its place.
 */
export class DownloadsController {
  readonly storage = new DownloadsStorageController<Download>()
  readonly downloadStats = new DownloadStats(this.storage)
  private readonly manifests: ManifestController
  private readonly offline: OfflineController
  private readonly http: HttpClient
  private readonly runs = new Map<string, Run>()
  /** Ids of the queued downloads. The first `numberOfManifestsInParallel` are served, the others wait. */
  private order: string[] = []

  constructor(
    manifestController: ManifestController,
    offlineController: OfflineController,
    http: HttpClient,
  ) {
    this.manifests = manifestController
    this.offline = offlineController
    this.http = http
    offlineController.setDownloadStorage({ keyExists: (id) => this.isRunning(id) })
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
    const info = await this.offline.getManifestInfo(id).catch((cause: unknown) => {
      throw new LibraryFailure(downloads.RESUMING_FAILED, id, cause)
    })
    const isChosen = info?.manifest.files ?? Object.values(chosen).flat().length > 0
    // Never started, or its record is lost: nothing to go on with, which must not pass for a finished download.
    if (!info || !isChosen) throw new LibraryFailure(downloads.RESUMING_FAILED, id)
    await this.run(id, chosen, info.manifest.folder, info.status, downloads.ALREADY_RESUMED)
  }

  /** Resolves when no transfer of the download writes any more and its state is on disk. */
  async stop(id: string): Promise<void> {
    await this.stopWithStatus(id, STATUSES.STOPPED)
  }

  /** The same, content when the download did not run. */
  async stopIfRunning(id: string): Promise<void> {
    if (this.isRunning(id)) await this.stop(id).catch(ignoreAlreadyStopped)
  }

  /** Records where a download's files lie now. Nothing is moved. */
  async updateDownloadFolder(id: string, folder: string | undefined): Promise<void> {
    if (!isDownloadId(id) || !folder) throw new LibraryFailure(downloads.UPDATE_DOWNLOAD_FOLDER_FAILED, id)
    const manifest = await this.offline.getManifestDataFile(id)
    if (!manifest) throw new LibraryFailure(manifests.NOT_FOUND, id)
    await flushItem(id, 'manifest', { ...manifest, folder }).catch((cause: unknown) => {
      throw new LibraryFailure(downloads.SAVING_DATA_FAILED, id, cause)
    })
  }

  /** The fragment in transfer that will stand at this path. */
  getDownloading(id: string, file: string): Download | undefined {
    const wanted = path.normalize(file)
    const items = this.storage.getItem(id)?.downloading.getItems() ?? {}
    return Object.values(items).find((item) => item && path.normalize(item.localUrl) === wanted)
  }

  /** Resolves when the fragment is on disk, rejects when it fails or its download is stopped. */
  waitForDownload(item: Download): Promise<void> {
    return new Promise((resolve, reject) => {
      item.events.once('end', () => resolve())
      item.events.once('error', (_item, text) => reject(new Error(text)))
    })
  }

  /** Fetches a fragment before all others, and the ones after it next. Resolves when it is on disk. */
  async performSeek(id: string, file: string): Promise<void> {
    const wanted = path.normalize(file)
    if (!this.getDownloading(id, wanted)) {
      const left = this.storage.getItem(id)?.left
      const rotated = left && rotateTo(left.getItems(), (link) => path.normalize(link.localUrl) === wanted)
      if (!rotated) throw new Error(NO_DOWNLOAD)
      left.clear()
      left.concat(rotated)
      this.startQueue(this.order.indexOf(id), true)
    }
    const item = this.getDownloading(id, wanted)
    if (!item) throw new Error(NO_DOWNLOAD)
    await this.waitForDownload(item)
  }

  /** Starts as many fragments as there is room for. `force` starts one more. */
  startQueue(position = 0, force = false): void {
    const parallel = appSettings.getSettings().numberOfManifestsInParallel
    for (;;) {
      const stores = this.storage.getItem(this.order[position] ?? '')
      if (!stores) return
      // About to be released; the pass after that serves the others.
      if (stores.left.count() === 0 && stores.downloading.count() === 0) return
      if (position >= parallel) return stores.status.setItem('status', STATUSES.QUEUED)
      stores.status.setItem('status', STATUSES.STARTED)

      const inFlight = stores.params.getItem('downloadInProgress') ?? 0
      const hasRoom = force || inFlight < (stores.params.getItem('maxDownloadInProgress') ?? 0)
      force = false
      const link = hasRoom ? stores.left.shift() : undefined
      if (link) this.startFragment(this.order[position] ?? '', link)
      else position++
    }
  }

  private async run(
    id: string,
    chosen: Representations,
    folder: string | undefined,
    status: Status,
    refusal: (typeof downloads)['ALREADY_STARTED' | 'ALREADY_RESUMED'],
  ): Promise<void> {
    if (!this.manifests.getManifestById(id)) throw new LibraryFailure(manifests.NOT_FOUND, id)
    if (this.isRunning(id)) throw new LibraryFailure(refusal, id)
    const parent = path.resolve(folder || defaultFolder())
    const started = this.prepare(id, chosen, parent, status).catch(async (failure: unknown) => {
      await this.stopFragments(id)
      this.release(id)
      if (status === STATUSES.CREATED) await this.removeUnrecorded(id, parent)
      throw failure
    })
    this.runs.set(id, { started })
    await started
  }

  /** Left behind by a start that failed early, the download's folder would refuse the next one. */
  private async removeUnrecorded(id: string, parent: string): Promise<void> {
    if (await this.offline.getManifestDataFile(id)) return
    await removeDir(downloadFolderOf(id, parent)).catch(() => undefined)
  }

  private async prepare(id: string, chosen: Representations, parent: string, status: Status): Promise<void> {
    const manifest = this.manifests.getManifestById(id)
    if (!manifest) throw new LibraryFailure(manifests.NOT_FOUND, id)
    const folder = downloadFolderOf(id, parent)
    const [info] = await Promise.all([
      this.offline.getManifestInfo(id, true),
      mkdir(folder, { recursive: true }),
    ])

    const recorded = info?.manifest
    const ids = {
      video: union(chosen.video, recorded?.video),
      audio: union(chosen.audio, recorded?.audio),
      text: union(chosen.text, recorded?.text),
    }
    const links = {
      video: getAllLinks(folder, ids.video, manifest.getVideoRepresentations()),
      audio: getAllLinks(folder, ids.audio, manifest.getAudioRepresentations()),
      text: getAllLinks(folder, ids.text, manifest.getTextRepresentations()),
    }
    const downloaded = await wholeFiles(info?.downloadedFiles ?? [])
    const missing = (kind: ContentType) => withoutDownloaded(links[kind], downloaded)
    const queue = interleave(missing('video'), missing('audio'), missing('text'))

    // Without this copy a download cannot be read back, so it comes before the state that refers to it.
    await this.manifests.saveOriginalManifestOnceOnly(id)
    await Promise.all([
      this.manifests.saveManifestWithChosenRepresentations(id, ids, folder),
      this.storage.create(id, {
        manifest: {
          ts: Date.now(),
          url: manifest.getManifestUrl(),
          name: manifest.getManifestName(),
          ...ids,
          files: [...links.video, ...links.audio, ...links.text],
          folder: parent,
        },
        downloaded,
        status: { status, left: queue.length },
      }),
    ])
    await this.enqueue(id, queue)
  }

  private async enqueue(id: string, queue: Link[]): Promise<void> {
    const stores = this.storage.getItem(id)
    if (!stores) return
    console.log('ADDING ->>> ', id, queue.length)
    stores.left.concat(queue)
    stores.params.setItems({
      downloadInProgress: 0,
      maxDownloadInProgress: fragmentsInFlight(queue.length),
    })
    const isServed = this.order.length < appSettings.getSettings().numberOfManifestsInParallel
    stores.status.setItem('status', isServed ? STATUSES.STARTED : STATUSES.QUEUED)
    if (queue.length === 0) {
      stores.status.setItem('status', STATUSES.FINISHED)
      await this.storage.sync(id, 'status')
      this.finish(id)
      return
    }
    this.order.push(id)
    await this.storage.sync(id, ['downloaded', 'status'])
    this.downloadStats.start()
    this.downloadStats.refresh()
    this.startQueue()
  }

  private startFragment(id: string, link: Link): void {
    const stores = this.storage.getItem(id)
    if (!stores) return
    const item = new Download(link, this.http)
    stores.params.increase('downloadInProgress')
    stores.downloading.setItem(fragmentKey(item), item)
    stores.status.setItem('left', stores.left.count() + stores.errors.count())
    // Not waited for: the next write carries the same.
    this.storage.sync(id, 'status').catch(() => undefined)
    item.events.once('end', () => void this.fragmentEnded(id, item))
    item.events.once('error', (_item, text) => void this.fragmentFailed(id, item, text))
    item.start()
  }

  private async fragmentEnded(id: string, item: Download): Promise<void> {
    const stores = this.storage.getItem(id)
    if (!stores) return
    stores.downloading.removeItem(fragmentKey(item))
    // A record, not the transfer: a long title has ten thousand of them.
    const record = item.status === STATUSES.FINISHED ? toLinkSave(item) : undefined
    if (record) stores.downloaded.push(record)
    else stores.errors.push(item)
    const isLast = stores.left.count() === 0 && stores.downloading.count() === 0
    if (isLast) {
      stores.status.setItem('status', stores.errors.count() === 0 ? STATUSES.FINISHED : STATUSES.ERROR)
    }
    try {
      if (record) await this.save(() => this.storage.logDownloaded(id, record))
      if (isLast) await this.save(() => this.storage.saveFinalState(id))
    } catch (failure) {
      if (this.runs.get(id)?.stopped) return
      console.error('ERROR', id, failure)
      const text = isDiskFull(failure) ? FRAGMENT_ERRORS.NO_SPACE_LEFT_ERROR : String(failure)
      return this.stopByItself(id, STATUSES.ERROR, text)
    }
    // Stopped meanwhile: the stop has the last word on the state.
    if (this.storage.getItem(id) !== stores || this.runs.get(id)?.stopped) return
    stores.params.decrease('downloadInProgress')
    if (isLast) {
      console.log('FINISHED', id)
      this.finish(id)
    }
    this.startQueue()
  }

  private async fragmentFailed(id: string, item: Download, text: string): Promise<void> {
    if (item.status === STATUSES.STOPPED) return
    console.error('ERROR', item.remoteUrl, text)
    const isSuspended = text === FRAGMENT_ERRORS.ERR_NETWORK_IO_SUSPENDED
    const isFatal =
      isSuspended || text === FRAGMENT_ERRORS.NO_SPACE_LEFT_ERROR || appSettings.getSettings().stopOnError
    if (!isFatal) return this.fragmentEnded(id, item)
    const stores = this.storage.getItem(id)
    stores?.downloading.removeItem(fragmentKey(item))
    stores?.errors.push(item)
    await this.stopByItself(id, isSuspended ? STATUSES.STOPPED : STATUSES.ERROR, text)
  }

  private async stopByItself(id: string, status: Status, details: string): Promise<void> {
    try {
      await this.stopWithStatus(id, status, details)
      console.log('stopped', status)
    } catch (failure) {
      console.error('stopped', status, failure)
    }
  }

  private async stopWithStatus(id: string, status: Status, details?: string): Promise<void> {
    const run = this.runs.get(id)
    if (!run) throw new LibraryFailure(downloads.ALREADY_STOPPED, id)
    const hasStarted = await run.started.then(
      () => true,
      () => false,
    )
    // It failed to start, or had nothing left to fetch.
    if (!hasStarted || this.runs.get(id) !== run) throw new LibraryFailure(downloads.ALREADY_STOPPED, id)
    run.stopped ??= this.halt(id, status, details)
    await run.stopped
  }

  private async halt(id: string, status: Status, details?: string): Promise<void> {
    this.order = this.order.filter((other) => other !== id)
    // First the transfers: what they leave unfinished is deleted, and makes room for the state on a full disk.
    await this.stopFragments(id)
    const stores = this.storage.getItem(id)
    const left = (stores?.left.count() ?? 0) + (stores?.errors.count() ?? 0)
    stores?.status.setItems({ status, left, ...(details && { details }) })
    try {
      await this.saveEnd(id)
    } catch (cause) {
      throw new LibraryFailure(downloads.STOPPING_FAILED, id, cause)
    } finally {
      this.finish(id)
      this.serveWaiting()
    }
  }

  /** Resolves when no fragment of the download is written any more. Those under way are left to do again. */
  private async stopFragments(id: string): Promise<void> {
    const stores = this.storage.getItem(id)
    if (!stores) return
    const items = Object.values(stores.downloading.getItems()).filter((item) => item !== undefined)
    console.log('STOPPING', id, items.length)
    await Promise.all(items.map((item) => item.stop()))
    stores.left.concat(items)
    stores.downloading.clear()
  }

  /** The downloads behind a stopped one begin at the next end of a fragment; when none is in flight, now. */
  private serveWaiting(): void {
    const isBusy = this.order.some((id) => (this.storage.getItem(id)?.downloading.count() ?? 0) > 0)
    if (!isBusy) this.startQueue()
  }

  private async saveEnd(id: string): Promise<void> {
    try {
      await this.save(() => this.storage.saveFinalState(id))
    } catch (failure) {
      if (!isDiskFull(failure)) throw failure
      // The log has the list already. The last fragment makes room for the status: it can be fetched again.
      const last = this.storage.getItem(id)?.downloaded.getItems().at(-1)
      if (last) await rm(last.localUrl, { force: true })
      await this.storage.sync(id, 'status')
    }
  }

  private async save(write: () => Promise<void>): Promise<void> {
    for (const pause of [...STATE_WRITE_PAUSES, undefined]) {
      try {
        return await write()
      } catch (failure) {
        if (pause === undefined || isDiskFull(failure)) throw failure
        await wait(pause)
      }
    }
  }

  private finish(id: string): void {
    this.downloadStats.refresh()
    this.release(id)
  }

  private release(id: string): void {
    this.order = this.order.filter((other) => other !== id)
    this.storage.removeItem(id)
    this.runs.delete(id)
    if (this.order.length === 0) this.downloadStats.stop()
  }
}

const defaultFolder = () => appSettings.getSettings().downloadsFolderPath

const fragmentKey = ({ remoteUrl, localUrl }: Link) => `${remoteUrl}-${localUrl}`

/** The ids asked for, then those chosen before. */
function union(
  asked: Representations[ContentType],
  recorded: readonly (string | number)[] = [],
): (string | number)[] {
  const ids = [...[asked ?? []].flat(), ...recorded]
  return [...new Map(ids.map((id) => [String(id), id])).values()]
}

function ignoreAlreadyStopped(failure: unknown): void {
  if (!(failure instanceof LibraryFailure) || failure.code !== downloads.ALREADY_STOPPED.code) throw failure
}
