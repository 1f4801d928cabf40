import { fromDecibels, toDecibels } from './decibels'
import { SlidingMaximum } from './SlidingMaximum'

/** Hz; a rate outside of these limits is treated as the nearest limit. */
const MIN_SAMPLE_RATE = 22_050
const MAX_SAMPLE_RATE = 192_000
/** The part of a change of gain that is still missing when its attack or release time is over. */
const REMAINDER = 0.1

/**
 * Keeps sound below a threshold without distorting it. The output is one attack time late, so that all channels are
 * turned down far enough when a peak comes out.
 *
 * A setter that refuses its value changes nothing and returns false.
 */
export class PeakLimiter {
  private sampleRate = MAX_SAMPLE_RATE
  private channels: number
  /** Milliseconds; the buffers have room for `maxAttack`. */
  private attack!: number
  private maxAttack!: number
  /** Milliseconds until the gain is back. */
  private release!: number
  /** The highest sample that comes out. */
  private threshold!: number

  private peaks!: SlidingMaximum
  /** The samples of all channels, interleaved. */
  private delayLine!: Float32Array
  private place = 0
  /** The gain approaches `target` without reaching it, so `target` lies beyond the gain that a peak needs. */
  private target = 1
  private gain = 1

  constructor(
    sampleRate: number,
    private readonly maxChannels: number,
  ) {
    if (!(maxChannels > 0)) throw new Error('Invalid')
    this.channels = maxChannels
    this.init(20, 20, fromDecibels(-3))
    this.setSampleRate(sampleRate)
  }

  /** Allocates the buffers for every later setting, so that `process` never has to. */
  init(maxAttack: number, release: number, threshold: number): void {
    this.attack = this.maxAttack = maxAttack
    this.release = release
    this.threshold = threshold
    const longest = samplesIn(maxAttack, MAX_SAMPLE_RATE)
    this.peaks = new SlidingMaximum(longest + 1)
    this.delayLine = new Float32Array(longest * this.maxChannels)
    this.reset()
  }

  getSampleRate(): number {
    return this.sampleRate
  }

  setSampleRate(sampleRate: number): boolean {
    return this.change('sampleRate', Math.min(MAX_SAMPLE_RATE, Math.max(MIN_SAMPLE_RATE, sampleRate)))
  }

  /** At most `maxChannels`. */
  setNChannels(channels: number): boolean {
    return channels >= 1 && channels <= this.maxChannels && this.change('channels', channels)
  }

  getAttack(): number {
    return this.attack
  }

  setAttack(attack: number): boolean {
    return attack <= this.maxAttack && this.change('attack', attack)
  }

  getRelease(): number {
    return this.release
  }

  setRelease(release: number): void {
    this.release = release
  }

  getThreshold(): number {
    return this.threshold
  }

  setThreshold(threshold: number): void {
    this.threshold = threshold
  }

  getThreshold_dB(): number {
    return toDecibels(this.threshold)
  }

  setThreshold_dB(threshold: number): void {
    this.setThreshold(fromDecibels(threshold))
  }

  /** Samples by which the output is late. */
  getDelay(): number {
    return this.delay
  }

  /** Drops the sound that has not come out yet. */
  reset(): void {
    this.peaks.reset(this.delay + 1)
    this.delayLine.fill(0)
    this.place = 0
    this.target = this.gain = 1
  }

  /** Takes one array of samples for each channel, and allocates nothing. */
  process(input: readonly Float32Array[], output: readonly Float32Array[]): void {
    const { channels, threshold, delay, delayLine, peaks } = this
    if (input.length !== channels || output.length !== channels) throw new Error('Invalid')
    const attackRemainder = REMAINDER ** (1 / (delay + 1))
    const releaseRemainder = REMAINDER ** (1 / ((this.release * this.sampleRate) / 1000 + 1))

    for (let sample = 0; sample < input[0]!.length; sample++) {
      let peak = 0
      for (let channel = 0; channel < channels; channel++) {
        peak = Math.max(peak, Math.abs(input[channel]![sample]!))
      }
      const highest = peaks.add(peak)
      this.follow(highest > threshold ? threshold / highest : 1, attackRemainder, releaseRemainder)
      for (let channel = 0; channel < channels; channel++) {
        const place = this.place * channels + channel
        const heard = delayLine[place]! * this.gain
        delayLine[place] = input[channel]![sample]!
        output[channel]![sample] = Math.min(threshold, Math.max(-threshold, heard))
      }
      this.place = (this.place + 1) % delay
    }
  }

  private get delay(): number {
    return samplesIn(this.attack, this.sampleRate)
  }

  /** The layout of `delayLine` depends on these settings, so a change drops the sound in it. */
  private change(setting: 'sampleRate' | 'channels' | 'attack', value: number): true {
    if (value !== this[setting]) {
      this[setting] = value
      this.reset()
    }
    return true
  }

  private follow(needed: number, attackRemainder: number, releaseRemainder: number): void {
    const beyond = (needed - REMAINDER * this.gain) / (1 - REMAINDER)
    this.target = needed < this.gain ? Math.min(this.target, beyond) : needed
    const isAttack = this.target < this.gain
    const remainder = isAttack ? attackRemainder : releaseRemainder
    this.gain = remainder * (this.gain - this.target) + this.target
    if (isAttack) this.gain = Math.max(this.gain, needed)
  }
}

/** At least one. */
const samplesIn = (milliseconds: number, sampleRate: number) =>
  Math.max(1, Math.floor((milliseconds * sampleRate) / 1000))
