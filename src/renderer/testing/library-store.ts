/*
 * Builds a Vuex store for tests of the library without signing in. Contents, Parameters, History
 * and Notifications come from the factories that the application's modules export, while
 * Authentication is reduced to a user and an offline flag. Contents has just the image actions and
 * those passed in, which win under an equal name.
 */
import { createStore } from 'vuex'
import { User } from '@/renderer/model/authentication/User'
import type { ContentStore } from '@/renderer/model/contents/ContentStore'
import { imageActions } from '@/renderer/store/contents/actions/images'
import { createContents } from '@/renderer/store/contents/Contents'
import { createHistory } from '@/renderer/store/history/History'
import { createNotifications } from '@/renderer/store/notifications/Notifications'
import { createParameters } from '@/renderer/store/parameters/Parameters'
import type { ActionsOf, WindowStore } from '@/renderer/store/tables'

/**
 * One object for all stores made here: a change to it in one test is seen by the next.
 */
const ana = new User('Ana', 'ana@example.org', 'H1', 'PC')
ana.inAllowedCountry = true

/** The window's store with these titles, for a user who is signed in; `actions` replace the library's. */
export function createLibraryStore(
  titles: ContentStore,
  actions: Partial<ActionsOf<'Contents'>>,
): WindowStore & ReturnType<typeof createStore> {
  const store = createStore({
    modules: {
      Authentication: {
        namespaced: true,
        state: { offline: false, currentUser: ana },
        getters: {
          offline: ({ offline }) => offline,
          // The opposite of `offline`, so `setOffline` switches both.
          authenticated: ({ offline }) => !offline,
          currentUser: ({ currentUser }) => currentUser,
        },
        mutations: { setOffline: (state, offline: boolean) => void (state.offline = offline) },
      },
      Contents: { ...createContents(), actions: { ...imageActions, ...actions } } as object,
      Parameters: createParameters(),
      History: createHistory(),
      Notifications: createNotifications(),
    },
  })
  // The titles go through the module's own mutation, so they enter the state as they do by any
  // other commit.
  store.commit('Contents/setAllContents', titles)
  return store as never
}
