/*
 * Says which screen belongs to which path, and carries the flags by which `guardRoutes` admits
 * users and sets the menu. The nesting follows the layout: a child is shown inside the nearest
 * screen above it, even where its path, such as `/welcome`, starts anew with a slash. An alias
 * leads to the same record, so `/offline` and `/home/downloads` open one screen. The views come
 * with the window's start, except the player, which is imported at its first visit unless
 * `preparePlayer` has loaded it before. Paths that match nothing else go to `/welcome`.
 */
import type { RouteRecordRaw } from 'vue-router'
import CategoriesView from '@/renderer/components/Views/CategoriesView/CategoriesView.vue'
import CategoryView from '@/renderer/components/Views/CategoriesView/CategoryView.vue'
import DownloadView from '@/renderer/components/Views/DownloadView/DownloadView.vue'
import HomeView from '@/renderer/components/Views/HomeView/HomeView.vue'
import LoginScreen from '@/renderer/components/Views/LoginScreen/LoginScreen.vue'
import WelcomeOfflineView from '@/renderer/components/Views/LoginScreen/WelcomeOfflineView.vue'
import WelcomeView from '@/renderer/components/Views/LoginScreen/WelcomeView.vue'
import MaintenanceView from '@/renderer/components/Views/MaintenanceView/MaintenanceView.vue'
import PackView from '@/renderer/components/Views/PackView/PackView.vue'
import SeasonView from '@/renderer/components/Views/SerieView/SeasonView.vue'
import SerieView from '@/renderer/components/Views/SerieView/SerieView.vue'
import SearchView from '@/renderer/components/Views/SearchView/SearchView.vue'
import { Routes } from '@/renderer/routes'
import { loadPlayer } from './load-player'

/**
 * Merges with the library's own interface, so that the compiler checks the flags in the table
 * below and their use in `guardRoutes`; a misspelt flag there would otherwise go unnoticed. This
 * works because the file has imports and is therefore a module.
 */
declare module 'vue-router' {
  // The guard looks for `requiresAuth` and `offlineRoute` in all matched records, so a flag on a
  // parent holds for its children: `/home/videos/pack/7` needs a signed-in user through
  // `/home/videos`. It reads `enableFilter` from the last record alone, so each screen has to set
  // it for itself. `isReturn` doesn't belong in the table, as the guard writes it anew at each
  // navigation.
  interface RouteMeta {
    /** Only a signed-in user may enter this route and those below it. */
    requiresAuth?: boolean
    /** This route and those below it work without the platform. */
    offlineRoute?: boolean
    /** The menu's filter acts on this very screen. */
    enableFilter?: boolean
    /** The user returns to this screen from one that he opened there. */
    isReturn?: boolean
  }
}

/** The parameters of a route become its screen's props. A route without a screen shows the one below it. */
export const routeTable: RouteRecordRaw[] = [
  {
    path: '/loginscreen',
    name: Routes.LoginScreen,
    component: LoginScreen,
    children: [
      { path: '/welcome', name: Routes.Welcome, component: WelcomeView },
      { path: '/welcome_offline', name: Routes.WelcomeOffline, component: WelcomeOfflineView },
    ],
  },
  { path: '/maintenance', name: Routes.Maintenance, component: MaintenanceView },
  {
    path: '/home',
    name: Routes.Home,
    component: HomeView,
    children: [
      {
        path: '/home/videos',
        name: Routes.Videos,
        meta: { requiresAuth: true },
        children: [
          { path: '', alias: '/myvideos', name: Routes.Categories, component: CategoriesView },
          {
            path: 'categories/:categoryId',
            name: Routes.Category,
            component: CategoryView,
            props: true,
            meta: { enableFilter: true },
          },
          {
            path: 'series/:serieId',
            name: Routes.Series,
            component: SerieView,
            props: true,
            children: [
              { path: 'seasons/:seasonId', name: Routes.Seasons, component: SeasonView, props: true },
            ],
          },
          { path: 'pack/:packId', name: Routes.Pack, component: PackView, props: true },
        ],
      },
      {
        path: '/home/downloads',
        name: Routes.Downloads,
        meta: { offlineRoute: true },
        children: [
          {
            path: '',
            alias: '/offline',
            name: Routes.DownloadsCategories,
            component: DownloadView,
            meta: { enableFilter: true },
          },
          {
            path: 'series/:serieId',
            name: Routes.DownloadsSeries,
            component: SerieView,
            props: true,
            children: [
              {
                path: 'seasons/:seasonId',
                name: Routes.DownloadsSeasons,
                component: SeasonView,
                props: true,
              },
            ],
          },
          { path: 'pack/:packId', name: Routes.DownloadsPack, component: PackView, props: true },
        ],
      },
      { path: '', alias: '/search', name: Routes.Search, component: SearchView },
    ],
  },
  {
    path: '/player/:videoid',
    name: Routes.Player,
    component: loadPlayer,
    props: true,
  },
  { path: '/:other(.*)*', redirect: '/welcome' },
]
