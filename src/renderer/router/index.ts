import { createMemoryHistory, createRouter } from 'vue-router'
import StartView from '@/renderer/components/Views/StartView.vue'
import { store } from '@/renderer/store'

/** One view shows every state of the session until the library has its screens. */
export const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/welcome', component: StartView },
    { path: '/welcome_offline', component: StartView },
    { path: '/myvideos', component: StartView, meta: { requiresAuth: true } },
    { path: '/offline', component: StartView },
    { path: '/:other(.*)*', redirect: '/welcome' },
  ],
})

router.beforeEach(({ meta }) =>
  meta['requiresAuth'] && !store.getters['Authentication/authenticated'] ? '/welcome' : true,
)
