import { onScopeDispose, ref } from 'vue'

/** Milliseconds for which `showForAWhile` keeps the drawer open. */
const STAY = 3000

/** A drawer that is open while its control has the pointer or the focus, and for a while after `showForAWhile`. */
export function useDrawer() {
  const isOut = ref(false)
  let isHovered = false
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  function show() {
    clearTimeout(timer)
    isOut.value = true
  }

  return {
    isOut,
    showForAWhile() {
      show()
      if (!isHovered) timer = setTimeout(() => (isOut.value = false), STAY)
    },
    listeners: {
      mouseenter() {
        isHovered = true
        show()
      },
      mouseleave() {
        isHovered = isOut.value = false
      },
      focusin: show,
      focusout() {
        if (!isHovered) isOut.value = false
      },
    },
  }
}
