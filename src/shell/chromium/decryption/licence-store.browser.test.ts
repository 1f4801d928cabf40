import { expect, test } from 'vitest'
import { keyIdsOf } from './init-data'
import { loadLicence, removeLicence, storeLicence } from './licence-store'
import type { Licence } from './licence'
import { fromHex, toHex } from './bytes'

const key = '00112233445566778899aabbccddeeff'
const licence: Licence = { keys: [{ id: 'a'.repeat(32), key, status: 'usable' }], expires: null }

test('a stored licence gives its keys back, and shows them to nobody who reads the database', async () => {
  await storeLicence('film', '1.0.0', licence)
  expect(await loadLicence('film', '1.4.0')).toMatchObject(licence)

  const wrappingKey = (await database((licences) => licences.get('wrapping-key'))) as CryptoKey
  await expect(crypto.subtle.exportKey('raw', wrappingKey)).rejects.toThrow()
  const stored = (await database((licences) => licences.get('film'))) as { keys: { key: ArrayBuffer }[] }
  expect(toHex(new Uint8Array(stored.keys[0]!.key))).not.toContain(key)

  // A damaged licence has to throw, so that the player asks for a new one.
  new Uint8Array(stored.keys[0]!.key).fill(0)
  await database((licences) => licences.put(stored, 'film'))
  await expect(loadLicence('film', '1.0.0')).rejects.toThrow(
    expect.objectContaining({ name: 'InvalidStateError' }),
  )

  await removeLicence('film')
  expect(await loadLicence('film', '1.0.0')).toBeUndefined()
})

function database(act: (licences: IDBObjectStore) => IDBRequest): Promise<unknown> {
  return new Promise((resolve) => {
    indexedDB.open('decryption-module').onsuccess = ({ target }) => {
      const { result } = target as IDBOpenDBRequest
      const request = act(result.transaction('licences', 'readwrite').objectStore('licences'))
      request.onsuccess = () => resolve(request.result)
    }
  })
}

const widevine = 'edef8ba979d64acea3c827dcd51d21ed'
const other = '9a04f07998404286ab92e65be0885f95'
const [one, two] = ['1'.repeat(32), '2'.repeat(32)]
test.each([
  ['a plain box', `0000003270737368 00000000 ${widevine} 00000012 1210${one}`, [one]],
  [
    'a box with more fields',
    `0000003a70737368 00000000 ${widevine} 0000001a 0801 1210${one} 2204 61626364`,
    [one],
  ],
  [
    'a box that lists its keys',
    `0000004670737368 01000000 ${widevine} 00000001 ${two} 00000012 1210${one}`,
    [one],
  ],
  [
    'a box behind that of another system',
    `0000002270737368 00000000 ${other} 00000002 1210 0000003270737368 00000000 ${widevine} 00000012 1210${two}`,
    [two],
  ],
  ['a box that ends too soon', `0000003270737368 00000000 ${widevine} 00000012 1210`, []],
])('the key of a title is found in %s', (_, text, ids) => {
  expect(keyIdsOf(fromHex(text.replaceAll(' ', '')))).toEqual(ids)
})
