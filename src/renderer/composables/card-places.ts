/** Places the cards of a list in lines, and tells which of them are in sight: a library holds thousands. */
import { computed, onMounted, onUnmounted, type Ref, ref, shallowRef, watch } from 'vue'

/** In pixels, as measured on a card that is there. */
interface Sizes {
  perLine: number
  poster: number
  banner: number
}

/** So many heights of the window above and below it are ready before they are scrolled into it. */
const AHEAD = 0.5

/** Before anything is measured. */
const FIRST = 6

/** The top of each line, and the end of the last one. A line is as high as its highest card. */
export function lineTops(isBanner: readonly boolean[], { perLine, poster, banner }: Sizes): number[] {
  const tops = [0]
  for (let start = 0; start < isBanner.length; start += perLine) {
    const isLow = isBanner.slice(start, start + perLine).every(Boolean)
    tops.push(tops.at(-1)! + (isLow ? banner : poster))
  }
  return tops
}

/** `isBanner` says of each card whether its picture is a banner. */
export function useCardPlaces(list: Readonly<Ref<HTMLElement | null>>, isBanner: () => readonly boolean[]) {
  const sizes = shallowRef<Sizes>()
  const tops = computed(() => (sizes.value ? lineTops(isBanner(), sizes.value) : [0]))
  const firstLine = ref(0)
  const lastLine = ref(0)
  /** The card that has the focus stays, with its neighbours, wherever the list is scrolled. */
  const focused = ref<number>()

  const places = computed(() => {
    const count = isBanner().length
    if (!sizes.value)
      return Array.from({ length: Math.min(FIRST, count) }, (_, index) => ({ index, style: {} }))
    const { perLine } = sizes.value
    const kept = focused.value === undefined ? -2 : Math.floor(focused.value / perLine)
    const placed: { index: number; style: { top: string; left: string } }[] = []
    for (let index = 0; index < count; index++) {
      const line = Math.floor(index / perLine)
      const isNear = line >= firstLine.value && line <= lastLine.value
      // The first one always, to be measured.
      if (!isNear && Math.abs(line - kept) > 1 && index > 0) continue
      const left = `${((index % perLine) * 100) / perLine}%`
      placed.push({ index, style: { top: `${tops.value[line]}px`, left } })
    }
    return placed
  })

  function look() {
    if (!list.value) return
    const start = -list.value.getBoundingClientRect().top
    const ahead = innerHeight * AHEAD
    const isAbove = (edge: number) => (top: number) => top <= edge
    firstLine.value = tops.value.findLastIndex(isAbove(start - ahead))
    lastLine.value = tops.value.findLastIndex(isAbove(start + innerHeight + ahead))
  }

  function measure() {
    const picture = list.value?.querySelector('.cover')
    const cell = picture?.closest('li')
    if (!list.value || !picture || !cell) return
    const { width, height } = picture.getBoundingClientRect()
    if (!width) return
    const around = cell.getBoundingClientRect().height - height
    sizes.value = {
      perLine: Number(getComputedStyle(list.value).getPropertyValue('--cards-per-line')),
      poster: around + (width * 4) / 3,
      banner: around + (width * 9) / 16,
    }
    look()
  }

  // In the next frame: the list's own height follows from it.
  const resized = new ResizeObserver(() => requestAnimationFrame(measure))
  onMounted(() => {
    measure()
    resized.observe(list.value!)
    addEventListener('scroll', look, { capture: true, passive: true })
  })
  onUnmounted(() => {
    resized.disconnect()
    removeEventListener('scroll', look, { capture: true })
  })
  watch(isBanner, () => (sizes.value ? look() : measure()), { flush: 'post' })

  return { places, height: computed(() => `${tops.value.at(-1)}px`), focused }
}
