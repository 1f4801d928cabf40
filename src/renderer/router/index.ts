import { createMemoryHistory, createRouter, type RouteLocationNormalized, type Router } from 'vue-router'
import { MenusUtils } from '@/renderer/business/remote/MenusUtils'
import { Routes } from '@/renderer/routes'
import type { WindowStore } from '@/renderer/store/tables'
import { routeTable } from './route-table'

export function createWindowRouter(): Router {
  return createRouter({ history: createMemoryHistory(), routes: routeTable })
}

/** Lets only signed-in users into the library, and sets title and menu for each screen. */
export function guardRoutes(router: Router, store: WindowStore): void {
  let isWayBack = false
  router.options.history.listen(() => void (isWayBack = true))

  router.beforeEach((to, from) => {
    to.meta.isReturn = isWayBack || from.name === Routes.Player
    isWayBack = false
    if (!leadsThrough(to, 'requiresAuth') || store.getters['Authentication/authenticated']) return true
    // A user in offline mode, or who looks at his downloads, stays there, and is not sent to the welcome screen.
    const isOffline = store.getters['Authentication/offline']
    if (isOffline || leadsThrough(from, 'offlineRoute') || leadsThrough(to, 'offlineRoute')) return false
    return { path: '/welcome', query: { redirect: to.fullPath } }
  })

  router.afterEach((to, _from, failure) => {
    if (failure) return
    MenusUtils.enableMenuItem('filter_by', to.matched.at(-1)?.meta.enableFilter === true)
    // The title is for the statistics, which count the screens by their names.
    document.title = 'redirect' in to.query ? 'Bienvenue' : String(to.name ?? document.title)
  })
}

function leadsThrough({ matched }: RouteLocationNormalized, flag: 'requiresAuth' | 'offlineRoute'): boolean {
  return matched.some(({ meta }) => meta[flag])
}
