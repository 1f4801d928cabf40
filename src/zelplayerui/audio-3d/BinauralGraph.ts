import { headFilters } from './head-filters'

/** Seconds. A sound that changes faster clicks. */
const FADE = 0.02

/**
 * The way of a film's sound: as it is, or as two loudspeakers in front of the listener would sound in his headphones. Both
 * roads are always there; neither is open before the first choice.
 */
export class BinauralGraph {
  /** Takes any number of channels, and makes them two. */
  readonly input: GainNode
  private readonly plain: GainNode
  private readonly spatial: GainNode

  constructor(
    private readonly context: BaseAudioContext,
    output: AudioNode = context.destination,
  ) {
    this.input = new GainNode(context, { channelCount: 2, channelCountMode: 'explicit' })
    this.plain = new GainNode(context, { gain: 0 })
    this.spatial = new GainNode(context, { gain: 0 })
    this.input.connect(this.plain).connect(output)

    const splitter = new ChannelSplitterNode(context, { numberOfOutputs: 2 })
    this.input.connect(splitter)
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
      splitter.connect(room, channel).connect(this.spatial)
    }
    this.spatial.connect(output)
  }

  set3dOn(isOn: boolean): void {
    this.fade(this.plain, isOn ? 0 : 1)
    this.fade(this.spatial, isOn ? 1 : 0)
  }

  private fade({ gain }: GainNode, to: number): void {
    const { currentTime } = this.context
    // From what it is now: by itself a ramp begins where the last one ended.
    gain.cancelScheduledValues(currentTime).setValueAtTime(gain.value, currentTime)
    gain.linearRampToValueAtTime(to, currentTime + FADE)
  }
}
