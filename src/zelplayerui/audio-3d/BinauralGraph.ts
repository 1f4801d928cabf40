import { headFilters } from './head-filters'

/** Seconds that a change of gain takes; a faster one would click. */
const FADE = 0.02

/**
 * Plays a film's sound as it is (`plain`), or as two loudspeakers in front of the listener would sound in headphones
 * (`spatial`). Both paths are always connected, and silent until the first `set3dOn`.
 */
export class BinauralGraph {
  /** Mixes any number of channels down to two. */
  readonly input: GainNode
  /** The volume of each channel, on both paths. */
  private readonly channels: [left: GainNode, right: GainNode]
  private readonly plain: GainNode
  private readonly spatial: GainNode

  constructor(
    private readonly context: BaseAudioContext,
    output: AudioNode = context.destination,
  ) {
    this.input = new GainNode(context, { channelCount: 2, channelCountMode: 'explicit' })
    this.channels = [new GainNode(context), new GainNode(context)]
    this.plain = new GainNode(context, { gain: 0 })
    this.spatial = new GainNode(context, { gain: 0 })
    this.plain.connect(output)
    this.spatial.connect(output)

    const splitter = new ChannelSplitterNode(context, { numberOfOutputs: 2 })
    const merger = new ChannelMergerNode(context, { numberOfInputs: 2 })
    this.input.connect(splitter)
    merger.connect(this.plain)
    const { near, far } = headFilters(context.sampleRate)
    const loudspeakers = [
      [near, far],
      [far, near],
    ] as const
    for (const [channel, [leftEar, rightEar]] of loudspeakers.entries()) {
      const buffer = context.createBuffer(2, near.length, context.sampleRate)
      buffer.copyToChannel(leftEar, 0)
      buffer.copyToChannel(rightEar, 1)
      const room = new ConvolverNode(context, { buffer, disableNormalization: true })
      splitter.connect(this.channels[channel]!, channel)
      this.channels[channel]!.connect(merger, 0, channel)
      this.channels[channel]!.connect(room).connect(this.spatial)
    }
  }

  set3dOn(isOn: boolean): void {
    this.fade(this.plain, isOn ? 0 : 1)
    this.fade(this.spatial, isOn ? 1 : 0)
  }

  /** Linear factors, not decibels. */
  setGains(left: number, right: number): void {
    this.fade(this.channels[0], left)
    this.fade(this.channels[1], right)
  }

  disconnect(): void {
    this.plain.disconnect()
    this.spatial.disconnect()
  }

  private fade({ gain }: GainNode, to: number): void {
    const { currentTime } = this.context
    // Without a start value the ramp would begin where the last one ended, not at the current gain.
    gain.cancelScheduledValues(currentTime).setValueAtTime(gain.value, currentTime)
    gain.linearRampToValueAtTime(to, currentTime + FADE)
  }
}
