/*
 * Types the notifications module: its state, its mutations with their payloads, and its two
 * boolean getters.
 */
import type { Notification, NotificationStore } from '@/renderer/model/notifications/NotificationStore'

export type NotificationsState = NotificationStore

export interface NotificationsMembers {
  actions: object
  mutations: {
    /**
     * The caller leaves out `isRead`, so it cannot add a notification as already read.
     */
    addNotification(notification: Omit<Notification, 'isRead'>): void
    removeNotification(notification: Notification): void
    removeAllNotifications(): void
    setAllRead(): void
  }
  getters: {
    hasNotifications: boolean
    hasUnreadNotifications: boolean
  }
}
