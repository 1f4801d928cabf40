import { onMounted, onUnmounted, type Ref } from 'vue'

/**
 * Escape closes only the dialog on top, which is the last one in the page, and none under a message. A question over a
 * dialog does not keep it open. `box` is what `styles/modal.css` frames.
 */
export function useEscape(box: Readonly<Ref<HTMLElement | null>>, close: () => void): void {
  function onKey({ key }: KeyboardEvent) {
    const message = document.querySelector('.message-overlay')
    const onTop = message ?? [...document.querySelectorAll('.jex-modal__box')].at(-1)
    if (key === 'Escape' && onTop === box.value) close()
  }
  onMounted(() => document.addEventListener('keydown', onKey))
  onUnmounted(() => document.removeEventListener('keydown', onKey))
}
