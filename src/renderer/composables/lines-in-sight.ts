/** Places the items of a list in lines, and tells which of them are in sight: a library holds thousands. */
import { computed, onMounted, onUnmounted, type Ref, ref, watch } from 'vue'

/** So many heights of the window above and below it are ready before they are scrolled into it. */
const AHEAD = 0.5

interface Lines {
  /** How many items the list has. */
  count: number
  perLine: number
  /** The top of each line, and the end of the last one, in pixels. */
  tops: readonly number[]
}

/** `measure` is called whenever the list has another size, on which `lines` can depend. */
export function useLinesInSight(
  list: Readonly<Ref<HTMLElement | null>>,
  lines: Readonly<Ref<Lines>>,
  measure: () => void,
) {
  const firstLine = ref(0)
  /** None before the list has its place: a screen can have hundreds of lists, and shows few of them. */
  const lastLine = ref(-1)
  /** The item that has the focus stays, with its neighbours, wherever the list is scrolled. */
  const focused = ref<number>()

  const places = computed(() => {
    const { count, perLine, tops } = lines.value
    const kept = focused.value === undefined ? -2 : Math.floor(focused.value / perLine)
    const placed: { index: number; style: { top: string; left: string } }[] = []
    for (let line = 0; line < tops.length - 1; line++) {
      if ((line < firstLine.value || line > lastLine.value) && Math.abs(line - kept) > 1) continue
      const end = Math.min((line + 1) * perLine, count)
      for (let index = line * perLine; index < end; index++) {
        const left = `${((index % perLine) * 100) / perLine}%`
        placed.push({ index, style: { top: `${tops[line]}px`, left } })
      }
    }
    return placed
  })

  function look() {
    if (!list.value) return
    const start = -list.value.getBoundingClientRect().top
    const ahead = innerHeight * AHEAD
    const isAbove = (edge: number) => (top: number) => top <= edge
    firstLine.value = lines.value.tops.findLastIndex(isAbove(start - ahead))
    lastLine.value = lines.value.tops.findLastIndex(isAbove(start + innerHeight + ahead))
  }

  // In the next frame: the list's own height follows from it.
  const resized = new ResizeObserver(() =>
    requestAnimationFrame(() => {
      measure()
      look()
    }),
  )
  onMounted(() => {
    look()
    resized.observe(list.value!)
    addEventListener('scroll', look, { capture: true, passive: true })
    // A taller window shows more lines of a list that keeps its size.
    addEventListener('resize', look)
  })
  onUnmounted(() => {
    resized.disconnect()
    removeEventListener('scroll', look, { capture: true })
    removeEventListener('resize', look)
  })
  watch(lines, look, { flush: 'post' })

  return { places, height: computed(() => `${lines.value.tops.at(-1)}px`), focused }
}
