import { AccountStatus, AuthentState } from '@/constants'
import { i18n } from '@/i18n'
import { Events } from '@/renderer/events'
import type { User } from '@/renderer/model/authentication/User'
import { AuthenticationError } from '@/renderer/model/error/AuthenticationError'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import type { CurrentUserStorage } from '../contentStorage/CurrentUserStorage'
import { RemoteService } from '../remote/RemoteService'
import { VykLoggerService } from '../servicePlatform/logger/VykLoggerService'
import type { QuorixTranslator } from '../servicePlatform/quorix/QuorixTranslator'
import { untilAnswered } from '../servicePlatform/until-answered'
import { ContentApiFactory } from '../servicePlatform/vod/ContentApiFactory'
import { understand } from './failed-sign-in'
import { displayV1Migration } from './former-player-notice'
import { SignInOvertaken } from './SignInOvertaken'
import { StateMachine } from './StateMachine'

const { Disconnected, Connecting, Connected, Disconnecting, Offline } = AuthentState

export interface AuthenticationPartners {
  quorixTranslator: Pick<QuorixTranslator, 'authenticateImpl' | 'logout' | 'forgetSignOn'>
  currentStore: Pick<CurrentUserStorage, 'saveCurrentUser' | 'getCurrentUser' | 'deleteCurrentUser'>
}

/**
 * Owns the session: who is signed in, and in which state. Each new state is announced on the bus. The user signs on in
 * a window of the sign-on service; this class only checks that the sign-on is valid.
 */
export class AuthenticationService {
  private static instance: AuthenticationService | undefined

  static getInstance(): AuthenticationService {
    return (AuthenticationService.instance ??= new AuthenticationService())
  }

  private readonly machine = new StateMachine<AuthentState>(
    Disconnected,
    {
      [Disconnected]: [Connecting, Offline],
      [Connecting]: [Connected, Disconnected],
      [Connected]: [Disconnecting, Disconnected, Offline],
      [Disconnecting]: [Disconnected],
      [Offline]: [Connecting, Offline, Disconnecting],
    },
    {
      [Disconnected]: () => bus.$emit(Events.DISCONNECTED),
      [Connecting]: (left) => bus.$emit(Events.CONNECTING, left),
      [Connected]: () => bus.$emit(Events.CONNECTED),
      [Disconnecting]: () => bus.$emit(Events.DISCONNECTING),
      [Offline]: () => bus.$emit(Events.OFFLINE_MODE),
    },
  )
  private partners: AuthenticationPartners | undefined
  private user: User | undefined

  constructor() {
    if (AuthenticationService.instance) {
      throw new Error('The AuthenticationService is a singleton class and cannot be created!')
    }
    this.resetCurrentUser()
  }

  /** Must be called before any other operation. */
  setConfig(partners: AuthenticationPartners): void {
    this.partners = partners
  }

  reset(): void {
    this.machine.reset()
  }

  get connnectionState(): AuthentState {
    return this.machine.current
  }

  get currentUser(): User | undefined {
    return this.user
  }

  get currentUserStore(): AuthenticationPartners['currentStore'] {
    return this.configured.currentStore
  }

  /**
   * Signs the user in if his sign-on is still valid, without asking him. A failure ends in Disconnected; the stored
   * user stays, so that he can work offline. Rejects with `SignInOvertaken` when the state has changed meanwhile.
   * `welcome` gets the user before any of his account's restrictions is announced.
   */
  async signinImplicitely(welcome: (user: User) => void = () => undefined): Promise<User> {
    log.debug('[AuthenticationService] signinImplicitely')
    if (!this.machine.mayGoTo(Connecting)) {
      throw new Error(`Cannot change to connecting state from : ${this.machine.current}`)
    }
    this.machine.goTo(Connecting)
    const { visit } = this.machine
    const isOvertaken = () => this.machine.visit !== visit
    let user: User
    try {
      await untilAnswered(() => this.configured.quorixTranslator.authenticateImpl())
      user = await this.saveUserInfo(isOvertaken)
      welcome(user)
      this.announceRestrictions(user)
    } catch (error) {
      if (isOvertaken()) throw new SignInOvertaken()
      this.machine.goTo(Disconnected)
      this.resetCurrentUser()
      throw error
    }
    this.machine.goTo(Connected)
    displayV1Migration(user)
    return user
  }

