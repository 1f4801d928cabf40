import path from 'node:path'
import { isDiskFull } from '@/patiently'
import { appSettings } from '../appSettings'
import { FRAGMENT_ERRORS, STATUSES } from '../constants'
import type { HttpClient } from '../platform'
import type { DownloadsStorageController, DownloadStores } from '../storage/DownloadsStorageController'
import { exists } from '../storage/files'
import { downloadFolderOf } from '../storage/folders'
import { toLinkSave, type ContentType, type Link, type LinkSave, type StopReason } from '../storage/records'
import { wholeFiles } from '../storage/whole-files'
import { Download } from '../transfer/Download'
import { Line } from '../transfer/Line'
import type { WritePiece } from '../transfer/write-piece'
import { withoutQueries } from '../without-queries'
import { fragmentsInFlight, interleave, rotateTo } from './queue'

/** What all downloads are fetched with. */
export interface DownloadTools {
  http: HttpClient
  /** Writes into a download's own folder. */
  writeTo(folder: string): WritePiece
}

export interface Outcomes {
  /** Every fragment has ended, and the state on disk says how. */
  ended(id: string): void
  /** A fragment failed in a way that ends its download. The others go on until the download is removed. */
  failed(id: string, reason: StopReason): void
}

/** For a seek to a fragment that is neither waiting nor in transfer. */
const NO_DOWNLOAD = 'No download found'

/**
 * Keeps fragments of the first few downloads in flight. The next fragment starts only when the record of a finished one
 * is on disk.
 */
export class FragmentScheduler {
  /** Ids of the downloads. The first `numberOfManifestsInParallel` are served, the others wait. */
  private order: string[] = []
  private readonly line = new Line()

  constructor(
    private readonly storage: DownloadsStorageController<Download>,
    private readonly tools: DownloadTools,
    private readonly outcomes: Outcomes,
  ) {}

  get isIdle(): boolean {
    return this.order.length === 0
  }

  /** Queues what is missing of a download, without starting it. */
  add(id: string, missing: readonly Link[]): void {
    const stores = this.storage.getItem(id)
    if (!stores) return
    const ofKind = (kind: ContentType) => missing.filter(({ contentType }) => contentType === kind)
    stores.left.concat(interleave(ofKind('video'), ofKind('audio'), ofKind('text')))
    stores.params.setItems({
      downloadInProgress: 0,
      maxDownloadInProgress: fragmentsInFlight(stores.left.count()),
    })
    const position = this.order.push(id) - 1
    stores.status.setItem('status', this.isServed(position) ? STATUSES.STARTED : STATUSES.QUEUED)
    console.log('ADDING ->>> ', id, stores.left.count())
  }

  /** Resolves when no fragment of the download is written any more. Fragments in transfer go back to `left`. */
  async remove(id: string): Promise<void> {
    this.order = this.order.filter((other) => other !== id)
    const stores = this.storage.getItem(id)
    if (!stores) return
    const items = Object.values(stores.downloading.getItems()).filter((item) => item !== undefined)
    console.log('STOPPING', id, items.length)
    await Promise.all(items.map((item) => item.stop()))
    stores.left.concat(items)
    stores.downloading.clear()
  }

  /** Starts the downloads that moved up after a removal. If any fragment is in flight, they start when it ends. */
  serveWaiting(): void {
    const isBusy = this.order.some((id) => (this.storage.getItem(id)?.downloading.count() ?? 0) > 0)
    if (!isBusy) this.startQueue()
  }

  /** Starts as many fragments as there is room for. `force` starts one more. */
  startQueue(position = 0, force = false): void {
    for (;;) {
      const id = this.order[position]
      const stores = id === undefined ? undefined : this.storage.getItem(id)
      if (!id || !stores) return
      // This download is about to end. `startQueue` is called again then, and serves the others.
      if (stores.left.count() === 0 && stores.downloading.count() === 0) return
      if (!this.isServed(position)) return stores.status.setItem('status', STATUSES.QUEUED)
      stores.status.setItem('status', STATUSES.STARTED)

      const inFlight = stores.params.getItem('downloadInProgress') ?? 0
      const hasRoom = force || inFlight < (stores.params.getItem('maxDownloadInProgress') ?? 0)
      force = false
      const link = hasRoom ? stores.left.shift() : undefined
      if (link) this.startFragment(id, link)
      else position++
    }
  }

  /** The fragment in transfer that will stand at this path. */
  getDownloading(id: string, file: string): Download | undefined {
    const wanted = path.normalize(file)
    const items = this.storage.getItem(id)?.downloading.getItems() ?? {}
    return Object.values(items).find((item) => item && path.normalize(item.localUrl) === wanted)
  }

  /**
   * Resolves when the fragment is on disk; until then no other uses the line. Rejects when it fails, when its host refuses
   * it for now, when its download is stopped, and when `signal` says that nobody waits any more.
   */
  async waitForDownload(item: Download, signal: AbortSignal): Promise<void> {
    let relax = () => {}
    try {
      await new Promise<void>((resolve, reject) => {
        relax = item.hurry(() => reject(new Error('The host refuses the fragment')))
        item.events.once('end', () => resolve())
        item.events.once('error', (_item, text) => reject(new Error(text)))
        signal.addEventListener('abort', () => reject(signal.reason as Error))
      })
    } finally {
      relax()
    }
  }

