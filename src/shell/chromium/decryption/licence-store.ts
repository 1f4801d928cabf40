/**
 * Licences kept in the page's database. Their keys are encrypted with a key that the browser holds and gives to
 * nobody, this script included.
 */
import { fromHex, toHex } from './bytes'
import type { Licence } from './licence'

interface StoredLicence {
  /** Version of the module that wrote it. */
  version: string
  expires: number | null
  /** The latest time at which it was in use (ms since the epoch). */
  lastUse?: number
  keys: {
    id: string
    status: Licence['keys'][number]['status']
    iv: Uint8Array<ArrayBuffer>
    key: ArrayBuffer
  }[]
}

const WRAPPING_KEY = 'wrapping-key'

export async function storeLicence(id: string, version: string, licence: Licence): Promise<void> {
  const wrappingKey = await getWrappingKey()
  const keys = licence.keys.map(async ({ id, key, status }) => {
    const iv = crypto.getRandomValues(new Uint8Array(12))
    return {
      id,
      status,
      iv,
      key: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, wrappingKey, fromHex(key)),
    }
  })
  const stored: StoredLicence = { version, expires: licence.expires, keys: await Promise.all(keys) }
  await transact('readwrite', (licences) => licences.put(stored, id))
}

/**
 * Gives nothing when no licence is stored. Throws an "InvalidStateError" when another version of the module stored the
 * licence, or when it is damaged.
 */
export async function loadLicence(
  id: string,
  version: string,
): Promise<(Licence & { lastUse: number }) | undefined> {
  const stored: StoredLicence | undefined = await transact('readonly', (licences) => licences.get(id))
  if (!stored) return undefined
  const { expires, lastUse = 0 } = stored
  const major = (text: string) => text.split('.')[0]
  if (major(stored.version) !== major(version)) {
    throw new DOMException(`The licence is of version ${stored.version}`, 'InvalidStateError')
  }
  const wrappingKey = await getWrappingKey()
  const keys = stored.keys.map(async ({ id, status, iv, key }) => ({
    id,
    status,
    key: toHex(new Uint8Array(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, wrappingKey, key))),
  }))
  try {
    return { expires, lastUse, keys: await Promise.all(keys) }
  } catch {
    throw new DOMException('The licence is damaged', 'InvalidStateError')
  }
}

/** Keeps the time of the last use with a stored licence, which may have been removed meanwhile. */
export async function noteUse(id: string, lastUse: number): Promise<void> {
  await transact('readwrite', (licences) => {
    const found: IDBRequest<StoredLicence | undefined> = licences.get(id)
    found.onsuccess = () => found.result && licences.put({ ...found.result, lastUse }, id)
    return found
  })
}

export async function removeLicence(id: string): Promise<void> {
  await transact('readwrite', (licences) => licences.delete(id))
}

async function getWrappingKey(): Promise<CryptoKey> {
  const known: CryptoKey | undefined = await transact('readonly', (licences) => licences.get(WRAPPING_KEY))
  if (known) return known
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  // Another window may have stored its key first. `add` then fails, and both windows use that key.
  await transact('readwrite', (licences) => licences.add(made, WRAPPING_KEY)).catch(() => undefined)
  return transact('readonly', (licences) => licences.get(WRAPPING_KEY))
}

let opened: Promise<IDBDatabase> | undefined

function open(): Promise<IDBDatabase> {
  opened ??= new Promise((resolve, reject) => {
    const request = indexedDB.open('decryption-module', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('licences')
    request.onerror = () => reject(request.error)
    request.onsuccess = () => {
      // The browser closes the database when the user's data is cleared.
      request.result.onclose = () => (opened = undefined)
      resolve(request.result)
    }
  })
  opened.catch(() => (opened = undefined))
  return opened
}

/** Resolves once the change is on the disk: the operator gives a licence only once. */
async function transact<Result>(
  mode: IDBTransactionMode,
  act: (licences: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  const database = await open()
  return new Promise((resolve, reject) => {
    const transaction = database.transaction('licences', mode, { durability: 'strict' })
    const request = act(transaction.objectStore('licences'))
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = () => reject(transaction.error ?? request.error)
  })
}
