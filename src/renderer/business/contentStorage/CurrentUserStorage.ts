import { createStore, del, get, set } from 'idb-keyval'
import type { User } from '@/renderer/model/authentication/User'

const KEY = 'CurrentUser'

/** A user as he is stored: his fields alone. */
export type UserRecord = Pick<
  User,
  'identity' | 'email' | 'householdId' | 'application' | 'status' | 'inAllowedCountry'
>

/** Remembers the last signed-in user between two starts. */
export class CurrentUserStorage {
  private readonly store = createStore('currentUserStore', 'keyvaluepairs')

  async saveCurrentUser(user: User): Promise<UserRecord> {
    const record = { ...user }
    await set(KEY, record, this.store)
    return record
  }

  async getCurrentUser(): Promise<UserRecord | null> {
    return (await get<UserRecord>(KEY, this.store)) ?? null
  }

  deleteCurrentUser(): Promise<void> {
    return del(KEY, this.store)
  }
}
