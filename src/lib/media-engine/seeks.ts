/**
 * Milliseconds for which a place whose data does not come holds up the next seek: by then dash.js has long turned to it.
 */
const PATIENCE = 400

/**
 * Sends a film to another place, one seek at a time; of those that are asked for meanwhile only the last is made. A seek
 * that reaches dash.js while it still makes room for the former one loses: the film goes to the former place, or stands
 * still for ever.
 */
export class Seeks {
  /** Where the film is to go next, in seconds. */
  wanted: number | undefined
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(
    private readonly video: HTMLVideoElement,
    signal: AbortSignal,
  ) {
    video.addEventListener('seeked', () => this.goOn(), { signal })
    signal.addEventListener('abort', () => clearTimeout(this.timer))
  }

  seek(time: number): void {
    this.wanted = time
    if (this.timer === undefined) this.goOn()
  }

  private goOn(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    if (this.wanted === undefined) return
    this.video.currentTime = this.wanted
    this.wanted = undefined
    this.timer = setTimeout(() => this.goOn(), PATIENCE)
  }
}
