import { onScopeDispose } from 'vue'
import { useCoreService } from '../../CoreService'

const FOCUSABLE = 'button, [href], input, select, textarea, [tabindex]'

/** Keeps the keyboard focus inside a panel or message, and gives it back when that is closed. */
export function useFocusTrap() {
  const core = useCoreService()
  let trap: HTMLElement | undefined

  const focusable = () =>
    Array.from(trap!.querySelectorAll<HTMLElement>(FOCUSABLE)).filter(
      (element) => element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility(),
    )

  /** Tab goes from the last element to the first; Shift+Tab stops at the first. */
  function onKey(event: KeyboardEvent) {
    if (event.key !== 'Tab') return
    const focused = document.activeElement
    const elements = focusable()
    const last = event.shiftKey ? elements[0] : elements.at(-1)
    // A click may have left the focus on the page or the player: from there Tab leads back into the trap.
    if (focused !== last && focused !== document.body && focused !== core.rootElement) return
    event.preventDefault()
    elements[0]?.focus()
  }

  /** Also called for an element that is open already, when its contents have changed. */
  function trapFocus(element: HTMLElement) {
    // The user has left the film while the panel was still fading in.
    if (!element.isConnected) return
    // A panel may already have given the focus to a better element than its first one.
    const hasPlace = trap !== element && element.contains(document.activeElement)
    trap = element
    document.addEventListener('keydown', onKey, { capture: true })
    if (!hasPlace) focusable()[0]?.focus({ preventScroll: true })
  }

  /** Called when the trap is gone from the page. Without `target` a lost focus goes to the player. */
  function releaseFocus(target?: HTMLElement | null) {
    document.removeEventListener('keydown', onKey, { capture: true })
    if (target) target.focus()
    else if (document.activeElement === document.body) core.rootElement?.focus({ preventScroll: true })
  }
  onScopeDispose(() => document.removeEventListener('keydown', onKey, { capture: true }))

  return { trapFocus, releaseFocus }
}
