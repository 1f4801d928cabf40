/*
 * Turns session events from the bus into store state, a message to the main process or a warning
 * on screen. The five connection events go through `enter`, which commits the state and then
 * passes it on. The four account events go through `warn`, and a suspended account is also taken
 * offline. The routes named in the log lines are text: no navigation happens here.
 */
import { AuthentState } from '@/constants'
import { i18n } from '@/i18n'
import { IPCEvents } from '@/ipcevents'
import { sendToMain } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { log } from '@/renderer/utils/log'
import { on } from '@/renderer/utils/subscriptions'
import { BusListener } from './BusListener'

/** Carries the session's state into the store and to the main process, and warns the user of his account's limits. */
export class AuthenticationListener extends BusListener {
  protected readonly table = [
    on(Events.DISCONNECTED, () =>
      this.enter(AuthentState.Disconnected, 'APP - DISCONNECTED - route to /welcome'),
    ),
    on(Events.CONNECTING, () => this.enter(AuthentState.Connecting, 'APP - CONNECTING')),
    on(Events.CONNECTED, () => this.enter(AuthentState.Connected, 'APP - CONNECTED - route to /myvideos')),
    on(Events.DISCONNECTING, () => this.enter(AuthentState.Disconnecting, 'APP - DISCONNECTING')),
    on(Events.OFFLINE_MODE, () => this.enter(AuthentState.Offline, 'APP - OFFLINE - Go to offline mode')),

    on(Events.USER_NOT_ELIGIBLE, () =>
      warn(
        'User is not elligible to service',
        i18n.t('ERROR_NOT_ELLIGIBLE') + i18n.t('DIGITAL_COPY_ONLY_MESSAGE'),
      ),
    ),
    on(Events.USER_NOT_REGISTERED, () => warn('User is not registered', i18n.t('ERROR_NOT_REGISTERED'))),
    on(Events.USER_SUSPENDED, async () => {
      // The session goes offline once the warning's promise has resolved, not while it is pending.
      await warn('User is suspended', i18n.t('USER_SUSPENDED'))
      await this.store.dispatch('Authentication/goOffline')
    }),
    on(Events.USER_NOT_IN_ALLOWED_COUNTRY, () =>
      warn('User is not in an allowed country', i18n.t('USER_NOT_IN_ALLOWED_COUNTRY')),
    ),
  ]

  /** Changes the store before it returns: the routes that follow a sign-in already read it. */
  private enter(state: AuthentState, line: string): void {
    log.info(line)
    this.store.commit('Authentication/setAuthenticationState', state)
    // Sent after the commit, so the store already holds the state when the main process is told.
    sendToMain(IPCEvents.CONNECTION_STATE, state)
  }
}

/**
 * The content is shown as HTML, so a value inserted into it must be escaped first.
 */
function warn(line: string, content: string): Promise<void> {
  log.info(line)
  return MessageOverlayService.getInstance().warn({ content, html: true })
}
