import { useStore as injectedStore } from 'vuex'
import type { WindowStore } from './tables'

/** The store of the application that a component is shown in. */
export function useStore(): WindowStore {
  return injectedStore() as unknown as WindowStore
}
