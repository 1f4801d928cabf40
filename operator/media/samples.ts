/** The samples (pictures, or short stretches of sound) of one MP4 fragment. */
import { findBox, readBoxes } from './boxes'

export interface FragmentSamples {
  /** Decode time of the first sample, in the track's own units. */
  time: number
  /** In the same units. */
  duration: number
  sizes: number[]
  /** Place of the first sample in the fragment; the others follow without a gap. */
  offset: number
}

/** Reads a fragment with one track and one run of samples, as `make-titles.mjs` writes them. */
export function readSamples(fragment: Buffer): FragmentSamples {
  const moof = findBox(fragment, ['moof'])
  const time = findBox(moof, ['traf', 'tfdt'])
  const header = findBox(moof, ['traf', 'tfhd'])
  const runs = readBoxes(findBox(moof, ['traf'])).filter(({ type }) => type === 'trun')
  const run = runs[0]?.content
  if (!run || runs.length > 1) throw new Error(`A fragment with ${runs.length} runs of samples`)

  const defaults = readDefaults(header)
  const flags = run.readUInt32BE(0) & 0xffffff
  const count = run.readUInt32BE(4)
  if (!(flags & 0x1)) throw new Error('A run of samples without its place')
  const offset = run.readInt32BE(8)
  let at = 12 + (flags & 0x4 ? 4 : 0)
  const next = () => run.readUInt32BE((at += 4) - 4)
  const sizes: number[] = []
  let duration = 0
  for (let sample = 0; sample < count; sample++) {
    duration += flags & 0x100 ? next() : defaults.duration
    sizes.push(flags & 0x200 ? next() : defaults.size)
    if (flags & 0x400) next()
    if (flags & 0x800) next()
  }
  return {
    time: time[0] === 1 ? Number(time.readBigUInt64BE(4)) : time.readUInt32BE(4),
    duration,
    sizes,
    offset,
  }
}

/** What holds for every sample of a track fragment that does not say otherwise. */
function readDefaults(tfhd: Buffer): { duration: number; size: number } {
  const flags = tfhd.readUInt32BE(0) & 0xffffff
  let at = 8
  const field = (flag: number, size: number) => {
    if (!(flags & flag)) return 0
    at += size
    return size === 4 ? tfhd.readUInt32BE(at - 4) : 0
  }
  field(0x1, 8)
  field(0x2, 4)
  return { duration: field(0x8, 4), size: field(0x10, 4) }
}
