import { watch } from 'vue'
import { i18n } from '@/i18n'
import { DigitalCopyBackupService } from '@/renderer/services/DigitalCopyBackupService'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import type { WindowStore } from '@/renderer/store/tables'
import { log } from '@/renderer/utils/log'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

/** The open messages by their text. */
const open = new Map<string, Promise<void>>()

/** Shows an error, given as markup, unless it is open already: an outage fails many requests at once. */
export function alertOnce(content: string, errorType?: string | number): Promise<void> {
  const closed =
    open.get(content) ??
    MessageOverlayService.getInstance()
      .alert({ content, html: true, errorType })
      .finally(() => open.delete(content))
  open.set(content, closed)
  return closed
}

/** Closes a user's messages and questions with his session. `sync`: the next message can be for the next user. */
export function endMessagesWithSession({ state }: WindowStore): Unsubscribe {
  return watch(
    () => state.Authentication.session,
    (_, { householdId }) => {
      if (householdId === undefined) return
      open.clear()
      MessageOverlayService.getInstance().withdrawAll()
      ModalPopinService.getInstance().withdrawAll()
      DigitalCopyBackupService.getInstance().destroy()
    },
    { flush: 'sync' },
  )
}

export function showDeveloperPopin(): void {
  ModalPopinService.getInstance().popin({
    title: i18n.t('DEV_MESSAGE_POPIN_TITLE'),
    content: i18n.t('DEV_MESSAGE_POPIN_MESSAGE'),
    html: true,
    button1: { label: i18n.t('OK'), cb: () => log.info('ok') },
    button2: { label: i18n.t('CANCEL'), cb: () => log.info('Cancel') },
    checkbox: { label: i18n.t('DO_NOT_DISPLAY') },
  })
}
