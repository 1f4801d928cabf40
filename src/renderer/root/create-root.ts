/*
 * Builds the window's long-lived helpers around one store and one set of dialogs, then ties their
 * beginnings and ends into a single list of subscriptions. Events reach the helpers through
 * `rootEvents`, while the store listeners, the watchers and the two singleton services are entered
 * one by one. The order of that list matters, since messages from the main process may flow only
 * once their listeners exist.
 */
import type { Router } from 'vue-router'
import { JexIpcRenderer } from '@/renderer/business/remote/JexIpcRenderer'
import { AuthenticationListener } from '@/renderer/store/listeners/AuthenticationListener'
import { AuthentStoreListener } from '@/renderer/store/listeners/AuthentStoreListener'
import { ContentListener } from '@/renderer/store/listeners/ContentListener'
import { DownloadListener } from '@/renderer/store/listeners/DownloadListener'
import { PlaybackListener } from '@/renderer/store/listeners/PlaybackListener'
import type { WindowStore } from '@/renderer/store/tables'
import { subscribeAll, type Subscription } from '@/renderer/utils/subscriptions'
import { followAccount } from './account-menu'
import { DeepLinks } from './DeepLinks'
import { createDialogs } from './dialogs'
import { DigitalCopyBackupService } from './DigitalCopyBackupService'
import { LibraryRefresh } from './LibraryRefresh'
import { MaintenanceService } from './MaintenanceService'
import { endMessagesWithSession } from './messages'
import { followNetwork } from './network'
import { PlayerHost } from './PlayerHost'
import { preparePlayer } from './prepare-player'
import { QualityChoice } from './QualityChoice'
import { rootEvents } from './root-events'

const storeListeners = [
  AuthenticationListener,
  DownloadListener,
  AuthentStoreListener,
  ContentListener,
  PlaybackListener,
]

/**
 * Starts all that the window does besides its screens; `release` ends it. During a maintenance the platform is asked
 * every `maintenanceInterval` seconds whether it is over.
 */
export function createRoot(store: WindowStore, router: Router, maintenanceInterval?: number) {
  const dialogs = createDialogs()
  const player = new PlayerHost(store, router)
  const quality = new QualityChoice(store, dialogs)
  const library = new LibraryRefresh(store)
  const links = new DeepLinks(store, router)

  // Both services are singletons that outlive a root, so they get the store in `init` below and
  // not from a constructor.
  const maintenance = MaintenanceService.getInstance()
  const backup = DigitalCopyBackupService.getInstance()

  const release = subscribeAll([
    ...rootEvents({ store, dialogs, player, quality, library, links }),
    () => followAccount(store),
    () => endMessagesWithSession(store),
    ...storeListeners.map((Listener) => {
      // Created while the list is being built, but it subscribes only when its entry is called.
      // Both arrows share this one instance, so the object that subscribed is also the one that
      // unsubscribes.
      const listener = new Listener(store)
      return between(
        () => listener.subscribeEvents(),
        () => listener.unsubscribeEvents(),
      )
    }),
    // After the listeners above: a message of the main process that nobody listens for is lost.
    between(
      () => JexIpcRenderer.init(),
      () => JexIpcRenderer.release(),
    ),
    () => followNetwork(store),
    () => preparePlayer(store),
    between(
      () => maintenance.init(store, router, maintenanceInterval),
      () => maintenance.release(),
    ),
    between(
      () => backup.init(store),
      () => backup.release(),
    ),
  ])
  // `library` and `links` stay inside: they are reached only through the events wired above.
  return { dialogs, player, quality, release }
}

/**
 * Turns a pair of calls into a subscription. Calling `between` runs neither of them: `begin` runs
 * when the returned function is called, and `end` is handed back for the release.
 */
function between(begin: () => void, end: () => void): Subscription {
  return () => {
    begin()
    return end
  }
}
