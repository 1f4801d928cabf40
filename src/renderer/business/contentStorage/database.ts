import { promisifyRequest, type UseStore } from 'idb-keyval'
import { images } from '@/renderer/model/contents/Content'

/** The tables of every database. Images have tables of their own, so that reading all records does not load them. */
const RECORDS = 'keyvaluepairs'
const TABLES = [RECORDS, ...images]

/** Version 1 had no tables for images. */
const VERSION = 2

/** Each action gets the table of the records; its `transaction` covers those of the images, too. */
export function openDatabase(name: string): UseStore {
  let opened: Promise<IDBDatabase> | undefined
  const forget = () => (opened = undefined)
  return async (mode, act) => {
    const database = await (opened ??= open(name, forget))
    return act(database.transaction(TABLES, mode).objectStore(RECORDS))
  }
}

async function open(name: string, onEnd: () => void): Promise<IDBDatabase> {
  try {
    const request = indexedDB.open(name, VERSION)
    request.onupgradeneeded = () => {
      const { result: database } = request
      const missing = TABLES.filter((table) => !database.objectStoreNames.contains(table))
      for (const table of missing) database.createObjectStore(table)
    }
    const database = await promisifyRequest(request)
    database.onclose = onEnd
    return database
  } catch (error) {
    onEnd()
    throw error
  }
}
