import { callShell } from '@/renderer/business/remote/RemoteService'
import { log } from '@/renderer/utils/log'

/** Shows a notification of the system, for a user who is in another application. A click on it does nothing. */
export const JexNotification = {
  displayNotification(title: string, body: string): void {
    callShell('app.notify', title, body).catch((error: unknown) =>
      log.warn('A notification was not shown:', error),
    )
  },
}
