import { createCipheriv } from 'node:crypto'
import { box, fullBox, readBoxes, u16, u32 } from '../boxes'
import { readSamples } from '../samples'
import type { Subsample } from './subsamples'
import { splitPicture } from './subsamples'

export interface TrackKey {
  key: Buffer
  /** Tells the tracks of a title apart: they share the key and must not share a counter. */
  track: number
  kind: 'video' | 'audio'
}

/**
 * Encrypts a fragment with Common Encryption, scheme "cenc" (AES in counter mode). The same fragment always gives the
 * same bytes.
 */
export function encryptFragment(fragment: Buffer, { key, track, kind }: TrackKey): Buffer {
  const { time, sizes, offset } = readSamples(fragment)
  const result = Buffer.from(fragment)
  const notes: Buffer[] = []
  let at = offset
  sizes.forEach((size, number) => {
    const sample = result.subarray(at, at + size)
    const vector = startVector(track, time, number)
    const parts = kind === 'video' ? splitPicture(sample) : null
    encryptSample(sample, parts ?? [{ clear: 0, encrypted: size }], key, vector)
    notes.push(noteSample(vector, parts))
    at += size
  })
  return withNotes(result, notes, kind === 'video')
}

/** Eight bytes that no other sample of the title has: the track, the fragment's time and the sample's number in it. */
function startVector(track: number, time: number, sample: number): Buffer {
  const vector = Buffer.alloc(8)
  vector.writeUInt8(track, 0)
  vector.writeUIntBE(time, 1, 5)
  vector.writeUInt16BE(sample, 6)
  return vector
}

/** The counter runs on over the readable parts, as if the encrypted ones were joined. */
function encryptSample(sample: Buffer, parts: Subsample[], key: Buffer, vector: Buffer): void {
  const cipher = createCipheriv('aes-128-ctr', key, Buffer.concat([vector, Buffer.alloc(8)]))
  let at = 0
  for (const { clear, encrypted } of parts) {
    at += clear
    cipher.update(sample.subarray(at, at + encrypted)).copy(sample, at)
    at += encrypted
  }
}

const noteSample = (vector: Buffer, parts: Subsample[] | null) =>
  parts
    ? Buffer.concat([
        vector,
        u16(parts.length),
        ...parts.flatMap(({ clear, encrypted }) => [u16(clear), u32(encrypted)]),
      ])
    : vector

/** Puts what a player needs for decryption into the fragment's header: `senc`, and where it lies and how long it is. */
function withNotes(fragment: Buffer, notes: Buffer[], hasParts: boolean): Buffer {
  const top = readBoxes(fragment)
  const moof = top.find(({ type }) => type === 'moof')!
  const before = fragment.subarray(0, moof.start)
  const after = fragment.subarray(moof.start + 8 + moof.content.length)

  const sizes = noteSizes(notes)
  const senc = fullBox('senc', 0, hasParts ? 2 : 0, u32(notes.length), ...notes)
  const place = fullBox('saio', 0, 0, u32(1, 0))
  const grown = sizes.length + place.length + senc.length

  const header = box(
    'moof',
    ...readBoxes(moof.content).map(({ type, content }) => {
      if (type !== 'traf') return box(type, content)
      const track = readBoxes(content).map((child) => {
        const copy = box(child.type, child.content)
        if (child.type === 'trun') copy.writeInt32BE(copy.readInt32BE(16) + grown, 16)
        return copy
      })
      return box('traf', ...track, sizes, place, senc)
    }),
  )
  // `senc` ends the header, so its first note lies this far from the header's start.
  const firstNote = header.length - senc.length + 16
  header.writeUInt32BE(firstNote, header.length - senc.length - 4)
  return Buffer.concat([before, header, after])
}

function noteSizes(notes: Buffer[]): Buffer {
  const first = notes[0]?.length ?? 0
  const isEven = notes.every(({ length }) => length === first)
  return isEven
    ? fullBox('saiz', 0, 0, Buffer.from([first]), u32(notes.length))
    : fullBox('saiz', 0, 0, Buffer.from([0]), u32(notes.length), Buffer.from(notes.map(({ length }) => length)))
}