  /** Fetches a fragment before all others, and the ones after it next. Resolves when it is on disk. */
  async performSeek(id: string, file: string, signal: AbortSignal): Promise<void> {
    const wanted = path.normalize(file)
    if (!this.getDownloading(id, wanted)) {
      const left = this.storage.getItem(id)?.left
      const rotated = left && rotateTo(left.getItems(), (link) => link.localUrl === wanted)
      if (!rotated) throw new Error(NO_DOWNLOAD)
      left.clear()
      left.concat(rotated)
      this.startQueue(this.order.indexOf(id), true)
    }
    const item = this.getDownloading(id, wanted)
    if (!item) throw new Error(NO_DOWNLOAD)
    await this.waitForDownload(item, signal)
  }

  private isServed(position: number): boolean {
    return position < appSettings.getSettings().numberOfManifestsInParallel
  }

  private startFragment(id: string, link: Link): void {
    const stores = this.storage.getItem(id)
    if (!stores) return
    const { http, writeTo } = this.tools
    const write = writeTo(downloadFolderOf(id, stores.manifest.getItem('folder')))
    const item = new Download(link, { http, write, line: this.line })
    stores.params.increase('downloadInProgress')
    stores.downloading.setItem(fragmentKey(item), item)
    stores.status.setItem('left', stores.left.count() + stores.errors.count())
    this.saveStatus(id)
    item.events.once('end', () => void this.fragmentEnded(id, item))
    item.events.once('error', (_item, reason) => this.fragmentFailed(id, item, reason))
    item.start()
  }

  /** Apart from `startFragment`, whose fragment would otherwise stay in memory until the status is on disk. */
  private saveStatus(id: string): void {
    // A failure does no harm: the next write has the newer status anyway.
    this.storage.sync(id, 'status').catch(() => undefined)
  }

  private fragmentFailed(id: string, item: Download, reason: string): void {
    if (item.status === STATUSES.STOPPED) return
    console.error('ERROR', withoutQueries(item.remoteUrl), reason)
    if (endsDownload(reason)) {
      this.settle(id, item)
      const { httpStatus } = item
      this.outcomes.failed(id, { details: reason, ...(httpStatus && { httpStatus }) })
    } else {
      void this.fragmentEnded(id, item)
    }
  }

  private async fragmentEnded(id: string, item: Download): Promise<void> {
    const stores = this.storage.getItem(id)
    const record = this.settle(id, item)
    if (!stores) return
    const isLast = stores.left.count() === 0 && stores.downloading.count() === 0
    if (isLast && !(await this.isAllThere(id, stores))) {
      return this.outcomes.failed(id, { details: FRAGMENT_ERRORS.FILE_CREATING_ERROR })
    }
    if (isLast) {
      stores.status.setItem('status', stores.errors.count() === 0 ? STATUSES.FINISHED : STATUSES.ERROR)
    }
    try {
      if (record) await this.storage.logDownloaded(id, record)
      if (isLast) await this.storage.saveFinalState(id)
    } catch (failure) {
      if (!this.order.includes(id)) return
      console.error('ERROR', id, failure)
      return this.outcomes.failed(id, {
        details: isDiskFull(failure) ? NO_SPACE_LEFT_ERROR : String(failure),
      })
    }
    // The download was removed meanwhile, and perhaps added again.
    if (!this.order.includes(id) || this.storage.getItem(id) !== stores) return
    stores.params.decrease('downloadInProgress')
    if (isLast) {
      this.order = this.order.filter((other) => other !== id)
      this.outcomes.ended(id)
    }
    this.startQueue()
  }

  /** False when files have gone meanwhile: the user has moved the folder, or pulled out the disk for a moment. */
  private async isAllThere(id: string, { manifest, downloaded }: DownloadStores<Download>): Promise<boolean> {
    const { folder, name = '' } = manifest.getItems()
    const fragments = downloaded.getItems()
    const hasManifest = await exists(path.join(downloadFolderOf(id, folder), name))
    return hasManifest && (await wholeFiles(fragments)).length === fragments.length
  }

  /** Takes a fragment out of transfer. Gives its record when it is on disk. */
  private settle(id: string, item: Download): LinkSave | undefined {
    const stores = this.storage.getItem(id)
    stores?.downloading.removeItem(fragmentKey(item))
    if (item.status !== STATUSES.FINISHED) {
      stores?.errors.push(item)
      return undefined
    }
    // Keep a record, not the transfer: a long title has ten thousand fragments.
    const record = toLinkSave(item)
    stores?.downloaded.push(record)
    return record
  }
}

const { ERR_NETWORK_IO_SUSPENDED, NO_SPACE_LEFT_ERROR } = FRAGMENT_ERRORS

function endsDownload(reason: string): boolean {
  return (
    reason === NO_SPACE_LEFT_ERROR ||
    reason === ERR_NETWORK_IO_SUSPENDED ||
    appSettings.getSettings().stopOnError
  )
}

const fragmentKey = ({ remoteUrl, localUrl }: Link) => `${remoteUrl}-${localUrl}`