  /** Also ends the user's sign-on at the sign-on service. */
  async signout(): Promise<void> {
    log.debug('[AuthenticationService] signout')
    if (this.machine.current === Disconnected) return
    if (!this.machine.mayGoTo(Disconnecting)) {
      throw new AuthenticationError({
        message: `Cannot change to disconnecting state from : ${this.machine.current}`,
      })
    }
    this.machine.goTo(Disconnecting)
    // Before the service answers: a user who closes the application now must not be signed in at the next start.
    this.forgetUser()
    await this.configured.quorixTranslator.logout().catch(reportSignOn)
    this.machine.goTo(Disconnected)
    bus.$emit(Events.SIGNOUT)
  }

  /** Tells the user why his sign-in failed; `isFresh` when he comes from the sign-on page. */
  async explainFailure(error: unknown, isFresh: boolean): Promise<void> {
    // Another step of the session is under way: its outcome counts, not this failure.
    if (this.machine.current !== Disconnected) return
    const { text, needsCredentials } = understand(error, isFresh)
    if (needsCredentials) await this.configured.quorixTranslator.forgetSignOn().catch(reportSignOn)
    if (text) bus.$emit(Events.ERROR, { msg: i18n.t(text), errorCode: '' })
  }

  /** The platform no longer knows the user. */
  lostQuorixCookie(): void {
    this.machine.goTo(Disconnected)
    this.forgetUser()
  }

  goOffline(): void {
    RemoteService.disableUpdate(true)
    this.machine.goTo(Offline)
    ContentApiFactory.getInstance().reset()
  }

  /** Reads the account, and keeps it for the next start. */
  private async saveUserInfo(isOvertaken: () => boolean): Promise<User> {
    const expectNoOther = () => {
      if (isOvertaken()) throw new SignInOvertaken()
    }
    try {
      expectNoOther()
      const api = ContentApiFactory.getInstance().initialize()
      const user = await untilAnswered((isLast) => api.getUserInfo(isLast))
      expectNoOther()
      this.user = user
      VykLoggerService.getInstance().initSession(user)
      user.setInAllowedCountryState(await untilAnswered((isLast) => api.getNetworkInfo(isLast)))
      expectNoOther()
      await this.currentUserStore.saveCurrentUser(user)
      expectNoOther()
      return user
    } catch (error) {
      if (!isOvertaken()) RemoteService.disableUpdate(true)
      throw error
    }
  }

  /** Tells what the account does not allow. None of it stops the sign-in. */
  private announceRestrictions({ status, inAllowedCountry }: User): void {
    const isNotEligible = status === AccountStatus.NOT_ELIGIBLE
    const isSuspended = status === AccountStatus.SUSPENDED
    if (isNotEligible) {
      bus.$emit(Events.USER_NOT_ELIGIBLE)
      RemoteService.freezeWNX(true)
    }
    if (status === AccountStatus.NOT_REGISTERED) bus.$emit(Events.USER_NOT_REGISTERED)
    if (isSuspended) bus.$emit(Events.USER_SUSPENDED)
    if (!inAllowedCountry) bus.$emit(Events.USER_NOT_IN_ALLOWED_COUNTRY)

    const keepsVersion = !inAllowedCountry || isSuspended || isNotEligible
    RemoteService.disableUpdate(keepsVersion)
    if (!keepsVersion) RemoteService.checkForUpdate()
  }

  private forgetUser(): void {
    this.resetCurrentUser()
    this.currentUserStore
      .deleteCurrentUser()
      .catch((error: unknown) => log.error('[AuthenticationService] the user is still stored: ', error))
  }

  private resetCurrentUser(): void {
    VykLoggerService.getInstance().releaseSession()
    ContentApiFactory.getInstance().reset()
    this.user = undefined
  }

  private get configured(): AuthenticationPartners {
    if (!this.partners) throw new Error('The AuthenticationService has no configuration')
    return this.partners
  }
}

function reportSignOn(error: unknown): void {
  log.error('[AuthenticationService] the sign-on was not ended: ', error)
}
