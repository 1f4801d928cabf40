import { PeakLimiter } from './PeakLimiter'

const FALLBACK_SIZE = 4096

/** A limiter in an audio graph. */
export class LimiterNode extends PeakLimiter {
  readonly node: ScriptProcessorNode

  constructor(context: BaseAudioContext, channels: number) {
    super(context.sampleRate, channels)
    this.node = createScriptNode(context, channels)
    const all = (buffer: AudioBuffer) =>
      Array.from({ length: channels }, (_, each) => buffer.getChannelData(each))
    this.node.onaudioprocess = ({ inputBuffer, outputBuffer }) =>
      this.process(all(inputBuffer), all(outputBuffer))
  }
}

/** The browser chooses the size of its blocks, if it can. */
function createScriptNode(context: BaseAudioContext, channels: number): ScriptProcessorNode {
  try {
    return context.createScriptProcessor(0, channels, channels)
  } catch {
    return context.createScriptProcessor(FALLBACK_SIZE, channels, channels)
  }
}
