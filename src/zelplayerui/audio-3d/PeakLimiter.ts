import { SlidingMaximum } from './SlidingMaximum'

/** Milliseconds; the buffers are made for it. */
const MAX_ATTACK = 20
/** What is left of the way to a new gain after its time. */
const REMAINDER = 0.1

/**
 * Keeps sound below a threshold without distorting it. It sees each peak one attack time before it is heard, and by then
 * has turned all channels down as far as the peak needs.
 */
export class PeakLimiter {
  private attack = MAX_ATTACK
  /** Milliseconds until the gain is back. */
  private release = 20
  /** The highest sample that comes out. */
  private threshold = fromDecibels(-3)

  private readonly peaks: SlidingMaximum
  /** One frame of all channels after the other. */
  private readonly delayLine: Float32Array
  private place = 0
  /** The gain heads for `target`, which lies beyond what a peak needs, to be there in time. */
  private target = 1
  private gain = 1

  constructor(
    readonly sampleRate: number,
    readonly channels: number,
  ) {
    if (!(channels > 0)) throw new Error('Invalid')
    const delay = this.getDelay()
    this.peaks = new SlidingMaximum(delay + 1)
    this.delayLine = new Float32Array(delay * channels)
    this.reset()
  }

  /** Samples that the sound comes later. */
  getDelay(): number {
    return Math.max(1, Math.floor((this.attack * this.sampleRate) / 1000))
  }

  /** Milliseconds. False when it is longer than the limiter can look ahead. */
  setAttack(attack: number): boolean {
    if (!(attack <= MAX_ATTACK)) return false
    this.attack = attack
    this.reset()
    return true
  }

  setRelease(release: number): void {
    this.release = release
  }

  setThreshold_dB(threshold: number): void {
    this.threshold = fromDecibels(threshold)
  }

  /** Forgets the sound that is on its way. */
  reset(): void {
    this.peaks.reset(this.getDelay() + 1)
    this.delayLine.fill(0)
    this.place = 0
    this.target = this.gain = 1
  }

  /** One array of samples for each channel; makes nothing new while it works. */
  process(input: readonly Float32Array[], output: readonly Float32Array[]): void {
    const { channels, threshold, delayLine, peaks } = this
    if (input.length !== channels || output.length !== channels) throw new Error('Invalid')
    const delay = this.getDelay()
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

  private follow(needed: number, attackRemainder: number, releaseRemainder: number): void {
    const beyond = (needed - REMAINDER * this.gain) / (1 - REMAINDER)
    this.target = needed < this.gain ? Math.min(this.target, beyond) : needed
    const isAttack = this.target < this.gain
    const remainder = isAttack ? attackRemainder : releaseRemainder
    this.gain = remainder * (this.gain - this.target) + this.target
    if (isAttack) this.gain = Math.max(this.gain, needed)
  }
}

const fromDecibels = (decibels: number) => 10 ** (decibels / 20)
