import { createStore, delMany, entries, set } from 'idb-keyval'
import type { HitParameters, HitType } from './AnalyticsHit'

export interface StoredHit {
  data: HitParameters
  eventType: HitType
  uid: string
}

/** Hits that wait for the network, by the time at which they happened. */
export class StatsQueue {
  private readonly database = createStore('statsStore', 'keyvaluepairs')
  private lastKey = 0

  /** The key is the time: a second hit in the same millisecond gets the next one. */
  async add(hit: StoredHit): Promise<void> {
    this.lastKey = Math.max(Date.now(), this.lastKey + 1)
    await set(String(this.lastKey), hit, this.database)
  }

  /** The oldest first. */
  async all(): Promise<[key: string, hit: StoredHit][]> {
    const stored = await entries<string, StoredHit>(this.database)
    return stored.sort(([a], [b]) => Number(a) - Number(b))
  }

  async remove(keys: string[]): Promise<void> {
    await delMany(keys, this.database)
  }
}
