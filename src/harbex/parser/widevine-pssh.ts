const SYSTEM_ID = Buffer.from('edef8ba979d64acea3c827dcd51d21ed', 'hex')

/** A version 0 `pssh` box that asks Widevine for one key, as base64. */
export function createWidevinePssh(keyId: Uint8Array): string {
  const data = Buffer.concat([Buffer.of(0x12, 0x10), keyId])
  const box = Buffer.alloc(32)
  box.writeUInt32BE(box.length + data.length, 0)
  box.write('pssh', 4, 'latin1')
  SYSTEM_ID.copy(box, 12)
  box.writeUInt32BE(data.length, 28)
  return Buffer.concat([box, data]).toString('base64')
}

/**
 * The box for a key id in its usual form of groups. The first three groups are stored backwards, as in a GUID: the
 * licence server expects them so.
 */
export function createWidevinePsshFromString(keyId: string): string {
  const bytes = keyId.split('-').flatMap((group, position) => {
    const pairs = group.match(/..?/g) ?? []
    return position < 3 ? pairs.reverse() : pairs
  })
  return createWidevinePssh(Uint8Array.from(bytes, (pair) => Number.parseInt(pair, 16)))
}
