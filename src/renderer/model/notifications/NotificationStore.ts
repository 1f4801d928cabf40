import { List } from '@/renderer/utils/List'

/** An entry in the list of news that the window's header shows. */
export interface Notification {
  id: string
  title: string
  subtitle?: string
  /** It stays after the user has clicked it. */
  keep?: boolean
  /** Called when the user clicks the entry. */
  callback: () => void
  /** The user has seen the list since the entry was added. */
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

  /** Does nothing when the list has an entry with this `id`. */
  addNotification(notification: Omit<Notification, 'isRead'>): void {
    if (this.getNotificationFromId(notification.id)) return
    this.notificationList.add(Object.assign(notification, { isRead: false }))
  }

  /** Finds the entry by identity, not by its `id`. */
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
