import { onBeforeUnmount, onBeforeUpdate, onUnmounted, onUpdated, type Ref } from 'vue'

interface Focusable {
  focus(options?: FocusOptions): void
}

/** The element, then the focusable ones around it, in case the element itself is removed. */
function placesFrom(element: Element | null | undefined): HTMLElement[] {
  return element ? [element as HTMLElement, ...placesFrom(element.parentElement?.closest('[tabindex]'))] : []
}

function takesFocus(element: HTMLElement): boolean {
  element.focus({ preventScroll: true })
  return document.activeElement === element
}

/** Messages lie above every other dialog, even one that is opened later. */
const MESSAGES = '.message-overlay, .popin'

/**
 * Takes the keyboard focus for a component that lies over the window, and returns it when the component is removed,
 * unless the user has focused something else meanwhile.
 */
export function useBorrowedFocus(root: Readonly<Ref<HTMLElement | null>>) {
  let lenders = placesFrom(document.activeElement)
  let borrowed = false

  onBeforeUnmount(() => {
    const focused = document.activeElement
    borrowed = !focused || focused === document.body || root.value?.contains(focused) === true
  })
  onUnmounted(() => {
    if (!borrowed) return
    const dialog = [...document.querySelectorAll<HTMLElement>('[aria-modal]')].at(-1)
    const isBehind = dialog && !lenders[0]?.closest(`[aria-modal], ${MESSAGES}`)
    const places = isBehind ? [dialog, ...tabStops(dialog)] : lenders
    places.some(takesFocus)
  })

  /**
   * Waits a turn. The element that opened the component, such as a menu that closes, first moves its own focus; and the
   * Enter key that opened the component would press the button that gets the focus.
   */
  return async function borrowFocus(target: () => Focusable | null | undefined): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve))
    // A control of the component has focused itself already, and keeps the focus.
    if (root.value?.contains(document.activeElement)) return
    if (document.activeElement?.closest(MESSAGES) && !root.value?.matches(MESSAGES)) return
    lenders = placesFrom(document.activeElement)
    target()?.focus()
  }
}

const stops = 'a[href], button, input, select, textarea, [tabindex]'

/** Where the Tab key stops, in its order: of radio buttons at the one that is on, if any. */
function tabStops(root: HTMLElement): HTMLElement[] {
  const found = [...root.querySelectorAll<HTMLElement>(stops)].filter(
    (element) => element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility(),
  )
  const chosen = found.filter((element) => element.matches('[type=radio]:checked'))
  return found.filter((element) => !chosen.some((other) => other !== element && isSameGroup(other, element)))
}

/** The Tab key stops once at a group of radio buttons. */
function isSameGroup(one: Element | null, other: Element): boolean {
  const isRadio = (element: unknown) => element instanceof HTMLInputElement && element.type === 'radio'
  return isRadio(one) && isRadio(other) && (one as HTMLInputElement).name === (other as HTMLInputElement).name
}

/** When an update removes the focused control, the first one left in `root` gets the focus, or `root` itself. */
export function useSharedFocus(root: Readonly<Ref<HTMLElement | null>>): void {
  let isHere = false
  onBeforeUpdate(() => (isHere = root.value?.contains(document.activeElement) === true))
  onUpdated(() => {
    const isKept = document.activeElement !== root.value && root.value?.contains(document.activeElement)
    if (root.value && isHere && !isKept) takesFocus(tabStops(root.value)[0] ?? root.value)
  })
}

/** For `@keydown.tab` of a modal element: from its last control the focus goes to its first, and back. */
export function wrapFocus(event: KeyboardEvent): void {
  const way = tabStops(event.currentTarget as HTMLElement)
  if (event.shiftKey) way.reverse()
  const focused = document.activeElement
  const place = way.findIndex((stop) => stop === focused || isSameGroup(focused, stop))
  if (place >= 0 && way.slice(place + 1).some((stop) => !isSameGroup(focused, stop))) return
  event.preventDefault()
  way[0]?.focus()
}
