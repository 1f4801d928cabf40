import { AccountStatus } from '@/constants'
import { i18n } from '@/i18n'
import type { User } from '@/renderer/model/authentication/User'
import { ask } from '../dialogs'
import { RemoteService } from '../remote/RemoteService'

/** In the local storage: "true" once the user wants to see the notice no more. */
const DISMISSED = 'v1msg'

let isWanted: boolean | undefined

/**
 * Tells who still has videos in the former player that he must download them here anew. The notice comes back after
 * each sign-in until the user has pressed its button.
 */
export function displayV1Migration(user: User): void {
  isWanted ??= RemoteService.JexV1Videos === true && localStorage.getItem(DISMISSED) !== 'true'
  if (!isWanted || user.status === AccountStatus.NOT_ELIGIBLE) return
  ask({
    title: i18n.t('APP_TITLE'),
    content: i18n.t('V1_DETECTED_MESSAGE', { LINK: i18n.t('V1_LINK') }),
    button: {
      label: i18n.t('OK'),
      onPress: (neverAgain) => {
        isWanted = false
        if (neverAgain) localStorage.setItem(DISMISSED, 'true')
      },
    },
    checkbox: i18n.t('DO_NOT_DISPLAY'),
  })
}
