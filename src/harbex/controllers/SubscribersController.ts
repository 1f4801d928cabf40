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

  /** Ends every subscription to the same download, or list of downloads, as this subscriber's. */
  removeAllManifestSubscribersById(subscriberId: string): void {
    const subscriber = this.subscribers.get(subscriberId)
    if (subscriber) this.unsubscribe(subscriber.manifestId)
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
