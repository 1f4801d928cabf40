/*
 * Wraps a NotificationStore as a namespaced Vuex module: mutations change the list or its read
 * state, and getters reduce them to two booleans.
 */
import { NotificationStore } from '@/renderer/model/notifications/NotificationStore'
import type { ModuleOf } from '../tables'

/** What the application tells its user in the header's list. */
export function createNotifications(): ModuleOf<'Notifications'> {
  return {
    namespaced: true,
    state: new NotificationStore(),
    getters: {
      hasNotifications: (state) => state.notifications.length > 0,
      hasUnreadNotifications: (state) => state.hasUnread,
    },
    mutations: {
      addNotification: (state, notification) => state.addNotification(notification),
      removeNotification: (state, notification) => state.removeNotification(notification),
      // Puts a new array in place of the old one, so a list that was read earlier keeps its
      // entries.
      removeAllNotifications: (state) => void (state.notifications = []),
      setAllRead: (state) => state.setAllRead(),
    },
    actions: {},
  }
}
