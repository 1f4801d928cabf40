import type { Subscriber } from './Subscriber'

/** The live subscribers of all windows. */
export class SubscribersController {
  private readonly subscribers = new Map<string, Subscriber>()

  addSubscriber(subscriber: Subscriber): string {
    this.subscribers.set(subscriber.id, subscriber)
    return subscriber.id
  }

  removeSubscribersById(ids: string | readonly string[]): void {
    for (const id of [ids].flat()) {
      this.subscribers.get(id)?.remove()
      this.subscribers.delete(id)
    }
  }

  /** Removes one subscription after its last message. Others to the same download still wait for theirs. */
  removeSubscription(subscriberId: string): void {
    const subscription = this.subscribers.get(subscriberId)?.subscription ?? []
    this.removeSubscribersById(subscription.map(({ id }) => id))
  }

  /** Takes each `manifestId` of the subscribers: for a subscription to several downloads that is their joined ids. */
  unsubscribe(manifestIds: string | readonly string[]): void {
    const keys = new Set([manifestIds].flat())
    for (const subscriber of this.subscribers.values()) {
      if (keys.has(subscriber.manifestId)) this.removeSubscribersById(subscriber.id)
    }
  }

  unsubscribeAll(): void {
    this.removeSubscribersById([...this.subscribers.keys()])
  }
}
