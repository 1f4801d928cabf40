/** How a loudspeaker beside the screen sounds at the ear on its side (`near`) and at the other ear (`far`). */
export interface HeadFilters {
  near: Float32Array<ArrayBuffer>
  far: Float32Array<ArrayBuffer>
}

const DEFAULT_RATE = 48_000

/** By sample rate, the first taps of each filter. The far ear gets the sound a quarter of a millisecond later. */
const beginnings: Readonly<Record<number, { taps: number; near: number[]; far: number[] }>> = {
  [DEFAULT_RATE]: {
    taps: 128,
    near: [0.302005327794689, 0.834050463311198, 0.358870144506299, -0.402484985960844],
    far: [1.00704699293225e-7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0.111994356897049, 0.317095936394751],
  },
  44_100: {
    taps: 118,
    near: [0.301510494410323, 0.848476330029347, 0.168766113089304, -0.41],
    far: [-0.000162935446957399, 0, 0, 0, 0, 0, 0, 0, 0, 0.087, 0.30297544580781],
  },
  32_000: {
    taps: 86,
    near: [0.374404543772605, 0.664060875861528, -0.266115380692148],
    far: [-0.00142038988164434, 0, 0, 0, 0.011, 0.02, 0.06, 0.257170593980838],
  },
}

/** Low tones bend round the head: both ears hear them alike. */
const BASS_GAIN = 0.5

export function headFilters(sampleRate: number): HeadFilters {
  const { taps, near, far } = beginnings[sampleRate] ?? beginnings[DEFAULT_RATE]!
  return { near: fadeOut(near, taps), far: fadeOut(far, taps) }
}

/** Appends taps that shrink by a constant factor, chosen so that all taps add up to `BASS_GAIN`. */
function fadeOut(beginning: number[], taps: number): Float32Array<ArrayBuffer> {
  const last = beginning.at(-1)!
  const rest = BASS_GAIN - beginning.reduce((sum, tap) => sum + tap, 0)
  const decay = rest / (rest + last)
  const tapAt = (place: number) => beginning[place] ?? last * decay ** (place - beginning.length + 1)
  return Float32Array.from({ length: taps }, (_, place) => tapAt(place))
}
