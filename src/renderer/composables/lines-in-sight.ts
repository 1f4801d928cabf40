/** Places the items of a list in lines, and renders only those in sight or close to it: a library holds thousands. */
import { computed, onMounted, onUnmounted, type Ref, ref, shallowRef, watch } from 'vue'

/** Lines within this many window heights above and below the window are rendered before the user scrolls to them. */
const AHEAD = 0.5

/** Items that are rendered ahead in each frame: a whole line of them would make the scrolling stutter. */
const FEW = 2

/** Items by their index; `to` itself is excluded. */
interface Range {
  from: number
  to: number
}

interface Lines {
  /** How many items the list has. */
  count: number
  perLine: number
  /** The top of each line, and the end of the last one, in pixels. */
  tops: readonly number[]
}

/** The items to render next: all that are in `sight`, and of the others that are `near`, `FEW` more with each call. */
function advance(there: Range, sight: Range, near: Range): Range {
  const kept = { from: Math.max(there.from, near.from), to: Math.min(there.to, near.to) }
  const { from, to } = kept.from < kept.to ? kept : sight
  const [first, end] = [Math.min(from, sight.from), Math.max(to, sight.to)]
  if (end < near.to) return { from: first, to: Math.min(end + FEW, near.to) }
  return { from: Math.max(first - FEW, near.from), to: end }
}

/** All lists measure in the same frame: if one did after another has changed, the page would be laid out twice. */
const lists = new Set<() => void>()
let isAsked = false

function lookSoon() {
  if (isAsked) return
  isAsked = true
  requestAnimationFrame(() => {
    isAsked = false
    for (const look of lists) look()
  })
}

/** `measure` is called whenever the list's size has changed; `lines` can depend on it. */
export function useLinesInSight(
  list: Readonly<Ref<HTMLElement | null>>,
  lines: Readonly<Ref<Lines>>,
  measure: () => void,
) {
  /** Empty until the list's position is known: a screen can have hundreds of lists, and shows few of them. */
  const ready = shallowRef<Range>({ from: 0, to: 0 })
  /** The focused item stays rendered, with its neighbours, wherever the list is scrolled. */
  const focused = ref<number>()

  const places = computed(() => {
    const { count, perLine, tops } = lines.value
    const { from, to } = ready.value
    const place = (index: number) => {
      const [line, column] = [Math.floor(index / perLine), index % perLine]
      return { index, style: { top: `${tops[line]}px`, left: `${(column * 100) / perLine}%` } }
    }
    const range = (start: number, end: number) =>
      Array.from({ length: Math.max(0, Math.min(end, count) - start) }, (_, nth) => place(start + nth))
    if (focused.value === undefined) return range(from, to)
    const line = Math.floor(focused.value / perLine)
    const kept = { from: Math.max(0, line - 1) * perLine, to: (line + 2) * perLine }
    return [
      ...range(kept.from, Math.min(kept.to, from)),
      ...range(from, to),
      ...range(Math.max(kept.from, to), kept.to),
    ]
  })

  function look() {
    if (!list.value) return
    const { count, perLine, tops } = lines.value
    const start = -list.value.getBoundingClientRect().top
    const lineAt = (y: number) => tops.findLastIndex((top) => top <= y)
    const between = (top: number, bottom: number) => ({
      from: Math.min(Math.max(0, lineAt(top)) * perLine, count),
      to: Math.min((lineAt(bottom) + 1) * perLine, count),
    })
    const ahead = innerHeight * AHEAD
    const near = between(start - ahead, start + innerHeight + ahead)
    const { from, to } = ready.value
    const next = advance(ready.value, between(start, start + innerHeight), near)
    if (next.from !== from || next.to !== to) ready.value = next
    if (next.from !== near.from || next.to !== near.to) lookSoon()
  }

  // In the next frame: `measure` changes the list's height, and an observer must not do that in its own callback.
  const resized = new ResizeObserver(() =>
    requestAnimationFrame(() => {
      measure()
      look()
    }),
  )
  onMounted(() => {
    look()
    resized.observe(list.value!)
    lists.add(look)
    addEventListener('scroll', lookSoon, { capture: true, passive: true })
    // A taller window shows more lines of a list that keeps its size.
    addEventListener('resize', lookSoon)
  })
  onUnmounted(() => {
    resized.disconnect()
    lists.delete(look)
    if (lists.size) return
    removeEventListener('scroll', lookSoon, { capture: true })
    removeEventListener('resize', lookSoon)
  })
  watch(lines, look, { flush: 'post' })

  return { places, height: computed(() => `${lines.value.tops.at(-1)}px`), focused }
}
