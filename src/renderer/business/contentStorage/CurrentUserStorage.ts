/*
 * Keeps one record under a fixed key, so that saving a user overwrites the one before. What comes
 * back is plain fields without a `User`'s methods, or null when nothing is stored.
 */
import { AccountStatus } from '@/constants'
import { User } from '@/renderer/model/authentication/User'
import { flag, oneOf, readFields, text, type OwnFields, type Reader } from '@/renderer/utils/fields'
import { RecordStore } from './RecordStore'

const KEY = 'CurrentUser'

const fields = {
  identity: text,
  email: text,
  householdId: text,
  application: text,
  status: oneOf(AccountStatus),
  inAllowedCountry: flag,
} satisfies Record<OwnFields<User>, Reader<unknown>>

/** The fields of a `User`, without his methods. */
export type UserRecord = Pick<User, keyof typeof fields>

/** Remembers the last signed-in user between two starts. */
export class CurrentUserStorage {
  private readonly records = new RecordStore<UserRecord>('currentUserStore', {
    // What is read overrides the defaults of an empty `User`, so that any stored object gives a
    // record.
    read: (stored, damaged) => ({ ...new User('', '', '', ''), ...readFields(fields, stored, damaged) }),
  })

  saveCurrentUser(user: User): Promise<UserRecord> {
    // The copy is taken at the call: a field that is reassigned while the write waits doesn't
    // change the record.
    return this.records.set(KEY, { ...user })
  }

  getCurrentUser(): Promise<UserRecord | null> {
    return this.records.get(KEY)
  }

  deleteCurrentUser(): Promise<void> {
    return this.records.remove(KEY)
  }
}
