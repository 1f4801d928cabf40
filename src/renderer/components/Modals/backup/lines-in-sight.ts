/** Places equal tiles in lines, and tells which of them are in sight: there can be thousands. */
import { computed, onMounted, onUnmounted, type Ref, ref, watch } from 'vue'

export function useLinesInSight(
  list: Readonly<Ref<HTMLElement | null>>,
  count: () => number,
  perLine: number,
) {
  /** In pixels, as measured on a tile that is there. */
  const lineHeight = ref(0)
  const first = ref(0)
  const last = ref(0)
  /** The tile that has the focus stays, with its neighbours, wherever the list is scrolled. */
  const focused = ref<number>()

  const lines = computed(() => Math.ceil(count() / perLine))
  const places = computed(() => {
    const kept = focused.value === undefined ? -2 : Math.floor(focused.value / perLine)
    return Array.from({ length: lines.value }, (_, line) => line)
      .filter((line) => (line >= first.value && line <= last.value) || Math.abs(line - kept) <= 1)
      .flatMap((line) =>
        Array.from({ length: perLine }, (_, place) => ({ line, index: line * perLine + place })),
      )
      .filter(({ index }) => index < count())
      .map(({ line, index }) => ({
        index,
        style: { top: `${line * lineHeight.value}px`, left: `${((index % perLine) * 100) / perLine}%` },
      }))
  })

  /** Half a window's height above and below it is ready before it is scrolled into sight. */
  function look() {
    lineHeight.value = list.value?.querySelector('li')?.offsetHeight ?? 0
    if (!list.value || !lineHeight.value) return
    const above = -list.value.getBoundingClientRect().top
    first.value = Math.floor((above - innerHeight / 2) / lineHeight.value)
    last.value = Math.ceil((above + innerHeight * 1.5) / lineHeight.value)
  }

  // In the next frame: the list's own height follows from it.
  const resized = new ResizeObserver(() => requestAnimationFrame(look))
  onMounted(() => {
    look()
    resized.observe(list.value!)
    addEventListener('scroll', look, { capture: true, passive: true })
  })
  watch(lines, look, { flush: 'post' })
  onUnmounted(() => {
    resized.disconnect()
    removeEventListener('scroll', look, { capture: true })
  })

  return { places, height: computed(() => `${lines.value * lineHeight.value}px`), focused }
}
