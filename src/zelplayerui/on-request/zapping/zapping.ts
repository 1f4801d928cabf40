import { onScopeDispose } from 'vue'
import { useBus, useCoreService } from '../../CoreService'
import { BusEvents, UserEvents } from '../../events'
import type { Carousel } from './carousel'

/** Milliseconds of one move. The longer a key or an arrow is held, the quicker: every fifth move takes a step less. */
export const SLOWEST = 400
const QUICKEST = 50
const STEP = 50
/** Milliseconds after which a pressed arrow goes on by itself. */
const HOLD = 400
/** Milliseconds in which the row runs on by four times its width while the pointer is at its edge. */
const RUN = 8000
const LAST_CARD = 1000
/** Cards by which two places may differ. */
const SAME = 0.01

type Side = 'left' | 'right'

/** What keys and pointer do to a row of cards, of channels as well as of videos. */
export function useZapping(
  { state, go, position }: Carousel,
  row: {
    element: () => HTMLElement | null
    loop: boolean
    count: () => number
    slidesPerView: () => number
    onMove: () => void
  },
) {
  const { ui, bus } = useCoreService()
  let moves = 0
  let duration = SLOWEST
  let holding: ReturnType<typeof setTimeout> | undefined
  let isHeld = false

  function move(index: number, direction?: Side): Promise<boolean> {
    const arrival = go(index, { duration, ...(direction && { direction }) })
    if (++moves % 5 === 0) duration = Math.max(QUICKEST, duration - STEP)
    row.onMove()
    return arrival
  }

  /** The key or the arrow is let go. */
  function stopMove() {
    clearTimeout(holding)
    isHeld = false
    moves = 0
    duration = SLOWEST
  }

  const stepByKey = (by: 1 | -1) => (event: KeyboardEvent) => {
    if (!row.element()?.contains(event.target as Node)) return
    ui.isListHeld = true
    void move(state.index + by)
  }
  useBus(BusEvents.RIGHT_ARROW_DOWN, stepByKey(1))
  useBus(BusEvents.LEFT_ARROW_DOWN, stepByKey(-1))
  useBus(BusEvents.RIGHT_ARROW_UP, stopMove)
  useBus(BusEvents.LEFT_ARROW_UP, stopMove)

  /** As far as the row is wide. */
  async function turnPage(side: Side): Promise<boolean> {
    if (side === 'right' ? state.isAtEnd : state.isAtStart) return false
    bus.emit(side === 'right' ? UserEvents.VZL_NEXT : UserEvents.VZL_PREVIOUS)
    return move(state.index + (side === 'right' ? 1 : -1) * row.slidesPerView(), side)
  }

  function holdArrow(side: Side) {
    holding = setTimeout(async () => {
      isHeld = true
      while (isHeld && (await turnPage(side)));
    }, HOLD)
  }

  /** The click that ends a hold turns no further page. */
  function clickArrow(side: Side) {
    const wasHeld = isHeld
    stopMove()
    if (!wasHeld) void turnPage(side)
  }

  let running: Side | undefined

  /** The row runs on while the pointer stays at its edge. */
  async function run(side: Side) {
    if (running) return
    running = side
    ui.isListRunning = true
    const width = row.slidesPerView()
    const reach = Math.min(4 * width, row.count() - 1) * (side === 'right' ? 1 : -1)
    const [first, last] = row.loop ? [-Infinity, Infinity] : [0, Math.max(0, row.count() - width)]
    for (let isGoing = true; isGoing;) {
      const from = position()
      const to = Math.min(Math.max(first, Math.round(from) + reach), last)
      const way = Math.abs(to - from)
      const duration = (way * RUN) / (4 * width)
      isGoing = way > SAME && (await go(to, { duration, isSteady: true, direction: side }))
      if (isGoing) row.onMove()
    }
    endRun()
  }

  function endRun() {
    running = undefined
    ui.isListRunning = false
  }

  /** It comes to rest at the next card. */
  function stopRun() {
    if (!running) return
    const place = position()
    const next = running === 'right' ? Math.ceil(place - SAME) : Math.floor(place + SAME)
    void go(next, { duration: Math.abs(place - next) * LAST_CARD, isSteady: true, direction: running })
    endRun()
  }

  onScopeDispose(() => {
    stopMove()
    endRun()
    ui.isListHeld = false
  })
  return { stopMove, holdArrow, clickArrow, run, stopRun }
}
