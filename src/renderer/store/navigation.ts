import type { Router } from 'vue-router'
import { log } from '@/renderer/utils/log'
import type { Navigation } from './authentication/Authentication'

export function navigationBy(router: Router): Navigation {
  return {
    get path() {
      return router.currentRoute.value.path
    },
    /** A navigation that the guard refuses, or that leads where the window already is, is no failure. */
    goTo(path) {
      router.push(path).catch((error: unknown) => log.error('The window could not go to ', path, error))
    },
  }
}
