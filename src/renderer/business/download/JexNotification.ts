/** Shows a notification of the system, for a user who is in another application. A click on it does nothing. */
export const JexNotification = {
  displayNotification(title: string, body: string): Notification {
    return new Notification(title, { body })
  },
}
