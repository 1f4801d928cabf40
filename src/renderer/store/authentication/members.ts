import type { AuthentState } from '@/constants'
import type { UserRecord } from '@/renderer/business/contentStorage/CurrentUserStorage'
import type { Session } from '@/renderer/model/authentication/Session'
import type { User } from '@/renderer/model/authentication/User'

export interface AuthenticationState {
  /** Follows the state that `AuthenticationService` announces. */
  authenticationState: AuthentState
  /** The user of the last run is still being looked for: if there is one, his sign-in begins at the end of that. */
  isFindingUser: boolean
  /** The signed-in user, or the last known one, kept for offline use. */
  currentUser: User | undefined
  /** A new one whenever the household changes, and when the user leaves. */
  session: Session
}

export interface AuthenticationMembers {
  actions: {
    /** Signs in the user of the last run, if there is one. */
    init(): void
    /** Begins to sign the user in, if his sign-on is valid. `lastUser` stays for offline use if that fails. */
    loginCurrentUser(lastUser?: UserRecord): void
    disconnect(): void
    /** Signs out and offers the sign-on page for another account. */
    goLogin(): void
    /** The platform no longer knows the user. */
    lostQuorixCookie(): void
    goOffline(): void
    /** Rejects only without a network. */
    goOnline(): void
    setAuthenticationState(state: AuthentState): void
  }
  mutations: {
    /** When the household changes, everything that still runs for the last one is aborted. */
    setUser(user: User | undefined): void
    setAuthenticationState(state: AuthentState): void
    setFindingUser(value: boolean): void
    setInAllowedCountry(value: boolean): void
  }
  getters: {
    currentUser: User | undefined
    authenticationState: AuthentState
    offline: boolean
    authenticated: boolean
  }
}
