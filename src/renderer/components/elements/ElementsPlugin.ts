import type { Plugin } from 'vue'
import { AutoFocus } from '@/renderer/directives/AutoFocus'
import { ClickOutside } from '@/renderer/directives/ClickOutside'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { makeElementsFor } from '@/renderer/services/onDemand'

/** Gives every component `$alert`, `$warn`, `$success` and `$popin`, and the directives of the elements. */
export const ElementsPlugin: Plugin = {
  install(app) {
    makeElementsFor(app)
    const { alert, warn, success } = MessageOverlayService.getInstance()
    const { popin } = ModalPopinService.getInstance()
    Object.assign(app.config.globalProperties, {
      $alert: alert,
      $warn: warn,
      $success: success,
      $popin: popin,
    })
    app.directive('click-outside', ClickOutside)
    app.directive('focus', AutoFocus)
  },
}
