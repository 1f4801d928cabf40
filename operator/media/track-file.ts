/** A stored track, cut into what a player asks for one by one. */
import { findBox, readBoxes } from './boxes'
import { readSamples } from './samples'

export interface Fragment {
  /** In the track's own units. */
  time: number
  duration: number
  bytes: Buffer
}

export interface Track {
  /** Units of a second. */
  timescale: number
  init: Buffer
  fragments: Fragment[]
}

export function cutTrack(file: Buffer): Track {
  const boxes = readBoxes(file)
  const starts = boxes.filter(({ type }) => type === 'moof').map(({ start }) => start)
  // The fragments end where the index of random access points begins.
  const end = boxes.find(({ type }) => type === 'mfra')?.start ?? file.length
  const init = file.subarray(0, starts[0])
  const fragments = starts.map((start, i) => {
    const bytes = file.subarray(start, starts[i + 1] ?? end)
    const { time, duration } = readSamples(bytes)
    return { time, duration, bytes }
  })
  const mdhd = findBox(init, ['moov', 'trak', 'mdia', 'mdhd'])
  return { timescale: mdhd.readUInt32BE(mdhd[0] === 1 ? 20 : 12), init, fragments }
}
