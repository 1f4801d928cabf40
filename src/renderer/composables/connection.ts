import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { useStore } from '@/renderer/store/use-store'

/** Whether the machine has a network, and whether the user is in offline mode. */
export function useConnection() {
  const { getters } = useStore()
  return {
    get networkOnline() {
      return getters['Parameters/getSessionParameters'].networkOnline
    },
    get isOffline() {
      return getters['Authentication/offline']
    },
  }
}

/**
 * Whether the user is no customer any more, so that he can't download again what he removes. `wnxFreezed` is not
 * enough: it stays set for customers who come back, and for all other accounts on this machine.
 */
export function useFreeze(): () => boolean {
  const { getters } = useStore()
  return () => Boolean(RemoteService.wnxFreezed) && !getters['Authentication/currentUser']?.isRegistered
}
