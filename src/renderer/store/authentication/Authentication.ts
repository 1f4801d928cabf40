import { markRaw } from 'vue'
import { AuthentState } from '@/constants'
import { IPCEvents } from '@/ipcevents'
import type { AuthenticationService } from '@/renderer/business/authentication/AuthenticationService'
import { SignInOvertaken } from '@/renderer/business/authentication/SignInOvertaken'
import type { UserRecord } from '@/renderer/business/contentStorage/CurrentUserStorage'
import { sendToMain } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import { Session } from '@/renderer/model/authentication/Session'
import { User } from '@/renderer/model/authentication/User'
import { JexError } from '@/renderer/model/error/JexError'
import { NetworkErrorType } from '@/renderer/model/error/NetworkError'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { announce, isMaintenanceError } from '../session-errors'
import type { Context, ModuleOf } from '../tables'

/** Reads and changes the window's route. */
export interface Navigation {
  readonly path: string
  goTo(path: string): void
}

type AuthenticationContext = Context<'Authentication'>

/** Turns the window's commands into steps of the session, with what follows for library, route and main process. */
export function createAuthentication(
  service: AuthenticationService,
  navigation: Navigation,
): ModuleOf<'Authentication'> {
  const isPlaying = () => navigation.path.startsWith('/player')
  /** Leads the user on after a failed sign-in. A film goes on, and its user stays offline. */
  async function goOnAfter(
    { dispatch }: AuthenticationContext,
    error: unknown,
    isFresh = false,
  ): Promise<void> {
    log.error('[Authentication][A] the sign-in failed: ', error)
    if (isPlaying()) return dispatch('goOffline')
    if (isMaintenanceError(error)) return announce(error)
    navigation.goTo(isWithoutNetwork(error) ? '/welcome_offline' : '/welcome')
    await service.explainFailure(error, isFresh)
  }

  /**
   * True while a sign-in is under way, so that another button or link does not start a second one, and when the user is
   * signed in: he is then brought back from the welcome screens.
   */
  function needsNoSignIn(): boolean {
    if (service.connnectionState === AuthentState.Connecting) return true
    if (service.connnectionState !== AuthentState.Connected) return false
    if (['/welcome', '/welcome_offline'].includes(navigation.path)) navigation.goTo('/myvideos')
    return true
  }

  /** Sets the user. When he is of another household, the last one's titles, search and history go. */
  function enter({ state, commit, dispatch }: AuthenticationContext, user: User | undefined): void {
    const { session } = state
    commit('setUser', user)
    if (state.session === session) return
    void dispatch('Contents/reset', undefined, { root: true })
    void dispatch('Parameters/reset', undefined, { root: true })
    void dispatch('History/reset', undefined, { root: true })
  }

  function leave(context: AuthenticationContext): void {
    enter(context, undefined)
    navigation.goTo('/welcome')
  }

  /** Does not leave the player: any web page can open the link that leads here. */
  async function signIn(context: AuthenticationContext): Promise<void> {
    await service.signinImplicitely((user) => enter(context, user))
    if (isPlaying()) return
    bus.$emit(Events.REFRESH_VIDEO)
    navigation.goTo('/myvideos')
  }

  async function tryToSignIn(context: AuthenticationContext, lastUser?: UserRecord): Promise<void> {
    try {
      await signIn(context)
    } catch (error) {
      if (error instanceof SignInOvertaken) return
      if (lastUser) enter(context, offlineUser(lastUser))
      await goOnAfter(context, error, !lastUser)
    }
  }

  /** False when another step of the session is under way. */
  async function signOut(context: AuthenticationContext): Promise<boolean> {
    try {
      await service.signout()
    } catch (error) {
      log.error(error)
      return false
    }
    leave(context)
    return true
  }

  return {
    namespaced: true,
    state: {
      authenticationState: service.connnectionState,
      isFindingUser: true,
      currentUser: undefined,
      session: markRaw(new Session()),
    },

    getters: {
      currentUser: ({ currentUser }) => currentUser,
      authenticationState: ({ authenticationState }) => authenticationState,
      offline: ({ authenticationState }) => authenticationState === AuthentState.Offline,
      authenticated: ({ authenticationState }) => authenticationState === AuthentState.Connected,
    },

    mutations: {
      setUser(state, user) {
        state.currentUser = user
        if (user?.householdId === state.session.householdId) return
        const { session } = state
        state.session = markRaw(new Session(user?.householdId))
        session.end()
      },
      setAuthenticationState(state, authenticationState) {
        state.authenticationState = authenticationState
      },
      setFindingUser(state, value) {
        state.isFindingUser = value
      },
      setInAllowedCountry(state, value) {
        state.currentUser?.setInAllowedCountryState(value)
      },
    },

    actions: {
      init({ commit, dispatch }) {
        log.debug('[Authentication][A] init')
        service.currentUserStore
          .getCurrentUser()
          .then((user) => (user ? dispatch('loginCurrentUser', user) : sendToMain(IPCEvents.APP_READY)))
          .catch((error: unknown) => log.error(error))
          .finally(() => commit('setFindingUser', false))
      },

      loginCurrentUser(context, lastUser) {
        if (needsNoSignIn()) return
        if (navigator.onLine) {
          void tryToSignIn(context, lastUser)
          return
        }
        if (lastUser) enter(context, offlineUser(lastUser))
        sendToMain(IPCEvents.APP_READY)
      },

      async disconnect(context) {
        log.debug('[Authentication][A] disconnect')
        await signOut(context)
      },

      async goLogin(context) {
        log.debug('[Authentication][A] goLogin')
        if (await signOut(context)) sendToMain(IPCEvents.CHANGE_ACCOUNT)
      },

      lostQuorixCookie(context) {
        log.debug('[Authentication][A] lostQuorixCookie')
        service.lostQuorixCookie()
        leave(context)
      },

      async goOffline({ commit, dispatch }) {
        log.debug('[Authentication][A] goOffline')
        try {
          service.goOffline()
          commit('setAuthenticationState', AuthentState.Offline)
          await dispatch('Contents/pauseAll', undefined, { root: true })
          if (isPlaying()) return
          bus.$emit(Events.REFRESH_VIDEO)
          navigation.goTo('/offline')
        } catch (error) {
          log.error(error)
          throw error
        }
      },

      async goOnline(context) {
        log.debug('[Authentication][A] goOnline')
        if (needsNoSignIn()) return
        try {
          await signIn(context)
        } catch (error) {
          if (error instanceof SignInOvertaken) return
          await goOnAfter(context, error)
          if (isWithoutNetwork(error)) throw error
        }
      },

      setAuthenticationState({ commit }, state) {
        log.debug('[Authentication][A] setAuthenticationState')
        commit('setAuthenticationState', state)
      },
    },
  }
}

/** The stored user as a `User`. Only the next sign-in tells whether he is in an allowed country. */
function offlineUser({ identity, email, householdId, application, status }: UserRecord): User {
  return new User(identity, email, householdId, application, status)
}

function isWithoutNetwork(error: unknown): boolean {
  return error instanceof JexError && error.details.code === NetworkErrorType.NETWORK_ERROR_NO_INTERNET
}
