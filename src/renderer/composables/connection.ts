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
