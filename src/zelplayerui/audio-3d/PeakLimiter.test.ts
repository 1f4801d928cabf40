/*
 * Checks `SlidingMaximum` against a plain `Math.max` over a slice, and `PeakLimiter` by the
 * samples that come out of it. `noise` supplies repeatable sound, and `limit` feeds it to a
 * limiter whose state carries over from block to block. The expected numbers follow from the
 * defaults: an attack of 20 ms is 960 samples at 48 000 Hz, and -3 dB is a threshold of about
 * 0.708.
 */
import { expect, test } from 'vitest'
import { PeakLimiter } from './PeakLimiter'
import { SlidingMaximum } from './SlidingMaximum'

/** Random samples, but the same in every run. */
function noise(length: number, seed = 1): Float32Array {
  return Float32Array.from(
    { length },
    () => ((seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647) * 2 - 1,
  )
}

test.each([1, 2, 10, 883, 961])('the highest of the last %i values is always known', (length) => {
  // Once the falling ramp fills the window, each value that is overwritten was the highest of its
  // section, so every step forces a new search.
  const values = [
    ...noise(5000).map(Math.abs),
    ...Array.from({ length: 1500 }, (_, place) => 1 - place / 1500),
  ]
  const highest = new SlidingMaximum(length)
  highest.reset(length)
  for (const [place, value] of values.entries()) {
    expect(highest.add(value)).toBe(Math.max(...values.slice(Math.max(0, place + 1 - length), place + 1)))
  }
})

/** Processes the sound in blocks, as an audio graph does. */
function limit(limiter: PeakLimiter, sound: Float32Array): Float32Array {
  const result = new Float32Array(sound.length)
  for (let start = 0; start < sound.length; start += 256) {
    limiter.process([sound.subarray(start, start + 256)], [result.subarray(start, start + 256)])
  }
  return result
}

test('sound below the threshold comes later, and otherwise as it was', () => {
  const limiter = new PeakLimiter(48_000, 1)
  const sound = noise(4096).map((sample) => sample * 0.7)
  // 0.7 is just below the threshold, so the gain stays exactly 1 and the samples must be equal,
  // not merely close.
  expect(limit(limiter, sound).subarray(960)).toEqual(sound.subarray(0, 4096 - 960))
})

test('a peak is met by a gain that has come down smoothly, and goes back', () => {
  const limiter = new PeakLimiter(48_000, 1)
  const sound = new Float32Array(8000).fill(0.5)
  sound[1000] = 1
  const heard = limit(limiter, sound)
  const threshold = 10 ** (-3 / 20)
  expect(heard[1960]).toBeCloseTo(threshold, 5)
  expect(heard[1959]! / 0.5).toBeCloseTo(threshold, 2)
  expect(heard[7999]).toBeCloseTo(0.5, 3)
  // Begins at 961 because `sound[0]` comes out at 960, after silence; that step from 0 to 0.5 is
  // no change of gain.
  const steps = heard.subarray(961, 1960).map((sample, place) => Math.abs(sample - heard[960 + place]!))
  expect(Math.max(...steps)).toBeLessThan(0.001)
})

test('nothing is louder than the threshold, whatever comes and however fast it must act', () => {
  const limiter = new PeakLimiter(44_100, 1)
  limiter.setThreshold_dB(-6)
  expect([limiter.setAttack(21), limiter.setAttack(0), limiter.getDelay()]).toEqual([false, true, 1])
  const loudest = Math.max(
    ...limit(
      limiter,
      noise(20_000).map((sample) => sample * 3),
    ).map(Math.abs),
  )
  // The output is stored as 32-bit floats, so the limit must be rounded likewise before the two
  // are compared.
  expect(loudest).toBeLessThanOrEqual(Math.fround(10 ** (-6 / 20)))
})

test('after a change of rate or channels a limiter works like a new one; more channels than at first are refused', () => {
  const loud = noise(4000).map((sample) => sample * 3)
  const limiter = new PeakLimiter(48_000, 2)
  limiter.process([loud, loud], [new Float32Array(4000), new Float32Array(4000)])
  expect([limiter.setNChannels(3), limiter.setNChannels(0), limiter.setNChannels(1)]).toEqual([
    false,
    false,
    true,
  ])
  // 8000 Hz is raised to the lowest rate, 22 050 Hz, where 20 ms are 441 samples.
  for (const [rate, delay] of [
    [192_000, 3840],
    [44_100, 882],
    [8000, 441],
  ] as const) {
    limiter.setSampleRate(rate)
    expect(limiter.getDelay()).toBe(delay)
    expect(limit(limiter, loud)).toEqual(limit(new PeakLimiter(rate, 1), loud))
  }
})
