import { BinauralGraph } from './BinauralGraph'
import { headFilters } from './head-filters'
import { LimiterNode } from './LimiterNode'

/** Samples until the click on the left channel, and from there until the one on the right. */
const BEFORE = 2048
const BETWEEN = 1024
/** Long enough for the limiter, which is late by its delay and by two of its blocks. */
const LENGTH = 16_384

/** An error that is no more than rounding, and one that nobody hears in the last part of a filter. */
const NONE = 1e-5
const FAINT = 0.035

/**
 * Whether this browser renders 3D audio as it should: sends a click through each channel and compares what reaches the
 * ears with the filters. Nothing of it is heard, and no output device is opened.
 */
export async function rendersCorrectly(sampleRate: number): Promise<boolean> {
  const context = new OfflineAudioContext(2, LENGTH, sampleRate)
  const limiter = new LimiterNode(context, 2)
  limiter.setThreshold_dB(0)
  limiter.node.connect(context.destination)
  const graph = new BinauralGraph(context, limiter.node)
  graph.set3dOn(true)

  const clicks = new AudioBuffer({ numberOfChannels: 2, length: BEFORE + BETWEEN + 1, sampleRate })
  clicks.getChannelData(0)[BEFORE] = 1
  clicks.getChannelData(1)[BEFORE + BETWEEN] = 1
  const source = new AudioBufferSourceNode(context, { buffer: clicks })
  source.connect(graph.input)
  source.start()
  const heard = await context.startRendering()
  return isAccurate([heard.getChannelData(0), heard.getChannelData(1)], sampleRate)
}

/** `left` and `right` are what the ears got of the two clicks, after any delay. */
export function isAccurate(
  [left, right]: [left: Float32Array, right: Float32Array],
  sampleRate: number,
): boolean {
  const { near, far } = headFilters(sampleRate)
  const first = placeOfPeak(left) - placeOfPeak(near)
  const second = first + BETWEEN
  // What lies outside of what was heard is not a number, and no number is below it.
  const off = (ear: Float32Array, place: number, filter: Float32Array, tap: number) =>
    Math.abs((ear[place + tap] ?? NaN) - filter[tap]!)
  const errors = Array.from(
    near,
    (_, tap) =>
      off(left, first, near, tap) +
      off(right, first, far, tap) +
      off(left, second, far, tap) +
      off(right, second, near, tap),
  )
  const worst = Math.max(...errors)
  return worst < NONE || (worst < FAINT && Math.max(...errors.slice(0, errors.length / 2)) < NONE)
}

function placeOfPeak(samples: Float32Array): number {
  return samples.reduce(
    (best, sample, place) => (Math.abs(sample) > Math.abs(samples[best]!) ? place : best),
    0,
  )
}
