/*
 * Checks what the media host answers against the stored sample files and against its own
 * manifests. Fragments are fetched as a player would fetch them, decrypted with the key from a
 * licence and compared with the clear originals. Other tests walk every timeline, look for
 * repeated start vectors, and try licences and made-up titles with good and bad requests.
 */
import { createDecipheriv } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { describe, expect, it } from 'vitest'
import { findBox } from './boxes'
import { answerLicence, answerMedia, madeUpTitle, sampleTitles } from './index'
import { readSamples } from './samples'
import { cutTrack } from './track-file'

const stored = async (title: string, track: string) =>
  cutTrack(await readFile(new URL(`samples/${title}/${track}.mp4`, import.meta.url)))

/**
 * A missing path throws here with its name, so tests that expect a null call `answerMedia`
 * directly.
 */
const served = async (title: string, path: string) => {
  const answer = await answerMedia(title, path)
  if (!answer) throw new Error(`No ${path}`)
  return Buffer.from(answer.body)
}

/** Undoes the encryption the way a player does: by the notes in the fragment's header alone. */
function decrypt(fragment: Buffer, key: Buffer): Buffer[] {
  const { sizes, offset } = readSamples(fragment)
  const traf = findBox(fragment, ['moof', 'traf'])
  // The first four bytes of `senc` are its version and flags; flag 2 says that samples are split
  // into clear and encrypted parts.
  const isSplit = (findBox(traf, ['senc']).readUInt32BE(0) & 2) > 0
  const lengths = findBox(traf, ['saiz'])
  // `saio` holds flags, a count and then, at byte 8, the place of the first sample's note, taken
  // here as counted from the fragment's start.
  let note = findBox(traf, ['saio']).readUInt32BE(8)
  let at = offset
  return sizes.map((size, number) => {
    const vector = fragment.subarray(note, note + 8)
    // The 8 bytes of the vector fill the upper half of the counter block and the block count
    // starts at 0. One decipher serves the whole sample, because the key stream runs on across the
    // clear parts.
    const decipher = createDecipheriv('aes-128-ctr', key, Buffer.concat([vector, Buffer.alloc(8)]))
    const parts = isSplit ? fragment.readUInt16BE(note + 8) : 0
    const pieces: Buffer[] = []
    let from = at
    for (let part = 0; part < parts; part++) {
      // A note is 8 bytes of vector, 2 bytes for the number of parts, then 6 bytes a part: 2 for
      // the clear length and 4 for the encrypted one. The second part is thus read at 16 and 18.
      const [clear, encrypted] = [fragment.readUInt16BE(note + 10 + part * 6), fragment.readUInt32BE(note + 12 + part * 6)]
      pieces.push(fragment.subarray(from, from + clear))
      pieces.push(decipher.update(fragment.subarray(from + clear, from + clear + encrypted)))
      from += clear + encrypted
    }
    if (!isSplit) pieces.push(decipher.update(fragment.subarray(at, (from = at + size))))
    // The parts must cover the sample exactly, or the next one would be read from the wrong place.
    expect(from).toBe(at + size)
    // Byte 4 of `saiz` is a size common to all notes; 0 means that each has its own, listed from
    // byte 9 on. A note with two parts takes 8 + 2 + 12 = 22 bytes.
    note += lengths[4] || lengths[9 + number]!
    at += size
    return Buffer.concat(pieces)
  })
}

/**
 * Asks for one key and returns the fields of the JSON answer beside the HTTP status, so a test can
 * match both at once.
 */
function licence(keyId: string, policy: Parameters<typeof answerLicence>[1]) {
  const message = Buffer.from(JSON.stringify({ type: 'licence', version: 1, keyIds: [keyId] }))
  const { status, body } = answerLicence(message, policy)
  return { status, ...JSON.parse(Buffer.from(body).toString()) }
}

