import { get, keys, promisifyRequest, type UseStore } from 'idb-keyval'
import { images, type Image, type Images } from '@/renderer/model/contents/Content'
import { readFields, text } from '@/renderer/utils/fields'
import { log } from '@/renderer/utils/log'
import { openDatabase } from './database'

/** Records that are read at a time: the page stands still while the browser unpacks them. */
const PIECE = 20

export interface RecordKind<Stored> {
  /** Returns nothing for an unusable record. `damaged` is called with each field whose value is invalid. */
  read(stored: object, damaged: (field: string) => void): Stored | undefined
  /** An earlier version has written the record: `getAll` has it rewritten. */
  isOutdated?(stored: object): boolean
}

/**
 * The records of one kind, in a database of their own. Writes take effect in the order of their calls, and resolve once
 * their data would outlive a killed application. Images are stored beside the records: writing a record keeps them,
 * only removing it removes them.
 */
export class RecordStore<Stored extends object> {
  private readonly database: UseStore
  private reading?: Promise<Stored[]>
  /** Pending while records of earlier versions are rewritten. */
  private renewal?: Promise<void>

  constructor(
    private readonly name: string,
    private readonly kind: RecordKind<Stored>,
  ) {
    const database = openDatabase(name)
    this.database = async (mode, act) => {
      try {
        return await database(mode, act)
      } catch (error) {
        console.error(`[${name}]`, error)
        throw error
      }
    }
  }

  async get(key: string): Promise<Stored | null> {
    return this.read(key, await get(key, this.database)) ?? null
  }

  /** An empty text when there is none. */
  getImage(key: string, image: Image): Promise<string> {
    return this.database('readonly', async (records) => (await imageOf(records, key, image)) ?? '')
  }

  getKeys(): Promise<string[]> {
    return keys(this.database)
  }

  async getKeysWith(image: Image): Promise<Set<string>> {
    await this.renewal
    return new Set(await this.database('readonly', (records) => keysOf(tableOf(records, image))))
  }

  /** Calls made at the same moment share one read. */
  getAll(): Promise<Stored[]> {
    this.reading ??= this.readAll()
    queueMicrotask(() => (this.reading = undefined))
    return this.reading
  }

  private async readAll(): Promise<Stored[]> {
    const found = await this.readPieces().catch(() => this.readOneByOne())
    const outdated = found.filter(([, stored]) => this.isOutdated(stored)).map(([key]) => key)
    if (outdated.length) this.renewal ??= this.renew(outdated)
    return found.flatMap(([key, stored]) => this.read(key, stored) ?? [])
  }

  private readPieces(): Promise<[string, unknown][]> {
    return this.database('readonly', async (records) => {
      const names = await keysOf(records)
      const starts = names.filter((_, place) => place % PIECE === 0)
      const pieces = starts.map((start) =>
        promisifyRequest<unknown[]>(records.getAll(IDBKeyRange.lowerBound(start), PIECE)),
      )
      const found = (await Promise.all(pieces)).flat()
      return names.map((name, place) => [name, found[place]])
    })
  }

  async set(key: string, record: Stored): Promise<Stored> {
    await this.change(key, () => record)
    return record
  }

  /**
   * Writes what `make` returns for the record as it then is, together with `images`. When `make` returns nothing,
   * nothing changes.
   */
  change(
    key: string,
    make: (record: Stored | undefined) => Stored | undefined,
    images: Images = {},
  ): Promise<void> {
    return this.write(async (records) => {
      const stored = await unlessLost<unknown>(records.get(key))
      const made = make(this.read(key, stored))
      if (made) put(records, key, made, { ...imagesIn(stored), ...images })
    })
  }

  /** Moves the images, too. Whenever the application ends, exactly one of the two records exists. */
  replace(oldKey: string, key: string, record: Stored): Promise<void> {
    return this.write(async (records) => {
      const [coverData, bannerData] = await Promise.all(
        images.map((image) => imageOf(records, oldKey, image)),
      )
      removeAll(records, oldKey)
      put(records, key, record, { coverData, bannerData })
    })
  }

  remove(key: string): Promise<void> {
    return this.write((records) => removeAll(records, key))
  }

  /** Runs `act` in one transaction: all of its writes take effect, or none. */
  private write(act: (records: IDBObjectStore) => Promise<void> | void): Promise<void> {
    return this.database('readwrite', async (records) => {
      const { transaction } = records
      const acted = async () => {
        try {
          await act(records)
        } catch (error) {
          transaction.abort()
          throw error
        }
      }
      await Promise.all([acted(), promisifyRequest(transaction)])
    })
  }

  /** Rewrites records one by one, in the background: `change` moves the images out of them. */
  private async renew(keys: string[]): Promise<void> {
    try {
      for (const key of keys) await this.change(key, (record) => record)
    } catch (error) {
      log.error(`[${this.name}] Some records are still those of an earlier version: `, error)
    } finally {
      this.renewal = undefined
    }
  }

  private isOutdated(stored: unknown): boolean {
    return isRecord(stored) && (images.some((image) => image in stored) || !!this.kind.isOutdated?.(stored))
  }

  /** Large records lie in files of their own. When one file is lost, the browser can't read several records at once. */
  private async readOneByOne(): Promise<[string, unknown][]> {
    const names = await this.getKeys()
    const answers = await Promise.allSettled(names.map((key) => get<unknown>(key, this.database)))
    return answers.flatMap((answer, place): [string, unknown][] => {
      const key = names[place]!
      if (answer.status === 'fulfilled') return [[key, answer.value]]
      log.error(`[${this.name}] The record ${key} is lost: `, answer.reason)
      return []
    })
  }

  private read(key: string, stored: unknown): Stored | undefined {
    if (stored === undefined) return undefined
    const damaged: string[] = []
    const record = isRecord(stored) ? this.kind.read(stored, (field) => damaged.push(field)) : undefined
    if (!record) log.error(`[${this.name}] The record ${key} makes no sense`)
    else if (damaged.length) log.error(`[${this.name}] The record ${key} has lost `, damaged.join(', '))
    return record
  }
}

function isRecord(stored: unknown): stored is object {
  return typeof stored === 'object' && stored !== null
}

function tableOf({ transaction }: IDBObjectStore, image: Image): IDBObjectStore {
  return transaction.objectStore(image)
}

function keysOf(table: IDBObjectStore): Promise<string[]> {
  return promisifyRequest(table.getAllKeys()) as Promise<string[]>
}

function put(records: IDBObjectStore, key: string, record: object, found: Images): void {
  records.put(record, key)
  for (const image of images) if (found[image]) tableOf(records, image).put(found[image], key)
}

function removeAll(records: IDBObjectStore, key: string): void {
  for (const table of [records, ...images.map((image) => tableOf(records, image))]) table.delete(key)
}

async function imageOf(records: IDBObjectStore, key: string, image: Image): Promise<string | undefined> {
  const found = text(await unlessLost<unknown>(tableOf(records, image).get(key)))
  return found ?? imagesIn(await unlessLost<unknown>(records.get(key)))[image]
}

/** The images that an earlier version kept in the record itself. */
function imagesIn(stored: unknown): Images {
  return isRecord(stored) ? readFields({ coverData: text, bannerData: text }, stored) : {}
}

/**
 * Large values lie in files of their own. When such a file is lost, the value is absent and the transaction goes on.
 */
function unlessLost<Value>(request: IDBRequest<Value>): Promise<Value | undefined> {
  return new Promise((resolve) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = (event) => {
      event.preventDefault()
      resolve(undefined)
    }
  })
}
