import { GivenUp } from '@/renderer/utils/given-up'

/** The time of one household in the window, or of nobody. At its end, `signal` aborts whatever still runs for it. */
export class Session {
  private readonly controller = new AbortController()
  readonly signal = this.controller.signal

  constructor(readonly householdId?: string) {}

  end(): void {
    this.controller.abort(new GivenUp())
  }
}
