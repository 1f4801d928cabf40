/*
 * Runs once the store and router exist and hands each service small functions instead of the
 * objects' contents. Most of these read the store or the route at the moment they are called, so
 * the services see current values without importing either. Dialogs are routed to the overlay and
 * popin services, and the statistics are connected only when the remote configuration has a
 * section for them.
 */
import type { Router } from 'vue-router'
import { AuthentState } from '@/constants'
import { AuthenticationService } from './business/authentication/AuthenticationService'
import { ExpirationService } from './business/content/ExpirationService'
import { VideoReleaseSessionScheduler } from './business/content/VideoReleaseSessionScheduler'
import { useDialogs } from './business/dialogs'
import { PowerSaveBlockerService } from './business/download/PowerSaveBlockerService'
import { RemoteService } from './business/remote/RemoteService'
import { VykLoggerService } from './business/servicePlatform/logger/VykLoggerService'
import { StatsService } from './business/servicePlatform/stats/StatsService'
import { followFilms } from './services/after-film'
import { MessageOverlayService } from './services/MessageOverlayService'
import { ModalPopinService } from './services/ModalPopinService'
import type { WindowStore } from './store/tables'
import { log } from './utils/log'

/** Gives the services access to the store, the router and the dialogs, which they must not import themselves. */
export function connectServices(store: WindowStore, router: Router): void {
  // A function rather than a value: the scheduler and the library check below must see later
  // changes of the authentication state.
  const state = () => store.getters['Authentication/authenticationState']

  followFilms(router)
  useDialogs({
    tell: (content) => void MessageOverlayService.getInstance().alert({ content, html: true }),
    // Without a checkbox text the popin gets `undefined` and not an object with an empty label.
    ask: ({ title, content, button, checkbox }) =>
      void ModalPopinService.getInstance().popin({
        title,
        content,
        html: true,
        button1: { label: button.label, cb: button.onPress },
        checkbox: checkbox === undefined ? undefined : { label: checkbox },
      }),
  })
  VykLoggerService.getInstance().setStore(store)
  VideoReleaseSessionScheduler.getInstance().start(state)

  const expiration = ExpirationService.getInstance()
  // Without a remote configuration, or without its DRM part, the service gets an empty object.
  expiration.config = RemoteService.config?.DRM ?? {}
  expiration.setLibrary({
    findVideo: (id) => store.getters['Contents/getVideoFromId'](id),
    isConnected: () => state() === AuthentState.Connected,
    renewLicense: (video) => store.dispatch('Contents/renewLicense', { video }),
  })

  const { STATS } = RemoteService.config ?? {}
  if (STATS) {
    const stats = StatsService.getInstance()
    stats.config = STATS
    stats.subscribeEvents({
      // Not from the store, which learns of a change only after the statistics.
      state: () => AuthenticationService.getInstance().connnectionState,
      path: () => router.currentRoute.value.path,
      fullPath: () => router.currentRoute.value.fullPath,
      hasConsent: () => store.getters['Parameters/getGlobalParameters'].consent.enabled === true,
      // The router gives `failure` only when a navigation didn't go through. `??` then stops
      // there, so `tell` hears only of paths that were really reached.
      afterNavigation: (tell) => router.afterEach(({ path }, _, failure) => failure ?? tell(path)),
    })
    // Only the restored store knows whether the user has consented.
    void store.restored.then(() => stats.sendWaiting())
  }

  // The function is asked for the current count of started downloads. If following the battery
  // fails, only a warning is logged and the window carries on.
  PowerSaveBlockerService.getInstance()
    .followBattery(() => store.getters['Contents/getDownloadStartedVideos'].length > 0)
    .catch((error: unknown) => log.warn('The battery is not known: ', error))
}
