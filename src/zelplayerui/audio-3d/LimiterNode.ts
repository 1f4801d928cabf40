import { PeakLimiter } from './PeakLimiter'

const FALLBACK_SIZE = 4096

/** A limiter in an audio graph, which can record its output. */
export class LimiterNode extends PeakLimiter {
  private readonly node: ScriptProcessorNode
  private isConnected = false
  private isSilent = false
  /** One buffer for each channel. Recording stops when they are full. */
  private record: Float32Array[] = []
  private maxRecordSize = 0
  private recorded = 0

  constructor(
    context: BaseAudioContext,
    private readonly inputs: number,
    recordSize = 0,
  ) {
    super(context.sampleRate, inputs)
    this.setMaxRecordBufferSize(recordSize)
    this.setRecordBufferSize(recordSize)
    this.node = createScriptNode(context, inputs)
    this.node.onaudioprocess = ({ inputBuffer, outputBuffer }) =>
      this.processBlock(channelsOf(inputBuffer), channelsOf(outputBuffer))
  }

  /** The node to which the source of the sound is connected. */
  getScriptNode(): ScriptProcessorNode {
    return this.node
  }

  connect(destination: AudioNode): void {
    this.node.connect(destination)
    this.isConnected = true
  }

  disconnect(): void {
    this.node.disconnect()
    this.isConnected = false
  }

  /** Samples that the limiter gets at a time. */
  getFrameSize(): number {
    return this.node.bufferSize
  }

  override getDelay(): number {
    return this.isConnected ? super.getDelay() : 0
  }

  setMaxRecordBufferSize(size: number): void {
    this.maxRecordSize = Math.max(0, size)
  }

  /** Begins a new record of so many samples. */
  setRecordBufferSize(size: number): void {
    const length = Math.min(this.maxRecordSize, Math.max(0, size))
    this.record = Array.from({ length: this.inputs }, () => new Float32Array(length))
    this.recorded = 0
  }

  getRecordBufferSize(): number {
    return this.record[0]?.length ?? 0
  }

  getRecordBuffer(): readonly Float32Array[] {
    return this.record
  }

  /** Samples recorded so far. */
  getRecordIndexWrite(): number {
    return this.recorded
  }

  /** Silences the output; recording goes on. */
  mute(isMuted: boolean): void {
    this.isSilent = isMuted
  }

  isMuted(): boolean {
    return this.isSilent
  }

  override reset(): void {
    super.reset()
    this.recorded = 0
  }

  /** Removes the handler, for which the browser would keep the node and with it the whole graph. */
  destroy(): void {
    this.disconnect()
    this.node.onaudioprocess = null
    this.record = []
  }

  private processBlock(input: Float32Array[], output: Float32Array[]): void {
    this.process(input, output)
    const room = this.getRecordBufferSize() - this.recorded
    if (room > 0) {
      this.record.forEach((kept, channel) => kept.set(output[channel]!.subarray(0, room), this.recorded))
      this.recorded += Math.min(room, output[0]!.length)
    }
    if (this.isSilent) for (const samples of output) samples.fill(0)
  }
}

/** With a size of 0 the browser chooses one itself, unless it does not support that. */
function createScriptNode(context: BaseAudioContext, channels: number): ScriptProcessorNode {
  try {
    return context.createScriptProcessor(0, channels, channels)
  } catch {
    return context.createScriptProcessor(FALLBACK_SIZE, channels, channels)
  }
}

const channelsOf = (buffer: AudioBuffer) =>
  Array.from({ length: buffer.numberOfChannels }, (_, channel) => buffer.getChannelData(channel))
