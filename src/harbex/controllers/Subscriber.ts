import { SnowflakeId } from '../SnowflakeId'

/** Sends a message of a subscriber to its window. `isFinished` ends the subscription. */
export type Push = (
  subscriberId: string,
  error: unknown,
  result: unknown,
  windowId: number,
  isFinished?: boolean,
) => void

export interface SubscriberOptions {
  /** Called at every interval. Nothing, false, zero and the empty text are no result; an empty list is one. */
  poll: () => unknown
  push: Push
  windowId: number
  /** A download's id, or the sorted ids of several, joined with ",". */
  manifestId: string
  /** Milliseconds. */
  interval: number
  /**
   * If given, the first result ends the polling, and what `finish` resolves with is the subscription's last message.
   */
  finish?: () => Promise<unknown>
  /** The other subscriber of the same subscription: it ends together with this one. */
  companion?: Subscriber
}

/** Polls at an interval and pushes the results to a window. */
export class Subscriber {
  readonly id = SnowflakeId.getUUID()
  readonly manifestId: string
  private readonly options: SubscriberOptions
  private readonly timer: NodeJS.Timeout

  constructor(options: SubscriberOptions) {
    this.options = options
    this.manifestId = options.manifestId
    this.timer = setInterval(() => this.tick(), options.interval)
  }

  /** The subscribers that end together. */
  get subscription(): Subscriber[] {
    const { companion } = this.options
    return companion ? [this, companion] : [this]
  }

  remove(): void {
    clearInterval(this.timer)
  }

  private tick(): void {
    const { poll, push, windowId, finish } = this.options
    const result = poll()
    if (!result) return
    if (!finish) return push(this.id, null, result, windowId)
    for (const subscriber of this.subscription) subscriber.remove()
    finish().then(
      (last) => push(this.id, null, last, windowId, true),
      (error: unknown) => push(this.id, error, undefined, windowId, true),
    )
  }
}
