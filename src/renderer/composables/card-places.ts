/** Places the cards of a list in lines, and tells which of them are in sight: a library holds thousands. */
import { computed, onMounted, onUnmounted, type Ref, ref, shallowRef, watch } from 'vue'

/** In pixels, as measured on a card that is there. */
interface Sizes {
  perLine: number
  poster: number
  banner: number
}

/** Before anything is measured. */
const FIRST = 6

/** So many heights of the window above and below it are ready before they are scrolled into it. */
const AHEAD = 0.5

/**
 * The lists of a window are equally wide: what one of them has measured holds for all, so that a new one begins with
 * the cards in sight.
 */
const sizes = shallowRef<Sizes>()
/** What a card takes beside its picture, and the window's width when that was measured. */
let around: { width: number; height: number } | undefined
let measuredFor = 0

export const cardsPerLine = computed(() => sizes.value?.perLine ?? FIRST)

/** The top of each line, and the end of the last one. A line is as high as its highest card. */
function lineTops(isBanner: readonly boolean[], { perLine, poster, banner }: Sizes): number[] {
  const tops = [0]
  for (let start = 0; start < isBanner.length; start += perLine) {
    const isLow = isBanner.slice(start, start + perLine).every(Boolean)
    tops.push(tops.at(-1)! + (isLow ? banner : poster))
  }
  return tops
}

/** Without a card to measure it goes by the width of the list. */
function measure(list: HTMLElement | null) {
  if (!list) return
  const picture = list.querySelector('.cover')
  const cell = picture?.closest('li')
  if (picture && cell?.offsetWidth) {
    const [outer, inner] = [cell.getBoundingClientRect(), picture.getBoundingClientRect()]
    around = { width: outer.width - inner.width, height: outer.height - inner.height }
    measuredFor = innerWidth
  }
  const listWidth = list.getBoundingClientRect().width
  if (!around || !listWidth) return
  const perLine = Number(getComputedStyle(list).getPropertyValue('--cards-per-line'))
  const width = listWidth / perLine - around.width
  const poster = around.height + (width * 4) / 3
  if (perLine !== sizes.value?.perLine || poster !== sizes.value.poster)
    sizes.value = { perLine, poster, banner: around.height + (width * 9) / 16 }
}

/** `isBanner` says of each card whether its picture is a banner. */
export function useCardPlaces(list: Readonly<Ref<HTMLElement | null>>, isBanner: () => readonly boolean[]) {
  const tops = computed(() => (sizes.value ? lineTops(isBanner(), sizes.value) : [0]))
  const firstLine = ref(0)
  const lastLine = ref(-1)
  /** The card that has the focus stays, with its neighbours, wherever the list is scrolled. */
  const focused = ref<number>()

  const places = computed(() => {
    const count = isBanner().length
    if (!sizes.value)
      return Array.from({ length: Math.min(FIRST, count) }, (_, index) => ({ index, style: {} }))
    const { perLine } = sizes.value
    const kept = focused.value === undefined ? -2 : Math.floor(focused.value / perLine)
    const placed: { index: number; style: { top: string; left: string } }[] = []
    for (let line = 0; line < tops.value.length - 1; line++) {
      if ((line < firstLine.value || line > lastLine.value) && Math.abs(line - kept) > 1) continue
      const end = Math.min((line + 1) * perLine, count)
      for (let index = line * perLine; index < end; index++) {
        const left = `${((index % perLine) * 100) / perLine}%`
        placed.push({ index, style: { top: `${tops.value[line]}px`, left } })
      }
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

  function keepMeasured() {
    if (measuredFor !== innerWidth) measure(list.value)
  }

  // In the next frame: the list's own height follows from it.
  const resized = new ResizeObserver(() => requestAnimationFrame(() => measure(list.value)))
  onMounted(() => {
    keepMeasured()
    look()
    resized.observe(list.value!)
    addEventListener('scroll', look, { capture: true, passive: true })
  })
  onUnmounted(() => {
    resized.disconnect()
    removeEventListener('scroll', look, { capture: true })
  })
  watch(places, keepMeasured, { flush: 'post' })
  watch(tops, look, { flush: 'post' })

  return { places, height: computed(() => `${tops.value.at(-1)}px`), focused }
}
