/*
 * Lets the type checker know the message functions, the dialog function and the two directives
 * that templates use without importing them. Nothing here exists at runtime, so the application
 * has to register each one itself.
 */
import type { AutoFocus } from '@/renderer/directives/AutoFocus'
import type { ClickOutside } from '@/renderer/directives/ClickOutside'
import type { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import type { ModalPopinService } from '@/renderer/services/ModalPopinService'

declare module 'vue' {
  interface ComponentCustomProperties {
    $alert: MessageOverlayService['alert']
    $warn: MessageOverlayService['warn']
    $success: MessageOverlayService['success']
    $popin: ModalPopinService['popin']
  }
  interface GlobalDirectives {
    vClickOutside: typeof ClickOutside
    vFocus: typeof AutoFocus
  }
}
