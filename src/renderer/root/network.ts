import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import type { WindowStore } from '@/renderer/store/tables'
import { bus } from '@/renderer/utils/bus'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

/** Tells store, window and main process whether there is a network, now and at each change. */
export function followNetwork(store: WindowStore): Unsubscribe {
  const tell = () => {
    const online = navigator.onLine
    store.commit('Parameters/setNetworkOnline', online)
    bus.$emit(Events.NETWORK_ONLINE_STATUS, online)
    RemoteService.setNetworkOnline(online)
  }
  const stop = new AbortController()
  window.addEventListener('online', tell, stop)
  window.addEventListener('offline', tell, stop)
  tell()
  return () => stop.abort()
}
