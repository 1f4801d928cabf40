import { box, fullBox, readBoxes, u16, u32 } from '../boxes'

/** Names of the sample entries of H.264 and AAC, and of their encrypted forms. */
const encryptedForms: Record<string, string> = { avc1: 'encv', mp4a: 'enca' }
const path = ['moov', 'trak', 'mdia', 'minf', 'stbl']

/** Says in a track's initialisation segment that its samples are encrypted, and with which key (32 hex digits). */
export function protectInitSegment(bytes: Buffer, keyId: string): Buffer {
  const protect = (content: Buffer): Buffer =>
    Buffer.concat(
      readBoxes(content).map((child) => {
        if (path.includes(child.type)) return box(child.type, protect(child.content))
        if (child.type !== 'stsd') return box(child.type, child.content)
        // Version and number of entries, then the entries.
        const [head, list] = [child.content.subarray(0, 8), child.content.subarray(8)]
        return box('stsd', head, ...readBoxes(list).map((entry) => protectEntry(entry, keyId)))
      }),
    )
  return protect(bytes)
}

function protectEntry({ type, content }: { type: string; content: Buffer }, keyId: string): Buffer {
  const encrypted = encryptedForms[type]
  if (!encrypted) throw new Error(`Sample entry "${type}" cannot be protected`)
  const protection = box(
    'sinf',
    box('frma', Buffer.from(type, 'latin1')),
    fullBox('schm', 0, 0, Buffer.from('cenc', 'latin1'), u32(0x00010000)),
    box(
      'schi',
      // Two reserved bytes, "is protected", then the length of a sample's start vector.
      fullBox('tenc', 0, 0, u16(0), Buffer.from([1, 8]), Buffer.from(keyId, 'hex')),
    ),
  )
  return box(encrypted, content, protection)
}
