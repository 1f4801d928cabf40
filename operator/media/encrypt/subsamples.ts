/** A stretch of a sample: first bytes that stay readable, then encrypted ones. */
export interface Subsample {
  clear: number
  encrypted: number
}

/** Enough for the slice headers of our films: decoders read them before anything is decrypted. */
const sliceHeader = 64
const mostClear = 0xffff

/**
 * Splits a coded picture (H.264 units, each after its length in four bytes). Only the slices' data is encrypted, in
 * whole blocks of 16 bytes; parameter sets and other units stay readable.
 */
export function splitPicture(sample: Buffer): Subsample[] {
  const parts: Subsample[] = []
  let clear = 0
  const add = (encrypted: number) => {
    for (; clear > mostClear; clear -= mostClear) parts.push({ clear: mostClear, encrypted: 0 })
    parts.push({ clear, encrypted })
    clear = 0
  }
  for (let at = 0; at < sample.length; ) {
    const length = 4 + sample.readUInt32BE(at)
    if (at + length > sample.length) throw new Error('A coded picture ends within a unit')
    const type = sample.readUInt8(at + 4) & 0x1f
    const isSlice = type >= 1 && type <= 5
    const encrypted = isSlice ? Math.max(0, Math.floor((length - 5 - sliceHeader) / 16) * 16) : 0
    clear += length - encrypted
    if (encrypted > 0) add(encrypted)
    at += length
  }
  if (clear > 0) add(0)
  return parts
}
