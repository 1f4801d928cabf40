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

  /** After a subscription's last message. Others to the same download have theirs still to come. */
  removeSubscription(subscriberId: string): void {
    const subscription = this.subscribers.get(subscriberId)?.subscription ?? []
    this.removeSubscribersById(subscription.map(({ id }) => id))
  }

  /** Takes the keys that the subscribers were made with: a subscription to several downloads has one of its own. */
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
