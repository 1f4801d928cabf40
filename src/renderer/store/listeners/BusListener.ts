import { subscribeAll, type Subscription, type Unsubscribe } from '@/renderer/utils/subscriptions'
import type { WindowStore } from '../tables'

/**
 * Carries what the window's parts announce into the store. Each listener is a table of events and of what they bring
 * about. A handler changes the store before its first wait: emitters read there what it has written.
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
