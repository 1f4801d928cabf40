import { onMounted, onUnmounted, type Ref } from 'vue'

/** Escape closes only the dialog on top, which is the last one in the page. `box` is what `styles/modal.css` frames. */
export function useEscape(box: Readonly<Ref<HTMLElement | null>>, close: () => void): void {
  function onKey({ key }: KeyboardEvent) {
    const isOnTop = [...document.querySelectorAll('.jex-modal__box')].at(-1) === box.value
    if (key === 'Escape' && isOnTop) close()
  }
  onMounted(() => document.addEventListener('keydown', onKey))
  onUnmounted(() => document.removeEventListener('keydown', onKey))
}
