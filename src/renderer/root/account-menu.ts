/*
 * Enables or disables the items of the account menu whenever the presence of a user or the
 * authentication state changes. The table gives the condition for each item, and one watcher
 * applies the whole table.
 */
import { watch } from 'vue'
import { AuthentState } from '@/constants'
import { MenusUtils } from '@/renderer/business/remote/MenusUtils'
import type { WindowStore } from '@/renderer/store/tables'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

const { Disconnected, Connected, Offline } = AuthentState

/** When each item of the account menu can be chosen. */
const items: Record<string, { withUser: boolean; states: AuthentState[] }> = {
  connect_account: { withUser: false, states: [Disconnected, Offline] },
  disconnect_account: { withUser: true, states: [Connected, Offline] },
  change_account: { withUser: true, states: [Connected, Offline] },
  backup_digital_copy: { withUser: true, states: [Connected] },
}

/** Keeps the account menu in step with the session. */
export function followAccount(store: WindowStore): Unsubscribe {
  // Not immediate: the menu keeps its initial state until the first change.
  return watch(
    () =>
      [
        store.getters['Authentication/currentUser'] !== undefined,
        store.getters['Authentication/authenticationState'],
      ] as const,
    ([hasUser, state]) => {
      // Both conditions must hold. With a user in `Offline`, `disconnect_account` and
      // `change_account` are enabled, while `connect_account` fails on the user and
      // `backup_digital_copy` on the state.
      for (const [item, { withUser, states }] of Object.entries(items)) {
        MenusUtils.enableMenuItem(item, withUser === hasUser && states.includes(state))
      }
    },
  )
}
