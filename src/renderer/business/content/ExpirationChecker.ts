/** The longest delay of a timer, in milliseconds: about 25 days. */
const MAX_32_BIT = 0x7fffffff

/** Waits for the end of a right. Then it reads the end again, since a renewal may have moved it. */
export class ExpirationChecker {
  private timer?: ReturnType<typeof setTimeout>

  constructor(
    /** Milliseconds until the end; nothing while it is not known or no longer matters. */
    private readonly remaining: () => number | undefined,
    private readonly onEnd: () => void,
  ) {}

  /** Starts the timer anew: a new licence can end later or earlier. An end that has passed is announced again. */
  check(): void {
    this.cancel()
    const left = this.remaining()
    if (left === undefined) return
    this.timer = setTimeout(
      () => {
        this.timer = undefined
        if (this.remaining() === 0) this.onEnd()
        else this.check()
      },
      Math.min(left, MAX_32_BIT),
    )
  }

  cancel(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }
}
