import { watch } from 'vue'
import { AuthentState } from '@/constants'
import { BusListener } from './BusListener'

/** Resumes the user's downloads when he is connected again, as after the offline mode. */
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
