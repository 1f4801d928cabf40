import { watch } from 'vue'
import { AuthentState } from '@/constants'
import { BusListener } from './BusListener'

/**
 * Pauses the downloads of who signs out, and goes on with them once he is back. It hears of the state after its
 * change, not within: a sign-out empties the library right after that.
 */
export class AuthentStoreListener extends BusListener {
  protected readonly table = [
    () =>
      watch(
        () => this.store.getters['Authentication/authenticationState'],
        (state) => {
          if (state === AuthentState.Disconnected) {
            void this.store.dispatch('Contents/pauseAll', { flagForResume: true })
          }
          if (state === AuthentState.Connected) void this.store.dispatch('Contents/resumeAll')
        },
      ),
  ]
}
