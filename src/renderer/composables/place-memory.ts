/** Who comes back to a list finds it where he left it, with the keyboard on the control that he had used. */
import { onBeforeUnmount, onMounted, type Ref, watch } from 'vue'
import { useRoute } from 'vue-router'

interface Place {
  top: number
  /** Finds the control that the keyboard was on. */
  control?: string
}

const places = new Map<string, Place>()

/** `name` tells the list from others; while it `isLoading` it has no length. */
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
    // The cards there are made when the list has been scrolled.
    if (place.control) requestAnimationFrame(() => requestAnimationFrame(focusControl))
  }

  /** Unless the user has gone on meanwhile. */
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

/** A card as a whole can bear the same label as the button in it. */
function selectorOf(control: Element): string {
  const card = control.closest('.content-card')
  const label = `${control.localName}[aria-label="${CSS.escape(control.ariaLabel ?? '')}"]`
  return card ? `#${CSS.escape(card.id)} ${label}` : label
}
