import type { Plugin } from 'vue'
import { AutoFocus } from '@/renderer/directives/AutoFocus'
import { ClickOutside } from '@/renderer/directives/ClickOutside'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { makeElementsFor } from '@/renderer/services/on-demand'
import MessageOverlay from './MessageOverlay.vue'
import ModalPopin from './ModalPopin.vue'

/**
 * Gives every component `$alert`, `$warn`, `$success` and `$popin`, with the two elements that these show, and the
 * directives of the elements. From then on the Enter key acts once for each press.
 */
export const ElementsPlugin: Plugin = {
  install(app) {
    makeElementsFor(app)
    app.component('MessageOverlay', MessageOverlay).component('ModalPopin', ModalPopin)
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
    document.addEventListener('keydown', ignoreHeldEnter, { capture: true })
  },
}

/** A key held a moment too long would also answer the menu, message or question that it has just opened. */
function ignoreHeldEnter(event: KeyboardEvent) {
  if (event.key !== 'Enter' || !event.repeat) return
  event.preventDefault()
  event.stopPropagation()
}
