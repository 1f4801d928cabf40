import { toHex } from './bytes'

const WIDEVINE = 'edef8ba979d64acea3c827dcd51d21ed'

/** The key ids that the Widevine boxes in a "cenc" initialisation text name, 32 hex digits each. */
export function keyIdsOf(initData: BufferSource): string[] {
  const bytes = ArrayBuffer.isView(initData)
    ? new Uint8Array(initData.buffer, initData.byteOffset, initData.byteLength)
    : new Uint8Array(initData)
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const ids: string[] = []
  for (let at = 0; at + 32 <= bytes.length; at += view.getUint32(at)) {
    const end = at + view.getUint32(at)
    if (end < at + 32 || end > bytes.length) break
    if (toHex(bytes.subarray(at + 12, at + 28)) !== WIDEVINE) continue
    // Since version 1 of the box a list of key ids stands before its data.
    const data = at + 32 + (bytes[at + 8]! > 0 ? 4 + 16 * view.getUint32(at + 28) : 0)
    if (data <= end) ids.push(...keyIdFields(bytes.subarray(data, end)))
  }
  return [...new Set(ids)]
}

/** The data is a list of fields, each a tag and a number or a length and bytes; the key ids have the tag 0x12. */
function* keyIdFields(data: Uint8Array): Generator<string> {
  let at = 0
  const number = () => {
    let value = 0
    for (let shift = 0; at < data.length && shift < 28; shift += 7) {
      const byte = data[at++]!
      value |= (byte & 0x7f) << shift
      if (byte < 0x80) break
    }
    return value
  }
  while (at < data.length) {
    const tag = number()
    const value = number()
    if ((tag & 7) === 0) continue
    if ((tag & 7) !== 2) return
    if (tag === 0x12 && value === 16 && at + 16 <= data.length) yield toHex(data.subarray(at, at + 16))
    at += value
  }
}