describe('sample titles', () => {
  it.each(['video-720', 'audio-eng'])('%s comes back whole with the key of the licence', async (track) => {
    const title = sampleTitles.find(({ keyId }) => keyId)!
    const { keys } = licence(title.keyId!, { type: 'usable', until: null })
    const { fragments } = await stored(title.name, track)
    for (const { time, bytes } of fragments) {
      const fragment = await served(title.name, `${track}/${time}.m4s`)
      const { sizes, offset } = readSamples(bytes)
      // Samples lie without gaps, so one slice as long as the sum of their sizes holds them all.
      const clear = bytes.subarray(offset, offset + sizes.reduce((sum, size) => sum + size, 0))
      // A stretch of the stored samples must not turn up unchanged, which shows that the served
      // fragment is encrypted at all.
      expect(fragment.includes(clear.subarray(200, 1000))).toBe(false)
      expect(Buffer.concat(decrypt(fragment, Buffer.from(keys[0].key, 'hex'))).equals(clear)).toBe(true)
    }
  })

  it('never share a start vector between two samples of a title', async () => {
    // In counter mode a vector used twice under one key repeats the key stream. All tracks
    // therefore share this set, which is as large as the count of samples only if none repeats.
    const vectors = new Set<string>()
    let samples = 0
    for (const track of ['video-360', 'video-540', 'video-720', 'audio-fre', 'audio-eng'])
      for (const { time } of (await stored('orbits', track)).fragments) {
        const fragment = await served('orbits', `${track}/${time}.m4s`)
        const traf = findBox(fragment, ['moof', 'traf'])
        let note = findBox(traf, ['saio']).readUInt32BE(8)
        const lengths = findBox(traf, ['saiz'])
        readSamples(fragment).sizes.forEach((_, number) => {
          vectors.add(fragment.toString('hex', note, note + 8))
          note += lengths[4] || lengths[9 + number]!
          samples++
        })
      }
    expect(vectors.size).toBe(samples)
  })

  it.each(sampleTitles)('$name has every fragment of its manifest, up to its last second', async ({ name, duration }) => {
    const manifest = (await served(name, 'manifest.mpd')).toString()
    expect(manifest).toContain(`mediaPresentationDuration="PT${duration}S"`)
    // The piece before the first set is the manifest's head and is dropped.
    const sets = manifest.split('<AdaptationSet').slice(1)
    expect(sets.map((set) => /contentType="(\w+)"/.exec(set)?.[1])).toEqual(['video', 'audio', 'audio', 'text'])
    for (const set of sets) {
      const timescale = Number(/timescale="(\d+)"/.exec(set)?.[1])
      const ids = [...set.matchAll(/<Representation id="([^"]+)"/g)].map((found) => found[1]!)
      let time = 0
      for (const [, length, repeat] of set.matchAll(/<S (?:t="0" )?d="(\d+)"(?: r="(\d+)")?/g))
        for (let i = 0; i <= Number(repeat ?? 0); i++) {
          for (const id of ids) {
            const fragment = await served(name, `${id}/${time}.m4s`)
            expect(readSamples(fragment)).toMatchObject({ time, duration: Number(length) })
          }
          time += Number(length)
        }
      // The lengths must add up to the whole title exactly, without a rounding remainder.
      expect(time / timescale).toBe(duration)
    }
  })
})

describe('licences', () => {
  const keyId = sampleTitles[0]!.keyId!
  const end = Date.UTC(2030, 0)

  // An `until` of 0 must come back as 0: it is a real time and must not be confused with null,
  // which means no end.
  it.each([
    [{ type: 'usable', until: end }, 'usable', end],
    [{ type: 'usable', until: null }, 'usable', null],
    [{ type: 'usable', until: 0 }, 'usable', 0],
    [{ type: 'expired', since: 5 }, 'expired', 5],
    [{ type: 'output-restricted' }, 'output-restricted', null],
  ] as const)('%j', (policy, status, expires) => {
    expect(licence(keyId, policy)).toMatchObject({ status: 200, keys: [{ id: keyId, status }], expires })
  })

  it('know a key by its id read as a GUID', () => {
    const [a, b, c] = [keyId.slice(0, 8), keyId.slice(8, 12), keyId.slice(12, 16)]
    // A GUID stores its first three groups with the bytes reversed, so `a1b2` becomes `b2a1`; the
    // last eight bytes keep their order.
    const swap = (group: string) => Buffer.from(group, 'hex').reverse().toString('hex')
    const swapped = swap(a) + swap(b) + swap(c) + keyId.slice(16)
    expect(licence(swapped, { type: 'usable', until: null }).keys[0].id).toBe(keyId)
  })

  it('are refused by policy, for unknown keys and for messages that are none', () => {
    const refusal = { type: 'refused', status: 403, code: 2332, message: 'No right' } as const
    expect(licence(keyId, refusal)).toMatchObject({ status: 403, code: 2332, message: 'No right' })
    expect(licence('0'.repeat(32), { type: 'usable', until: null }).status).toBe(404)
    // These fail in different ways: no JSON at all, JSON that is not an object, and a key id that
    // is a number.
    for (const text of ['', 'null', '{"type":"licence","version":1,"keyIds":[7]}'])
      expect(answerLicence(Buffer.from(text), { type: 'usable', until: null }).status).toBe(400)
  })
})

describe('made-up titles', () => {
  it('have as many fragments as wanted, each of the exact length and with its own bytes', async () => {
    const title = madeUpTitle({ fragments: 10_000, bytes: 1_000_000 })
    // Ten thousand fragments of 2 units make one entry with 9999 repeats, and the last starts at
    // 9999 × 2 = 19998. So 20000 lies past the end and 1 falls between two starts.
    expect((await served(title, 'manifest.mpd')).toString()).toContain('<S t="0" d="2" r="9999"/>')
    const [first, last] = [await served(title, 'video-high/0.m4s'), await served(title, 'video-high/19998.m4s')]
    expect([first.length, last.length]).toEqual([1_000_000, 1_000_000])
    expect(first.equals(last)).toBe(false)
    for (const path of ['video-high/20000.m4s', 'video-high/1.m4s', 'video-high/x.m4s', 'other/0.m4s', ''])
      expect(await answerMedia(title, path)).toBeNull()
  })
})
