/*
 * Builds the window's Vuex store from five modules, then attaches the preferences to it. Each
 * module comes from its own factory, and the authentication one alone receives parts from the
 * caller. The result is the Vuex store itself with one more property, `restored`, which holds what
 * `keepPreferences` returns.
 */
import { createStore, type ModuleTree } from 'vuex'
import type { AuthenticationService } from '@/renderer/business/authentication/AuthenticationService'
import { createAuthentication, type Navigation } from './authentication/Authentication'
import { createContents } from './contents/Contents'
import { createHistory } from './history/History'
import { createNotifications } from './notifications/Notifications'
import { createParameters } from './parameters/Parameters'
import { keepPreferences, restoring } from './preferences'
import type { ModuleName, RootState, WindowStore } from './tables'

/** The window's shared state. Screens read it through its getters and change it through its actions. */
export function createWindowStore(service: AuthenticationService, navigation: Navigation): WindowStore {
  const modules: { [Name in ModuleName]: object } = {
    Authentication: createAuthentication(service, navigation),
    Contents: createContents(),
    Parameters: createParameters(),
    Notifications: createNotifications(),
    History: createHistory(),
  }
  // Vuex's own types do not describe payloads.
  const untyped = modules as unknown as ModuleTree<RootState>
  // The `restoring` mutations belong to the root, outside the modules, so they are committed
  // without a module's prefix.
  const store = createStore<RootState>({ modules: untyped, mutations: restoring })
  return Object.assign(store as unknown as WindowStore, { restored: keepPreferences(store) })
}
