/**
 * A seek whose data does not come holds up the next one until dash.js has turned to the new place. That takes it a few
 * turns of the event loop, which can be long on a busy machine: so turns are counted, not only time.
 */
const TURNS = 20
/** Milliseconds that a turn takes at least. */
const TURN = 20

/**
 * Sends a film to another place, one seek at a time; of those that are asked for meanwhile only the last is made. A seek
 * that reaches dash.js while it still makes room for the former one loses: the film goes to the former place, or stands
 * still for ever.
 */
export class Seeks {
  /** Where the film is to go next, in seconds. */
  wanted: number | undefined
  private timer: ReturnType<typeof setInterval> | undefined

  constructor(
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
    this.video.currentTime = this.wanted
    this.wanted = undefined
    let turns = 0
    this.timer = setInterval(() => ++turns === TURNS && this.goOn(), TURN)
  }
}
