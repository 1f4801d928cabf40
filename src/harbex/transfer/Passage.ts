import { setTimeout as wait } from 'node:timers/promises'
import type { HttpBody } from '../platform'
import { Impatience } from './Impatience'
import type { Line, LineUser } from './Line'

/** Why an attempt ended that has not failed. The next one follows as soon as the transfer may use the line. */
export class NoFailure extends Error {}

/** The right of one transfer to use the line. */
export class Passage implements LineUser {
  /** False while the transfer can't ask for the rest later: then it keeps its connection, and only stops reading. */
  canLeave = true
  /** Whether the present attempt had to stop reading for a while: many hosts then hang up. */
  wasHeldBack = false
  private readonly impatience = new Impatience()
  /** What those who wait do when the host refuses. */
  private readonly waiting = new Set<{ onRefusal(): void }>()
  private body: HttpBody | undefined
  /** Ends the present attempt. */
  private end: (reason: unknown) => void = () => undefined
  private admit: () => void = () => undefined

  constructor(private readonly line: Line) {}

  get isAwaited(): boolean {
    return this.waiting.size > 0
  }

  get isAnswered(): boolean {
    return this.body !== undefined
  }

  /** Somebody waits for this transfer, until the function that it gives is called. */
  hurry(onRefusal = () => {}): () => void {
    const waiter = { onRefusal }
    this.waiting.add(waiter)
    this.arrange()
    return () => {
      this.waiting.delete(waiter)
      this.arrange()
    }
  }

  /** The host has refused an attempt. Others may follow, but who waits can hear of it now. */
  refuse(): void {
    for (const { onRefusal } of this.waiting) onRefusal()
  }

  /** What the transfer waits for now. While somebody waits for the transfer, silence makes it ask again. */
  expect(silentSince: () => number, askAgain: () => void): void {
    this.impatience.expect({ silentSince, askAgain })
  }

  /** Waits before another attempt. Gives false when somebody's impatience has made the pause shorter. */
  async pause(time: number, signal: AbortSignal): Promise<boolean> {
    const start = performance.now()
    const early = new AbortController()
    this.expect(
      () => start,
      () => early.abort(),
    )
    try {
      await wait(Math.max(0, time), undefined, { signal: AbortSignal.any([signal, early.signal]) })
    } catch {
      signal.throwIfAborted()
    } finally {
      this.impatience.expect(undefined)
    }
    return !early.signal.aborted
  }

  /** Makes an attempt as soon as the transfer may use the line. Rejects with `NoFailure` when it had to leave it. */
  async use(attempt: (signal: AbortSignal) => Promise<void>, signal: AbortSignal): Promise<void> {
    signal.throwIfAborted()
    const ending = new AbortController()
    const stop = () => ending.abort(signal.reason)
    this.end = (reason) => ending.abort(reason)
    this.canLeave = true
    this.wasHeldBack = false
    signal.addEventListener('abort', stop)
    try {
      await this.enter(ending.signal)
      await attempt(ending.signal)
    } finally {
      signal.removeEventListener('abort', stop)
      this.impatience.expect(undefined)
      // A request that was sent twice may still be open. Without a reason of its own this would take a stack trace.
      ending.abort(null)
      this.line.quit(this)
      // The passage lives on until the fragment is on record, and would keep the whole request in memory.
      this.body = undefined
    }
  }

  /** To be called when the host answers. */
  receive(body: HttpBody): void {
    this.body = body
    this.expect(
      () => body.silentSince,
      () => this.canLeave && this.leave(),
    )
    this.line.arrange()
  }

  /** Called by the line. */
  go(): void {
    this.admit()
    this.body?.resume()
  }

  /** Called by the line. */
  leave(): void {
    if (this.canLeave) return this.end(new NoFailure())
    this.wasHeldBack = true
    this.body?.pause()
  }

  private async enter(signal: AbortSignal): Promise<void> {
    await new Promise<void>((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason as Error), { once: true })
      this.admit = resolve
      this.line.join(this)
    })
  }

  private arrange(): void {
    this.line.arrange()
    this.impatience.await(this.isAwaited)
  }
}
