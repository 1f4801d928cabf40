/** Milliseconds without a byte after which somebody who waits has the host asked again; the next time after twice as many. */
const FIRST_PATIENCE = 1500

interface Expected {
  /** Since when nothing has come, as `performance.now()` has it. */
  silentSince(): number
  askAgain(): void
}

/**
 * Has a transfer ask again when nothing comes and somebody waits for it. On a full line a request or an answer can get
 * lost so often that its connection tries again only after half a minute, when the line has long been free.
 */
export class Impatience {
  private patience = FIRST_PATIENCE
  private expected: Expected | undefined
  private isAwaited = false
  private timer: NodeJS.Timeout | undefined

  /** What the transfer waits for now, if for anything. */
  expect(expected: Expected | undefined): void {
    this.expected = expected
    this.check()
  }

  await(isAwaited: boolean): void {
    this.isAwaited = isAwaited
    this.check()
  }

  private check(): void {
    clearTimeout(this.timer)
    if (!this.isAwaited || !this.expected) return
    let left = this.expected.silentSince() + this.patience - performance.now()
    if (left <= 0) {
      left = this.patience *= 2
      this.expected.askAgain()
      clearTimeout(this.timer)
    }
    this.timer = setTimeout(() => this.check(), left)
  }
}
