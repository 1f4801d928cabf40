import { setTimeout as wait } from 'node:timers/promises'
import type { HttpBody } from '../platform'
import { Impatience } from './Impatience'

/** Transfers that come back at once when nobody waits any more. */
const FIRST = 2
/** Milliseconds until twice as many may come back. The player often asks for its next fragment before. */
const PAUSE = 250
/** The same while some can't leave again: when they are stopped, each still has a hundred kilobytes on the way. */
const LONG_PAUSE = 2000

/** Why an attempt ended that has not failed. The next one follows as soon as the transfer may use the line. */
export class NoFailure extends Error {}

/**
 * The line to the hosts, which all transfers share. While somebody waits for one of them and its answer comes in, the
 * answers of all others leave it. It is not enough that nobody reads them: the hosts would go on sending until every
 * buffer on the way is full, which takes many times longer than a fragment. So their connections are closed, and later
 * they ask for the rest.
 */
export class Line {
  private readonly users = new Set<Passage>()
  private readonly queue = new Set<Passage>()
  /** How many transfers that nobody waits for may use the line. */
  private room = Infinity
  private growth: NodeJS.Timeout | undefined

  /** Lets a transfer use the line, now or later. */
  join(passage: Passage): void {
    this.queue.add(passage)
    this.arrange()
  }

  quit(passage: Passage): void {
    this.queue.delete(passage)
    this.users.delete(passage)
    this.arrange()
  }

  /** To be called whenever somebody begins or ceases to wait for a transfer, and when a host answers. */
  arrange(): void {
    // What can't leave again has to stay away while a slow host makes somebody wait.
    const isNeeded = this.passages.some(
      (passage) => passage.isAwaited && (passage.isAnswered || this.someStay),
    )
    if (isNeeded) this.setRoom(0)
    else if (this.room === 0) this.setRoom(FIRST)

    let others = 0
    for (const passage of this.users) {
      if (passage.isAwaited || ++others <= this.room || !passage.isAnswered) continue
      this.users.delete(passage)
      this.queue.add(passage)
      passage.leave()
    }
    for (const passage of this.queue) {
      if (!passage.isAwaited && ++others > this.room) continue
      this.queue.delete(passage)
      this.users.add(passage)
      passage.go()
    }
  }

  private get passages(): Passage[] {
    return [...this.users, ...this.queue]
  }

  private get someStay(): boolean {
    return this.passages.some((passage) => !passage.canLeave)
  }

  private setRoom(room: number): void {
    clearTimeout(this.growth)
    this.room = room
    if (room === 0 || room === Infinity) return
    this.growth = setTimeout(
      () => {
        this.setRoom(this.queue.size > 0 ? room * 2 : Infinity)
        this.arrange()
      },
      this.someStay ? LONG_PAUSE : PAUSE,
    )
  }
}

/** The right of one transfer to use the line. */
export class Passage {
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

  /** Until then a request takes nothing of the line, and a slow host may need seconds for it. */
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
    this.body = undefined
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
