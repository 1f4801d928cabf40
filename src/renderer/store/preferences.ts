/** Stores the user's preferences whenever they change. The store writes nothing else by itself. */
import type { Store } from 'vuex'
import { PreferenceStorage } from '@/renderer/business/preference/PreferenceStorage'
import type { GlobalParameters } from '@/renderer/model/parameters/ParametersStore'
import { log } from '@/renderer/utils/log'
import type { RootState } from './tables'

/** Changes the existing object, since components hold it. */
export const restoring = {
  RESTORE_MUTATION({ Parameters }: RootState, preferences: GlobalParameters): void {
    Object.assign(Parameters.global, preferences)
  },
}

/** Resolves once the stored preferences are in the state. Every change after that is stored. */
export async function keepPreferences(store: Store<RootState>): Promise<void> {
  const storage = new PreferenceStorage()
  const preferences = () => store.state.Parameters.global
  store.commit('RESTORE_MUTATION', await storage.restore(preferences()))
  const save = () =>
    storage
      .save(preferences())
      .catch((error: unknown) => log.error('The preferences could not be stored: ', error))
  store.watch(preferences, save, { deep: true })
}
