import { BinauralGraph } from './BinauralGraph'
import { headFilters } from './head-filters'
import { LimiterNode } from './LimiterNode'

/** Samples until the click on the left channel, and from there until the one on the right. */
const BEFORE = 2048
const BETWEEN = 1024
/** Long enough for the limiter's delay. */
const LENGTH = 8192

/** Errors below `NONE` are rounding; in the second half of a filter nobody hears errors below `FAINT`. */
const NONE = 1e-5
const FAINT = 0.035

/**
 * The greatest and the mean difference between output and filters: over all taps, and over their first half. Both means
 * are shares of all taps, so that `meanErrorHalf` says how much of `meanError` lies in the first half.
 */
export interface Accuracy {
  maxError: number
  meanError: number
  maxErrorHalf: number
  meanErrorHalf: number
  isGood: boolean
}

/** Sends a click through each channel, and compares what reaches the ears with the filters. No output device is opened. */
export async function measureAccuracy(sampleRate: number): Promise<Accuracy> {
  const context = new OfflineAudioContext(2, LENGTH, sampleRate)
  const limiter = new LimiterNode(context, 2, LENGTH)
  limiter.setThreshold_dB(0)
  limiter.mute(true)
  limiter.connect(context.destination)
  const graph = new BinauralGraph(context, limiter.getScriptNode())
  graph.set3dOn(true)

  const clicks = new AudioBuffer({ numberOfChannels: 2, length: BEFORE + BETWEEN + 1, sampleRate })
  clicks.getChannelData(0)[BEFORE] = 1
  clicks.getChannelData(1)[BEFORE + BETWEEN] = 1
  const source = new AudioBufferSourceNode(context, { buffer: clicks })
  source.connect(graph.input)
  source.start()
  try {
    await context.startRendering()
    return checkOutputValues(limiter.getRecordBuffer(), sampleRate)
  } finally {
    limiter.destroy()
  }
}

/** `left` and `right` are what each ear got of the two clicks; any delay is allowed. */
export function checkOutputValues(
  [left, right]: readonly Float32Array[],
  sampleRate: number,
  gain = 1,
): Accuracy {
  const { near, far } = headFilters(sampleRate)
  const first = placeOfPeak(left!) - placeOfPeak(near)
  const second = first + BETWEEN
  // A tap outside of the recording makes the error NaN, which is not below any limit, so the test fails.
  const off = (ear: Float32Array, place: number, filter: Float32Array, tap: number) =>
    Math.abs((ear[place + tap] ?? NaN) - gain * filter[tap]!)
  const errors = Array.from(
    near,
    (_, tap) =>
      off(left!, first, near, tap) +
      off(right!, first, far, tap) +
      off(left!, second, far, tap) +
      off(right!, second, near, tap),
  )
  const half = errors.slice(0, errors.length / 2)
  const maxError = Math.max(...errors)
  const maxErrorHalf = Math.max(...half)
  return {
    maxError,
    meanError: sum(errors) / errors.length,
    maxErrorHalf,
    meanErrorHalf: sum(half) / errors.length,
    isGood: maxError < NONE || (maxError < FAINT && maxErrorHalf < NONE),
  }
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)

function placeOfPeak(samples: Float32Array): number {
  return samples.reduce(
    (best, sample, place) => (Math.abs(sample) > Math.abs(samples[best]!) ? place : best),
    0,
  )
}
