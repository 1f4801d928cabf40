import { setTimeout as wait } from 'node:timers/promises'
import { TransferFailure, type RetryKind } from './TransferFailure'

export interface RetryRules {
  /** How many failures of the network one file survives. */
  network: number
  /** The same for each other kind. */
  other: number
  /** Milliseconds between a failure and the next attempt. */
  pause: number
}

/** Repeats attempts at one file. The counts of the kinds add up until the file is there or given up. */
export class Retries {
  private readonly failures = new Map<RetryKind, number>()

  constructor(private readonly rules: RetryRules) {}

  async run(attempt: () => Promise<void>, signal: AbortSignal): Promise<void> {
    for (;;) {
      try {
        return await attempt()
      } catch (failure) {
        if (signal.aborted || !this.allows(failure)) throw failure
        await wait(this.rules.pause, undefined, { signal })
      }
    }
  }

  private allows(failure: unknown): boolean {
    if (!(failure instanceof TransferFailure) || !failure.retryKind) return false
    const kind = failure.retryKind
    const count = (this.failures.get(kind) ?? 0) + 1
    this.failures.set(kind, count)
    return count <= (kind === 'INTERNET' ? this.rules.network : this.rules.other)
  }
}
