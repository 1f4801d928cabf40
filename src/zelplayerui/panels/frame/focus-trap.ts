import { onScopeDispose } from 'vue'
import { useCoreService } from '../../CoreService'

const FOCUSABLE = 'button, [href], input, select, textarea, [tabindex]'

/** Keeps the keyboard in what is open over the film, and gives it back at the end. */
export function useFocusTrap() {
  const core = useCoreService()
  let trap: HTMLElement | undefined

  const focusable = () =>
    Array.from(trap!.querySelectorAll<HTMLElement>(FOCUSABLE)).filter(
      (element) => element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility(),
    )

  /** From the last one Tab goes to the first; from the first nothing leads back. */
  function onKey(event: KeyboardEvent) {
    if (event.key !== 'Tab') return
    const focused = document.activeElement
    const elements = focusable()
    const last = event.shiftKey ? elements[0] : elements.at(-1)
    // On the player itself it is a click that has left the focus there.
    if (focused !== last && focused !== document.body && focused !== core.rootElement) return
    event.preventDefault()
    elements[0]?.focus()
  }

  /** Also for something that is open already and has other contents now. */
  function trapFocus(element: HTMLElement) {
    // A panel may have begun with a better place than its first one.
    const hasPlace = trap !== element && element.contains(document.activeElement)
    trap = element
    document.addEventListener('keydown', onKey, { capture: true })
    if (!hasPlace) focusable()[0]?.focus({ preventScroll: true })
  }

  /** The trap is gone from the page. What it leaves without a place goes to the player, where all keys work. */
  function releaseFocus(target?: HTMLElement | null) {
    document.removeEventListener('keydown', onKey, { capture: true })
    if (target) target.focus()
    else if (document.activeElement === document.body) core.rootElement?.focus({ preventScroll: true })
  }
  onScopeDispose(() => document.removeEventListener('keydown', onKey, { capture: true }))

  return { trapFocus, releaseFocus }
}
