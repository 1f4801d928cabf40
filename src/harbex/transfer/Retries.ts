import { NetworkFailure } from './NetworkFailure'
import { NoFailure, type Passage } from './Passage'
import { HttpStatusFailure, TransferFailure, type RetryKind } from './TransferFailure'

export interface RetryRules {
  /** How many failures of the network in a row one file survives without a new byte. */
  network: number
  /** How many of each other kind it survives in all. */
  other: number
  /** Milliseconds between a failure and the next attempt. */
  pause: number
}

/** The network changed under a request: nothing is wrong with the file, and it goes on at once. */
const CHANGES = ['net::ERR_NETWORK_CHANGED', 'net::ERR_SPDY_PROTOCOL_ERROR', 'net::ERR_HTTP2_PROTOCOL_ERROR']

/** Repeats attempts at one file until it is there or given up. */
export class Retries {
  private readonly failures = new Map<RetryKind, number>()
  private most = 0

  constructor(
    private readonly rules: RetryRules,
    private readonly passage: Passage,
  ) {}

  async run(attempt: (signal: AbortSignal) => Promise<void>, signal: AbortSignal): Promise<void> {
    /** When the next attempt is due. Those before are for somebody who waits, and their failures don't count. */
    let due = 0
    let isDue = true
    for (;;) {
      try {
        return await this.passage.use(attempt, signal)
      } catch (failure) {
        if (failure instanceof NoFailure || this.wasLeftAlone(failure)) continue
        const isChange = failure instanceof NetworkFailure && CHANGES.includes(failure.code)
        if (isChange) this.failures.clear()
        if (signal.aborted || !(isChange || this.allows(failure, isDue))) throw failure
        // A short loss of network is over before a second attempt is due.
        const isAway = (this.failures.get('INTERNET') ?? 0) > 1
        if (isAway || failure instanceof HttpStatusFailure) this.passage.refuse()
        if (isDue) due = performance.now() + (isChange ? 0 : this.rules.pause)
        isDue = await this.passage.pause(due - performance.now(), signal)
      }
    }
  }

  /** Takes the bytes of the file received so far. More than ever before means a bad line, not a broken one. */
  progress(available: number): void {
    if (available <= this.most) return
    this.most = available
    this.failures.delete('INTERNET')
  }

  /** Whether the host has hung up because nobody read its answer. */
  private wasLeftAlone(failure: unknown): boolean {
    return this.passage.wasHeldBack && failure instanceof TransferFailure && failure.retryKind === 'INTERNET'
  }

  private allows(failure: unknown, counts: boolean): boolean {
    if (!(failure instanceof TransferFailure) || !failure.retryKind) return false
    if (!counts) return true
    const kind = failure.retryKind
    const count = (this.failures.get(kind) ?? 0) + 1
    this.failures.set(kind, count)
    return count <= (kind === 'INTERNET' ? this.rules.network : this.rules.other)
  }
}
