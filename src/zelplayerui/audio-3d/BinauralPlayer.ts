import { BinauralGraph } from './BinauralGraph'
import { fromDecibels, toDecibels } from './decibels'
import { LimiterNode } from './LimiterNode'
import { type Accuracy, measureAccuracy } from './self-test'

/** The sample rates that have filters of their own. Any other rate uses the filters of the first. */
const SAMPLE_RATES = [48_000, 44_100, 32_000]
/** Samples. With larger frames the limiter would delay the sound too much. */
const MAX_FRAME_SIZE = 4096

/** Renders the sound of one media element, which then plays no sound of its own. */
export class BinauralPlayer {
  private context: AudioContext | undefined
  private limiter: LimiterNode | undefined
  private element: HTMLMediaElement | undefined
  private source: MediaElementAudioSourceNode | undefined
  private graph: BinauralGraph | undefined
  private hasConvolver = true
  private hasLimiter = true
  private isSpatial = false
  /** Linear factors, not decibels. */
  private readonly gains = { all: 1, left: 1, right: 1 }
  private readonly mutes = { all: false, left: false, right: false }
  private isTesting = false
  /** One for each of `SAMPLE_RATES`. */
  private accuracies: Accuracy[] = []

  /** Tests, without a sound, whether 3D audio is exact on this machine at each of `SAMPLE_RATES`. */
  async playTests(): Promise<void> {
    this.isTesting = true
    try {
      this.accuracies = await Promise.all(SAMPLE_RATES.map((rate) => measureAccuracy(rate)))
    } finally {
      this.isTesting = false
    }
  }

  areTestsRunning(): boolean {
    return this.isTesting
  }

  isBinauralAvailable(): boolean {
    return this.isAccurate && (this.limiter?.getFrameSize() ?? 0) <= MAX_FRAME_SIZE
  }

  /** Opens the audio output unless it is open already. False when that fails. */
  initAudioContext(): boolean {
    if (this.context) return true
    try {
      const context = new AudioContext()
      this.limiter = new LimiterNode(context, 2)
      this.context = context
      return true
    } catch (error) {
      console.error('[binaural] could not create audio context', error)
      return false
    }
  }

  playMediaElement(element: HTMLMediaElement, withConvolver = true, withLimiter = true): boolean {
    if (!this.initAudioContext()) return false
    if (element !== this.element) {
      this.source?.disconnect()
      this.source = this.context!.createMediaElementSource(element)
      this.element = element
    }
    return this.createBinauralizerGraph(withConvolver, withLimiter)
  }

  getMediaElement(): HTMLMediaElement | undefined {
    return this.element
  }

  /** Connects the sound anew. Without the convolver 3D audio, gains and mutes have no effect. */
  createBinauralizerGraph(withConvolver = true, withLimiter = true): boolean {
    const { context, limiter } = this
    this.clearGraph()
    this.hasConvolver = withConvolver
    this.hasLimiter = withLimiter
    if (!context || !limiter) return false

    let next: AudioNode = context.destination
    if (withLimiter) {
      limiter.reset()
      limiter.connect(next)
      next = limiter.getScriptNode()
    }
    if (withConvolver) {
      this.graph = new BinauralGraph(context, next)
      this.graph.set3dOn(this.isSpatial)
      this.applyGains()
      next = this.graph.input
    }
    this.source?.connect(next)
    return true
  }

  /** The element is silent until the next `createBinauralizerGraph`. */
  clearGraph(): boolean {
    this.source?.disconnect()
    this.graph?.disconnect()
    this.limiter?.disconnect()
    this.graph = undefined
    return this.context !== undefined
  }

  set3dOn(isOn: boolean): void {
    this.isSpatial = isOn
    this.graph?.set3dOn(isOn)
  }

  is3dOn(): boolean {
    return this.hasConvolver && this.isSpatial
  }

  /** Decibels, as in the other gain operations. */
  setGain(gain: number): void {
    this.gains.all = fromDecibels(gain)
    this.applyGains()
  }

  setGainLeft(gain: number): void {
    this.gains.left = fromDecibels(gain)
    this.applyGains()
  }

  setGainRight(gain: number): void {
    this.gains.right = fromDecibels(gain)
    this.applyGains()
  }

  getGain(): number {
    return toDecibels(this.gains.all)
  }

  getGainLeft(): number {
    return toDecibels(this.gains.left)
  }

  getGainRight(): number {
    return toDecibels(this.gains.right)
  }

  muteAll(isMuted: boolean): void {
    this.mutes.all = isMuted
    this.applyGains()
  }

  muteLeft(isMuted: boolean): void {
    this.mutes.left = isMuted
    this.applyGains()
  }

  muteRight(isMuted: boolean): void {
    this.mutes.right = isMuted
    this.applyGains()
  }

  isAllMuted(): boolean {
    return this.mutes.all
  }

  isLeftMuted(): boolean {
    return this.mutes.left
  }

  isLimiterOn(): boolean {
    return this.hasLimiter
  }

  /** Milliseconds. */
  setLimiterAttack(attack: number): void {
    this.limiter?.setAttack(attack)
  }

  /** Milliseconds. */
  setLimiterRelease(release: number): void {
    this.limiter?.setRelease(release)
  }

  /** Decibels. */
  setLimiterThreshold(threshold: number): void {
    this.limiter?.setThreshold_dB(threshold)
  }

  getLimiterAttack(): number {
    return this.limiter?.getAttack() ?? 0
  }

  getLimiterRelease(): number {
    return this.limiter?.getRelease() ?? 0
  }

  getLimiterThreshold(): number {
    return this.limiter?.getThreshold_dB() ?? 0
  }

  /** Reserved for headphones that tell where the head turns. */
  readonly setHead: (orientation: unknown) => void = () => undefined

  /** For finding out why a machine sounds wrong. */
  getStatistics(): string {
    const { context, limiter, accuracies } = this
    if (!context || !limiter) return 'web audio api context not set'
    const { sampleRate } = context
    const delay = limiter.getDelay()
    const accuracy = accuracies[Math.max(0, SAMPLE_RATES.indexOf(sampleRate))]
    return [
      `sample rate = ${sampleRate}`,
      `delay = ${delay} (samples) ${(delay * 1000) / sampleRate} (ms) `,
      `frame size = ${limiter.getFrameSize()} (samples) `,
      `is Binaural Module ok = ${this.isAccurate} `,
      `maxErrorOuputTest = ${accuracy?.maxError}`,
      `meanErrorOuputTest = ${accuracy?.meanError}`,
      `maxErrorOuputTestHalf = ${accuracy?.maxErrorHalf}`,
      `meanErrorOuputTestHalf = ${accuracy?.meanErrorHalf}`,
    ].join(', ')
  }

  /** The element is silent afterwards. */
  async close(): Promise<void> {
    await this.context?.close()
  }

  private get isAccurate(): boolean {
    return this.accuracies.length > 0 && this.accuracies.every(({ isGood }) => isGood)
  }

  private applyGains(): void {
    const { gains, mutes } = this
    const gainOf = (side: 'left' | 'right') => (mutes.all || mutes[side] ? 0 : gains.all * gains[side])
    this.graph?.setGains(gainOf('left'), gainOf('right'))
  }
}
