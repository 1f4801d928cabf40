import { GivenUp } from '@/renderer/utils/given-up'

/** The time of one household in the window, or of nobody. What waits, asks or tells for it ends with its signal. */
export class Session {
  private readonly controller = new AbortController()
  readonly signal = this.controller.signal

  constructor(readonly householdId?: string) {}

  end(): void {
    this.controller.abort(new GivenUp())
  }
}
