import { setTimeout as wait } from 'node:timers/promises'
import { appSettings } from '../appSettings'
import { saveStateFile } from './files'
import { toLinkSave, type Link, type LinkSave, type ManifestRecord, type StatusRecord } from './records'
import { ArrayStorage, Storage } from './stores'

/** How the fragments of a download are being fetched. */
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
/** The state of a long film is megabytes; more than this would be a load on the disk that its download needs. */
const CHARACTERS_PER_MILLISECOND = 20_000

/**
 * The state of the downloads that run in this process, and its way to the disk. A download is held from its start
 * until it ends or is stopped; a download that is not held has only its files.
 */
export class DownloadsStorageController<Transfer = unknown> {
  private readonly items = new Map<string, DownloadStores<Transfer>>()
  private requests: WriteRequest[] = []
  private isFlushing = false
  private restsUntil = 0

  /**
   * Fresh stores for a download, in place of any that it had, and their first write. Give the state that they begin
   * with here: filled afterwards, the files would be empty for a moment, and a crash then would lose the download.
   */
  create(id: string, initial: InitialState = {}): Promise<void> {
    const stores: DownloadStores<Transfer> = {
      left: new ArrayStorage(),
      downloaded: new ArrayStorage(),
      downloading: new Storage(),
      errors: new ArrayStorage(),
      params: new Storage(),
      manifest: new Storage(),
      status: new Storage(),
    }
    stores.downloaded.concat(initial.downloaded ?? [])
    stores.manifest.setItems(initial.manifest ?? {})
    stores.status.setItems(initial.status ?? {})
    this.items.set(id, stores)
    return this.sync(id, ['downloaded', 'manifest', 'status'])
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

  /** One flush at a time: what is requested meanwhile goes into the next one. */
  private async flush(): Promise<void> {
    this.isFlushing = true
    while (this.requests.length > 0) {
      await wait(Math.max(FLUSH_TIME, this.restsUntil - Date.now()))
      const requests = this.requests
      this.requests = []
      await this.write(requests)
    }
    this.isFlushing = false
  }

  /** Writes each file once, however many ask for it, and answers every request for its own files. */
  private async write(requests: WriteRequest[]): Promise<void> {
    const writes = new Map<string, Promise<number>>()
    const writeOnce = (id: string, name: WrittenStore) => {
      const key = `${name} ${id}`
      const write = writes.get(key) ?? this.writeStore(id, name)
      writes.set(key, write)
      return write
    }
    for (const { id, names, resolve, reject } of requests) {
      Promise.all(names.map((name) => writeOnce(id, name))).then(() => resolve(), reject)
    }
    const sizes = await Promise.all([...writes.values()].map((write) => write.catch(() => 0)))
    const written = sizes.reduce((sum, size) => sum + size, 0)
    this.restsUntil = Date.now() + written / CHARACTERS_PER_MILLISECOND
  }

  /** Gives the number of characters written: none for a download that is no longer held. */
  private async writeStore(id: string, name: WrittenStore): Promise<number> {
    const stores = this.items.get(id)
    if (!stores) return 0
    const text = JSON.stringify(
      name === 'downloaded' ? stores.downloaded.getItems().map(toLinkSave) : stores[name].getItems(),
    )
    await saveStateFile(id, name, text)
    return text.length
  }
}
