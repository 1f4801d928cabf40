import type { AuthentState } from '@/constants'
import type { UserRecord } from '@/renderer/business/contentStorage/CurrentUserStorage'
import type { Session } from '@/renderer/model/authentication/Session'
import type { User } from '@/renderer/model/authentication/User'

export interface AuthenticationState {
  /** Follows the state that `AuthenticationService` announces. */
  authenticationState: AuthentState
  /** The signed-in user, or the last known one, kept for offline use. */
  currentUser: User | undefined
  /** Another one for each household, and for nobody after it. */
  session: Session
}

export interface AuthenticationMembers {
  actions: {
    /** Takes up the session of the last start. */
    init(): void
    /** Signs in who holds a sign-on. Resolves as soon as that has begun; `lastUser` stays for offline use if it fails. */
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
    /** With the user's household goes all that is still done for it. */
    setUser(user: User | undefined): void
    setAuthenticationState(state: AuthentState): void
    setInAllowedCountry(value: boolean): void
  }
  getters: {
    currentUser: User | undefined
    authenticationState: AuthentState
    offline: boolean
    authenticated: boolean
  }
}
