import { type Ref, ref } from 'vue'

/** A dialog that gets the focus was opened from the list: the list stays open, and the user comes back to it. */
const DIALOGS = '[role=dialog], [role=alertdialog]'

/**
 * A list that drops down under a button. It closes at Escape, which focuses the button, and when the focus leaves it.
 * `listeners` belong on the element around both; a click outside of that must call `close`.
 */
export function useDropDown(button: Readonly<Ref<HTMLElement | null>>, onClosed?: () => void) {
  const isOpen = ref(false)

  function close() {
    if (!isOpen.value) return
    isOpen.value = false
    onClosed?.()
  }

  function toggle() {
    if (isOpen.value) close()
    else isOpen.value = true
  }

  /** Also focuses the button, so that a dialog opened from the list returns the focus there. */
  function closeToButton() {
    close()
    button.value?.focus()
  }

  return {
    isOpen,
    toggle,
    close,
    closeToButton,
    listeners: {
      keydown({ key }: KeyboardEvent) {
        if (key === 'Escape' && isOpen.value) closeToButton()
      },
      /** A click on what can't take the focus leaves the list open. */
      focusout({ currentTarget, relatedTarget }: FocusEvent) {
        if (!(relatedTarget instanceof Element) || relatedTarget.closest(DIALOGS)) return
        if (!(currentTarget as Element).contains(relatedTarget)) close()
      },
    },
  }
}
