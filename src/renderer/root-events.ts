/** Messages and events that concern the whole window, and what the window does about them. */
import { AuthentState } from '@/constants'
import { i18n } from '@/i18n'
import { IPCEvents } from '@/ipcevents'
import { sendToMain } from './business/remote/RemoteService'
import { Events } from './events'
import { MessageOverlayService } from './services/MessageOverlayService'
import type { WindowStore } from './store/tables'
import { bus } from './utils/bus'
import { log } from './utils/log'
import { subscribe } from './utils/subscriptions'

/** Gives the function that ends the subscriptions. */
export function followRootEvents(store: WindowStore): () => void {
  let isStarting = true

  /** The window shows itself once its first library is there, or could not be had. */
  async function refresh(): Promise<void> {
    // The flag is read and cleared before the first `await`, so a refresh that starts while the
    // first one is still running reports no launch progress and no second `APP_READY`.
    const isFirst = isStarting
    isStarting = false
    if (isFirst) sendToMain(IPCEvents.LAUNCH_PROGRESS, 50)
    try {
      const offline = store.getters['Authentication/offline']
      await store.dispatch('Contents/fetchCategories', { offline })
      if (isFirst) sendToMain(IPCEvents.LAUNCH_PROGRESS, 90)
    } catch (error) {
      // The error ends here, so the first run still goes on to send `APP_READY`.
      log.error('The library was not read: ', error)
    }
    if (isFirst) sendToMain(IPCEvents.APP_READY)
  }

  const goOnline = async () => {
    // Without a network this does nothing, and the state stays as it was.
    if (navigator.onLine) await store.dispatch('Authentication/goOnline')
  }

  /** By their text. An outage fails many requests at once, and is told once. */
  const openMessages = new Map<string, Promise<void>>()
  function alert(content: string, errorType?: string | number): Promise<void> {
    // A text that is still open gives back the promise of the first message, so every caller waits
    // for the same closing; the `errorType` of the later call is dropped. Once closed, the text is
    // forgotten and can be shown again.
    const closed =
      openMessages.get(content) ??
      MessageOverlayService.getInstance()
        .alert({ content, html: true, errorType })
        .finally(() => openMessages.delete(content))
    openMessages.set(content, closed)
    return closed
  }

  const subscriptions = [
    subscribe(IPCEvents.DISCONNECT, () => store.dispatch('Authentication/disconnect')),
    subscribe(IPCEvents.GO_LOGIN, () => store.dispatch('Authentication/goLogin')),
    subscribe(IPCEvents.CONNECTED_MODE, goOnline),
    subscribe(IPCEvents.OFFLINE_MODE, () => store.dispatch('Authentication/goOffline')),
    subscribe(IPCEvents.REFRESH_CONTENT, () => {
      // Offline there is no point in reading the library again: the request becomes an attempt to
      // go online.
      const isOffline = store.getters['Authentication/authenticationState'] === AuthentState.Offline
      return isOffline ? goOnline() : refresh()
    }),
    subscribe(IPCEvents.DEEP_LINK, (link) => {
      if (/^[^:]+:(\/\/)?login\/?$/.test(link)) bus.$emit(IPCEvents.USER_LOGIN)
    }),
    subscribe(IPCEvents.USER_LOGIN, async () => {
      // The sign-in window is told to close after the login has resolved; if it fails, that
      // message is not sent.
      await store.dispatch('Authentication/loginCurrentUser')
      sendToMain(IPCEvents.CLOSE_AUTH_WINDOW)
    }),

    subscribe(Events.REFRESH_VIDEO, refresh),
    subscribe(Events.USER_HAVE_BEEN_DISCONNECTED, async () => {
      // Waits until the user has closed the message before the session's state changes.
      await alert(i18n.t('ERROR_USER_HAVE_BEEN_DISCONNECTED'))
      await store.dispatch('Authentication/lostQuorixCookie')
    }),
    subscribe(Events.VYK_MAINTENANCE_ENTER, () => alert(i18n.t('MAINTENANCE_MODE_MESSAGE'))),
    subscribe(Events.ERROR, ({ msg, errorCode }) => alert(msg, errorCode)),
  ]
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe()
  }
}
