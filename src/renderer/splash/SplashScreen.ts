/** Milliseconds in which the bar moves on by one percent while the main process has nothing to tell. */
const PERIOD = 200

/** The bar of the launch: it keeps moving between the percentages that arrive, and never moves back. */
export class SplashScreen {
  private counter = 0
  private width = 0
  private readonly timer = setInterval(() => (this.progress = this.counter + 1), PERIOD)

  constructor(private readonly fill: HTMLElement) {}

  set progress(percent: number) {
    this.counter = percent
    if (percent > this.width && percent <= 100) {
      this.width = percent
      this.fill.style.width = `${percent}%`
    }
    if (percent === 100) clearInterval(this.timer)
  }
}
