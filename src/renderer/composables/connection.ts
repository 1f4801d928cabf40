import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { useStore } from '@/renderer/store/use-store'

/** Whether the machine has a network, and whether the user works without one, as the store knows it. */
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
 * Whether nothing can be downloaded again, since the user is no customer any more. The application stays frozen once it
 * was so for one account, also for another one on this machine and for who has come back: they are customers.
 */
export function useFreeze(): () => boolean {
  const { getters } = useStore()
  return () => Boolean(RemoteService.wnxFreezed) && !getters['Authentication/currentUser']?.isRegistered
}
