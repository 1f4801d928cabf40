import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import StartView from '@/renderer/components/Views/StartView.vue'
import type { WindowStore } from '@/renderer/store/tables'

/** One view shows every state of the session until the library has its screens. */
export function createWindowRouter(): Router {
  return createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/welcome', component: StartView },
      { path: '/welcome_offline', component: StartView },
      { path: '/myvideos', component: StartView, meta: { requiresAuth: true } },
      { path: '/offline', component: StartView },
      { path: '/:other(.*)*', redirect: '/welcome' },
    ],
  })
}

export function guardRoutes(router: Router, store: WindowStore): void {
  router.beforeEach(({ meta }) =>
    meta['requiresAuth'] && !store.getters['Authentication/authenticated'] ? '/welcome' : true,
  )
}
