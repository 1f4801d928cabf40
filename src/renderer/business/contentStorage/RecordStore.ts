import { createStore, del, get, keys, promisifyRequest, set, type UseStore } from 'idb-keyval'
import { log } from '@/renderer/utils/log'

/** The table of every database. */
const TABLE = 'keyvaluepairs'

/** So many records are read at a time: the browser unpacks them, with their images, while the page stands still. */
const PIECE = 20

export interface RecordKind<Stored> {
  /** Nothing for a record that is of no use. `damaged` is told the fields that make no sense. */
  read(stored: object, damaged: (field: string) => void): Stored | undefined
  /** Written by an earlier version: it is rewritten when it is met. */
  isOutdated?(stored: object): boolean
}

/**
 * The records of one kind, in a database of their own. Writes take effect in the order in which they were asked for, and
 * each is done once it would outlive the application.
 */
export class RecordStore<Stored extends object> {
  private readonly database: UseStore
  private reading?: Promise<Stored[]>

  constructor(
    private readonly name: string,
    private readonly kind: RecordKind<Stored>,
  ) {
    const database = createStore(name, TABLE)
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

  getKeys(): Promise<string[]> {
    return keys(this.database)
  }

  /** Questions asked at once share one reading: the records are large. */
  getAll(): Promise<Stored[]> {
    this.reading ??= this.readAll()
    queueMicrotask(() => (this.reading = undefined))
    return this.reading
  }

  private async readAll(): Promise<Stored[]> {
    const found = await this.readPieces().catch(() => this.readOneByOne())
    const records = found.flatMap(([key, stored]) => this.read(key, stored) ?? [])
    const outdated = found.filter(([, stored]) => isRecord(stored) && this.kind.isOutdated?.(stored))
    await Promise.allSettled(outdated.map(([key]) => this.change(key, (record) => record)))
    return records
  }

  private readPieces(): Promise<[string, unknown][]> {
    return this.database('readonly', async (table) => {
      const names = await promisifyRequest(table.getAllKeys())
      const starts = names.filter((_, place) => place % PIECE === 0)
      const pieces = starts.map((start) =>
        promisifyRequest<unknown[]>(table.getAll(IDBKeyRange.lowerBound(start), PIECE)),
      )
      const records = (await Promise.all(pieces)).flat()
      return names.map((name, place) => [name as string, records[place]])
    })
  }

  async set(key: string, record: Stored): Promise<Stored> {
    await set(key, record, this.database)
    return record
  }

  /** Writes what `make` gives for the record as it then stands; when it gives nothing, nothing changes. */
  change(key: string, make: (record: Stored | undefined) => Stored | undefined): Promise<void> {
    return this.database('readwrite', (table) => {
      const request: IDBRequest<unknown> = table.get(key)
      request.onsuccess = () => {
        const made = make(this.read(key, request.result))
        if (made) table.put(made, key)
      }
      return promisifyRequest(table.transaction)
    })
  }

  /** At no moment are there both records, or none. */
  async replace(oldKey: string, key: string, record: Stored): Promise<void> {
    await this.database('readwrite', (table) => {
      table.delete(oldKey)
      table.put(record, key)
      return promisifyRequest(table.transaction)
    })
  }

  remove(key: string): Promise<void> {
    return del(key, this.database)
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
