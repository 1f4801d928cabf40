/*
 * Empties the object stores of a database in a single transaction; the stores themselves remain.
 */
import { promisifyRequest } from 'idb-keyval'
import { openDatabase } from '@/renderer/business/contentStorage/database'

/** Removes all records and their images. */
export function clearDatabase(name: string): Promise<void> {
  return openDatabase(name)('readwrite', ({ transaction }) => {
    for (const table of transaction.objectStoreNames) transaction.objectStore(table).clear()
    // Settles with the whole transaction, not with a single `clear`.
    return promisifyRequest(transaction)
  })
}
