import { watch } from 'vue'
import { AuthentState } from '@/constants'
import { BusListener } from './BusListener'

/** Goes on with the user's downloads when he is back from the offline mode. */
export class AuthentStoreListener extends BusListener {
  protected readonly table = [
    () =>
      watch(
        () => this.store.getters['Authentication/authenticationState'],
        (state) => {
          if (state === AuthentState.Connected) void this.store.dispatch('Contents/resumeAll')
        },
      ),
  ]
}
