/*
 * Connects the message services to the rest of the window: it shows errors without repeating them,
 * opens the developer's question, and clears what is open when a session ends.
 */
import { watch } from 'vue'
import { i18n } from '@/i18n'
import { MessageOverlayService, type MessageOptions } from '@/renderer/services/MessageOverlayService'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import type { WindowStore } from '@/renderer/store/tables'
import { log } from '@/renderer/utils/log'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'
import { DigitalCopyBackupService } from './DigitalCopyBackupService'

/** Shows an error, given as markup, unless it is open already. */
export function alertOnce(
  content: string,
  options: Pick<MessageOptions, 'errorType' | 'overFilm'> = {},
): Promise<void> {
  // `content` and `html` come after the spread, so `options` cannot override them.
  return MessageOverlayService.getInstance().alertOnce({ ...options, content, html: true })
}

/** Closes a user's messages and questions with his session. `sync`: the next message can be for the next user. */
export function endMessagesWithSession({ state }: WindowStore): Unsubscribe {
  // Compares the session by reference: replacing the object triggers this, changing one of its
  // fields does not.
  return watch(
    () => state.Authentication.session,
    (_, { householdId }) => {
      // This is the id of the session that was just replaced. When it is undefined, as before a
      // sign-in, nobody's messages have to go and those on screen stay.
      if (householdId === undefined) return
      MessageOverlayService.getInstance().withdrawAll()
      ModalPopinService.getInstance().withdrawAll()
      DigitalCopyBackupService.getInstance().destroy()
    },
    { flush: 'sync' },
  )
}

/**
 * Either button only writes to the log.
 */
export function showDeveloperPopin(): void {
  ModalPopinService.getInstance().popin({
    title: i18n.t('DEV_MESSAGE_POPIN_TITLE'),
    content: i18n.t('DEV_MESSAGE_POPIN_MESSAGE'),
    html: true,
    button1: { label: i18n.t('OK'), cb: () => log.info('ok') },
    button2: { label: i18n.t('CANCEL'), cb: () => log.info('Cancel') },
    checkbox: { label: i18n.t('DO_NOT_DISPLAY') },
    overFilm: true,
  })
}
