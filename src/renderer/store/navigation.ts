import { router } from '@/renderer/router'
import { log } from '@/renderer/utils/log'
import type { Navigation } from './authentication/Authentication'

/** The router's guard needs the store and the store's actions need the router: here it is looked up when it is needed. */
export const navigation: Navigation = {
  get path() {
    return router.currentRoute.value.path
  },
  /** A navigation that the guard refuses, or that leads where the window already is, is no failure. */
  goTo(path) {
    router.push(path).catch((error: unknown) => log.error('The window could not go to ', path, error))
  },
}
