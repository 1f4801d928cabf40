import { get, keys, promisifyRequest, type UseStore } from 'idb-keyval'
import { images, type Image, type Images } from '@/renderer/model/contents/Content'
import { readFields, text } from '@/renderer/utils/fields'
import { log } from '@/renderer/utils/log'
import { openDatabase } from './database'

/** So many records are read at a time: the browser unpacks them while the page stands still. */
const PIECE = 20

export interface RecordKind<Stored> {
  /** Nothing for a record that is of no use. `damaged` is told the fields that make no sense. */
  read(stored: object, damaged: (field: string) => void): Stored | undefined
  /** Written by an earlier version: it is rewritten when it is met. */
  isOutdated?(stored: object): boolean
}

/**
 * The records of one kind, in a database of their own. Writes take effect in the order in which they were asked for, and
 * each is done once it would outlive the application. Images lie beside the records: whatever is written of one, they
 * stay until it is removed.
 */
export class RecordStore<Stored extends object> {
  private readonly database: UseStore
  private reading?: Promise<Stored[]>
  /** Brings the records of earlier versions up to date. */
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

  /** Questions asked at once share one reading. */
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
   * Writes what `make` gives for the record as it then stands, with these images; when it gives nothing, nothing
   * changes.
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

  /** The images stay. At no moment are there both records, or none. */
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

  /** All that `act` does takes effect, or nothing. */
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

  /** One after the other, beside all else: an earlier version kept the images in the records. */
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

  /** Large records lie in files of their own. When one of those is lost, the browser refuses to read all together. */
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

/** What an earlier version kept in the record itself. */
function imagesIn(stored: unknown): Images {
  return isRecord(stored) ? readFields({ coverData: text, bannerData: text }, stored) : {}
}

/** A large value lies in a file of its own. Without it there is nothing to read, and all else goes on. */
function unlessLost<Value>(request: IDBRequest<Value>): Promise<Value | undefined> {
  return new Promise((resolve) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = (event) => {
      event.preventDefault()
      resolve(undefined)
    }
  })
}
