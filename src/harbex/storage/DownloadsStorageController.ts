import { setTimeout as wait } from 'node:timers/promises'
import { isDiskFull } from '@/patiently'
import { appSettings } from '../appSettings'
import { flushItem, flushItemInPlace } from './files'
import { FragmentLog } from './FragmentLog'
import { toLinkSave, type Link, type LinkSave, type ManifestRecord, type StatusRecord } from './records'
import { ArrayStorage, Storage } from './stores'

/** How many fragments of a download are in flight, and how many may be. */
export interface DownloadParams {
  downloadInProgress: number
  maxDownloadInProgress: number
}

/** The state of a download while it runs. `Transfer` is a fragment in transfer. */
export interface DownloadStores<Transfer> {
  /** Not yet started, in download order. */
  left: ArrayStorage<Link>
  /** On disk, in order of completion. Push records made by `toLinkSave`: whole transfers would fill the memory. */
  downloaded: ArrayStorage<LinkSave>
  downloading: Storage<Record<string, Transfer>>
  /** Failed for good in this run. */
  errors: ArrayStorage<Transfer>
  params: Storage<DownloadParams>
  manifest: Storage<ManifestRecord>
  status: Storage<StatusRecord>
  log: FragmentLog
}

/** The stores that have a file. */
export type WrittenStore = 'downloaded' | 'manifest' | 'status'

export interface InitialState {
  downloaded?: LinkSave[]
  manifest?: ManifestRecord
  status?: StatusRecord
}

interface WriteRequest {
  id: string
  names: WrittenStore[]
  resolve: () => void
  reject: (reason: unknown) => void
}

/** Milliseconds in which write requests gather. */
const FLUSH_TIME = 50
/**
 * The list of a long film's fragments is megabytes, so the longer it is, the less often it is written: one millisecond
 * of pause for so many fragments.
 */
const LISTED_PER_MILLISECOND = 5

/**
 * The state of the downloads that run in this process, and its way to the disk. A download is held from its start
 * until it ends or is stopped; a download that is not held has only its files.
 */
export class DownloadsStorageController<Transfer = unknown> {
  private readonly items = new Map<string, DownloadStores<Transfer>>()
  private requests: WriteRequest[] = []
  private isFlushing = false
  /** Downloads for which `writeGrowingList` already waits to write. */
  private readonly listsToWrite = new Set<string>()

  /**
   * Creates fresh stores for a download and writes them. Pass the state that they begin with: if it were set
   * afterwards, the files would be empty for a moment, and a crash then would lose the download.
   */
  async create(id: string, initial: InitialState = {}): Promise<void> {
    const stores: DownloadStores<Transfer> = {
      left: new ArrayStorage(),
      downloaded: new ArrayStorage(),
      downloading: new Storage(),
      errors: new ArrayStorage(),
      params: new Storage(),
      manifest: new Storage(),
      status: new Storage(),
      log: new FragmentLog(id),
    }
    stores.downloaded.concat((initial.downloaded ?? []).map(toLinkSave))
    stores.manifest.setItems(initial.manifest ?? {})
    stores.status.setItems(initial.status ?? {})
    this.items.set(id, stores)
    await this.sync(id, ['downloaded', 'manifest', 'status'])
    await stores.log.remove()
  }

  /** Resolves when the record of a fragment, just added to `downloaded`, is on disk. */
  async logDownloaded(id: string, fragment: LinkSave): Promise<void> {
    const stores = this.items.get(id)
    if (!stores || !appSettings.getSettings().saveToDisk) return
    void this.writeGrowingList(id, stores.downloaded.count())
    await stores.log.append(fragment)
  }

  /** The state in which a download ends or stops, when no fragment of it is in transfer any more. */
  async saveFinalState(id: string): Promise<void> {
    const stores = this.items.get(id)
    if (!stores) return
    try {
      await this.sync(id, ['downloaded', 'status'])
      await stores.log.remove()
    } catch (failure) {
      if (!isDiskFull(failure)) throw failure
      // The log stays, and holds what `downloaded.json` lacks.
      await flushItemInPlace(id, 'status', stores.status.getItems())
    }
  }

  /** The stores of a download that is held: `storage.getItem(id)?.left.count()`. */
  getItem(id: string): DownloadStores<Transfer> | undefined {
    return this.items.get(id)
  }

  getKeys(): string[] {
    return [...this.items.keys()]
  }

  keyExists(id: string): boolean {
    return this.items.has(id)
  }

  /** Forgets the stores and touches no file. */
  removeItem(id: string): void {
    this.items.delete(id)
  }

  /**
   * Resolves when the stores have been written, as they are by then; rejects with the file system's error. Nothing is
   * written for a download that is no longer held: its files stay as they are.
   */
  sync(id: string, names: WrittenStore | WrittenStore[]): Promise<void> {
    if (!appSettings.getSettings().saveToDisk) return Promise.resolve()
    return new Promise((resolve, reject) => {
      this.requests.push({ id, names: [names].flat(), resolve, reject })
      if (!this.isFlushing) void this.flush()
    })
  }

  private async writeGrowingList(id: string, length: number): Promise<void> {
    if (this.listsToWrite.has(id)) return
    this.listsToWrite.add(id)
    await wait(length / LISTED_PER_MILLISECOND)
    this.listsToWrite.delete(id)
    // A failure does no harm: the log has the same records.
    await this.sync(id, 'downloaded').catch(() => undefined)
  }

  /** One flush at a time: what is requested meanwhile goes into the next one. */
  private async flush(): Promise<void> {
    this.isFlushing = true
    while (this.requests.length > 0) {
      await wait(FLUSH_TIME)
      const requests = this.requests
      this.requests = []
      await this.write(requests)
    }
    this.isFlushing = false
  }

  /** Writes each file once, however many ask for it, and answers every request for its own files. */
  private async write(requests: WriteRequest[]): Promise<void> {
    const writes = new Map<string, Promise<void>>()
    const writeOnce = (id: string, name: WrittenStore) => {
      const key = `${name} ${id}`
      const write = writes.get(key) ?? this.writeStore(id, name)
      writes.set(key, write)
      return write
    }
    for (const { id, names, resolve, reject } of requests) {
      Promise.all(names.map((name) => writeOnce(id, name))).then(() => resolve(), reject)
    }
    await Promise.allSettled(writes.values())
  }

  private async writeStore(id: string, name: WrittenStore): Promise<void> {
    const stores = this.items.get(id)
    if (stores) await flushItem(id, name, stores[name].getItems())
  }
}
