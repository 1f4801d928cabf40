import type { Router } from 'vue-router'
import { MaintenanceService } from '@/renderer/services/MaintenanceService'
import { AuthenticationListener } from '@/renderer/store/listeners/AuthenticationListener'
import { AuthentStoreListener } from '@/renderer/store/listeners/AuthentStoreListener'
import { ContentListener } from '@/renderer/store/listeners/ContentListener'
import { DownloadListener } from '@/renderer/store/listeners/DownloadListener'
import { PlaybackListener } from '@/renderer/store/listeners/PlaybackListener'
import type { WindowStore } from '@/renderer/store/tables'
import { JexIpcRenderer } from '@/renderer/utils/JexIpcRenderer'
import { subscribeAll, type Subscription } from '@/renderer/utils/subscriptions'
import { followAccount } from './account-menu'
import { DeepLinks } from './DeepLinks'
import { createDialogs } from './dialogs'
import { LibraryRefresh } from './LibraryRefresh'
import { followNetwork } from './network'
import { PlayerHost } from './PlayerHost'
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
 * Begins all that the window does beside its screens. It ends with `release`. In a maintenance the platform is asked
 * for its end every `maintenanceInterval` seconds.
 */
export function createRoot(store: WindowStore, router: Router, maintenanceInterval?: number) {
  const dialogs = createDialogs()
  const player = new PlayerHost(store, router)
  const quality = new QualityChoice(store, dialogs)
  const library = new LibraryRefresh(store)
  const links = new DeepLinks(store, router)

  const release = subscribeAll([
    // First, so that others who hear of the player's end find it left.
    ...rootEvents({ store, dialogs, player, quality, library, links }),
    () => followAccount(store),
    ...storeListeners.map((Listener) => listening(new Listener(store))),
    // What the main process says is lost before.
    () => {
      JexIpcRenderer.init()
      return () => JexIpcRenderer.release()
    },
    () => followNetwork(store),
    () => {
      const maintenance = MaintenanceService.getInstance()
      maintenance.init(store, router, maintenanceInterval)
      return () => maintenance.release()
    },
  ])
  return { dialogs, player, quality, release }
}

function listening(listener: { subscribeEvents(): void; unsubscribeEvents(): void }): Subscription {
  return () => {
    listener.subscribeEvents()
    return () => listener.unsubscribeEvents()
  }
}
