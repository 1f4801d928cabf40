import { type Ref, ref } from 'vue'

/** What lies over the window belongs to what was chosen in the list: the user comes back to it. */
const DIALOGS = '[role=dialog], [role=alertdialog]'

/**
 * A list that drops down under a button. It closes at Escape, which leads back to the button, and when the keyboard's
 * focus leaves it. `listeners` are for the element around both, `close` also for a click outside of that.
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

  /** For the keyboard, also once what was chosen here has been closed again. */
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
