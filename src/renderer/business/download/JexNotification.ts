/** A message outside the window, for who does something else. Nothing reacts to a click. */
export const JexNotification = {
  displayNotification(title: string, body: string): Notification {
    return new Notification(title, { body })
  },
}
