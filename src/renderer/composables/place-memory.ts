/** Gives a list its scroll position and its focused control back when the user returns to it. */
import { onBeforeUnmount, onMounted, type Ref, watch } from 'vue'
import { useRoute } from 'vue-router'

interface Place {
  top: number
  /** The selector of the control that had the keyboard's focus. */
  control?: string
}

const places = new Map<string, Place>()

/** `name` tells the list from others. While it `isLoading`, it is empty and can't be scrolled. */
export function usePlaceMemory(
  area: Readonly<Ref<HTMLElement | null>>,
  name: string,
  isLoading: () => boolean,
): void {
  const known = useRoute().meta.isReturn ? places.get(name) : undefined
  let place = known ?? { top: 0 }

  function look(): Place {
    const focused = document.activeElement
    const isHere = area.value?.contains(focused) && focused?.matches(':focus-visible')
    return { top: area.value?.scrollTop ?? 0, control: isHere ? selectorOf(focused!) : undefined }
  }

  function restore() {
    area.value?.scrollTo({ top: place.top, behavior: 'instant' })
    // The list renders the cards at this place only after it has been scrolled.
    if (place.control) requestAnimationFrame(() => requestAnimationFrame(focusControl))
  }

  /** Does nothing when the user has focused something else meanwhile. */
  function focusControl() {
    if (document.activeElement?.contains(area.value))
      area.value?.querySelector<HTMLElement>(place.control!)?.focus({ preventScroll: true })
  }

  onMounted(() => {
    if (known && !isLoading()) restore()
  })
  watch(isLoading, (loading) => void (loading && (place = look())))
  watch(isLoading, (loading) => void (loading || restore()), { flush: 'post' })
  onBeforeUnmount(() => places.set(name, isLoading() ? place : look()))
}

/** Names the kind of element, too: a card can have the same label as the button in it. */
function selectorOf(control: Element): string {
  const card = control.closest('.content-card')
  const label = `${control.localName}[aria-label="${CSS.escape(control.ariaLabel ?? '')}"]`
  return card ? `#${CSS.escape(card.id)} ${label}` : label
}
