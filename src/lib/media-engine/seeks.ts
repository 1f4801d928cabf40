import type { MediaPlayerClass } from 'dashjs'

/**
 * Turns of the event loop after which a seek without data no longer holds up the next one. dash.js needs a few turns to
 * move to the new place, and they can be long on a busy machine: so turns are counted, not only time.
 */
const TURNS = 20
/** Milliseconds that a turn takes at least. */
const TURN = 20

/**
 * Seconds added to a seek: at the exact end of its loaded data dash.js believes that it has what follows, and would
 * wait for ever.
 */
const PAST_THE_EDGE = 0.001

/**
 * Seconds before its end at which a film stops that is sent there. dash.js would take it back by as much itself, and
 * could miss the next seek meanwhile.
 */
const BEFORE_THE_END = 0.5

/**
 * Sends a film to another place, one seek at a time; of those that come meanwhile only the last is made. If dash.js got
 * a seek while it still clears its buffers for the one before, the film would go to the earlier place, or stand still
 * for ever.
 */
export class Seeks {
  /** Where the film is to go next, in seconds. */
  wanted: number | undefined
  private timer: ReturnType<typeof setInterval> | undefined

  constructor(
    private readonly player: MediaPlayerClass,
    private readonly video: HTMLVideoElement,
    signal: AbortSignal,
  ) {
    video.addEventListener('seeked', () => this.goOn(), { signal })
    signal.addEventListener('abort', () => clearInterval(this.timer))
  }

  seek(time: number): void {
    this.wanted = time
    if (this.timer === undefined) this.goOn()
  }

  private goOn(): void {
    clearInterval(this.timer)
    this.timer = undefined
    if (this.wanted === undefined) return
    this.forgetLast()
    const last = this.video.duration - BEFORE_THE_END
    this.video.currentTime = this.wanted > 0 ? Math.min(this.wanted + PAST_THE_EDGE, last) : 0
    this.wanted = undefined
    let turns = 0
    this.timer = setInterval(() => ++turns === TURNS && this.goOn(), TURN)
  }

  /** When data comes from where the last seek led, dash.js would take the film back there. */
  private forgetLast(): void {
    for (const processor of this.player.getActiveStream()?.getStreamProcessors() ?? []) {
      processor.getBufferController().setSeekTarget(NaN)
    }
  }
}
