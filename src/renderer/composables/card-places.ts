/** Places the cards of a list. The window's width decides how many stand in a line, and how high they are. */
import { computed, onMounted, type Ref, shallowRef, watch } from 'vue'
import { useLinesInSight } from './lines-in-sight'

/** Cards in a line, and the height in pixels of a card with a poster or a banner. */
interface Sizes {
  perLine: number
  poster: number
  banner: number
}

/** Cards in a line, and cards shown, before anything is measured. */
const FIRST = 6

/** Shared by all lists, since they are equally wide: a new list can place its cards without measuring them first. */
const sizes = shallowRef<Sizes>()
/** Pixels that a card takes beside its picture; `measuredFor` is the window's width at that measurement. */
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

/** Without a card to measure, only the list's width is read anew. */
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
  const lines = computed(() => ({
    count: isBanner().length,
    perLine: cardsPerLine.value,
    tops: sizes.value ? lineTops(isBanner(), sizes.value) : [0],
  }))
  function keepMeasured() {
    if (measuredFor !== innerWidth) measure(list.value)
  }
  onMounted(keepMeasured)
  const inSight = useLinesInSight(list, lines, () => measure(list.value))

  const places = computed(() =>
    sizes.value
      ? inSight.places.value
      : Array.from({ length: Math.min(FIRST, lines.value.count) }, (_, index) => ({ index, style: {} })),
  )
  watch(places, keepMeasured, { flush: 'post' })

  return { ...inSight, places }
}
