/** Boxes of MP4 files: a 32-bit size, four letters, then fields or further boxes. */
export interface Box {
  type: string
  /** Where the box starts in the bytes that were read. */
  start: number
  /** Without the eight bytes of size and type. */
  content: Buffer
}

export function readBoxes(bytes: Buffer): Box[] {
  const boxes: Box[] = []
  for (let start = 0; start + 8 <= bytes.length; ) {
    const size = bytes.readUInt32BE(start)
    const type = bytes.toString('latin1', start + 4, start + 8)
    if (size < 8 || start + size > bytes.length) throw new Error(`Broken box "${type}" at ${start}`)
    boxes.push({ type, start, content: bytes.subarray(start + 8, start + size) })
    start += size
  }
  return boxes
}

/** The box at a path like `['moof', 'traf', 'tfdt']`; of several with one name the first. */
export function findBox(bytes: Buffer, [type, ...below]: readonly string[]): Buffer {
  const found = readBoxes(bytes).find((box) => box.type === type)
  if (!found) throw new Error(`No box "${type}"`)
  return below.length > 0 ? findBox(found.content, below) : found.content
}

export function box(type: string, ...content: Uint8Array[]): Buffer {
  const size = content.reduce((sum, part) => sum + part.length, 8)
  return Buffer.concat([u32(size), Buffer.from(type, 'latin1'), ...content], size)
}

/** A box that begins with a version and 24 bits of flags. */
export const fullBox = (type: string, version: number, flags: number, ...content: Uint8Array[]) =>
  box(type, u32(version * 0x1000000 + flags), ...content)

export function u32(...values: number[]): Buffer {
  const bytes = Buffer.alloc(values.length * 4)
  values.forEach((value, i) => bytes.writeUInt32BE(value, i * 4))
  return bytes
}

export function u16(...values: number[]): Buffer {
  const bytes = Buffer.alloc(values.length * 2)
  values.forEach((value, i) => bytes.writeUInt16BE(value, i * 2))
  return bytes
}
