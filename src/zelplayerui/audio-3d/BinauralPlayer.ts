import { BinauralGraph } from './BinauralGraph'
import { rendersCorrectly } from './self-test'

/** The rates that outputs have, each with filters of its own. */
const SAMPLE_RATES = [48_000, 44_100, 32_000]

/** Whether 3D audio sounds as it should on this machine, whatever its output is. */
export async function playTests(): Promise<boolean> {
  return (await Promise.all(SAMPLE_RATES.map(rendersCorrectly))).every(Boolean)
}

/** Renders the sound of one media element, which from then on is heard only through here. */
export class BinauralPlayer {
  private readonly context = new AudioContext()
  private readonly graph = new BinauralGraph(this.context)

  constructor(element: HTMLMediaElement) {
    this.context.createMediaElementSource(element).connect(this.graph.input)
  }

  set3dOn(isOn: boolean): void {
    this.graph.set3dOn(isOn)
  }

  /** The element is silent afterwards. */
  close(): Promise<void> {
    return this.context.close()
  }
}
