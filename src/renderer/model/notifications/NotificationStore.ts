import { List } from '@/renderer/utils/List'

/** A line of the application's own list of news. */
export interface Notification {
  id: string
  title: string
  subtitle?: string
  /** It stays after the user has clicked it. */
  keep?: boolean
  /** For his click. */
  callback: () => void
  /** He has seen the list since it was added. */
  isRead: boolean
}

export class NotificationStore {
  notificationList = new List<Notification>()

  get notifications(): Notification[] {
    return this.notificationList.items
  }
  set notifications(notifications: Notification[]) {
    this.notificationList.items = notifications
  }

  getNotificationFromId(id: string): Notification | undefined {
    return this.notificationList.find((notification) => notification.id === id)
  }

  /** What is listed already stays as it is, read or not. */
  addNotification(notification: Omit<Notification, 'isRead'>): void {
    if (this.getNotificationFromId(notification.id)) return
    this.notificationList.add(Object.assign(notification, { isRead: false }))
  }

  /** This very object, not one like it. */
  removeNotification(notification: Notification): void {
    this.notificationList.remove(this.notifications.indexOf(notification))
  }

  setAllRead(): void {
    for (const notification of this.notifications) notification.isRead = true
  }

  get hasUnread(): boolean {
    return this.notifications.some(({ isRead }) => !isRead)
  }
}
