import { subscribeAll, type Subscription, type Unsubscribe } from '@/renderer/utils/subscriptions'
import type { WindowStore } from '../tables'

/**
 * Brings the bus's events into the store. Each listener is a table of events and their handlers. A handler must change
 * the store before its first `await`: emitters read the store as soon as `$emit` returns.
 */
export abstract class BusListener {
  protected abstract readonly table: readonly Subscription[]
  private release: Unsubscribe | undefined

  constructor(protected readonly store: WindowStore) {}

  subscribeEvents(): void {
    this.release ??= subscribeAll(this.table)
  }

  unsubscribeEvents(): void {
    this.release?.()
    this.release = undefined
  }
}
