import { onScopeDispose } from 'vue'
import { useBus, useCoreService } from '../../CoreService'
import { BusEvents, UserEvents } from '../../events'
import type { Carousel, Row, Side } from './carousel'

/** Milliseconds of one move. The longer a key or an arrow is held, the quicker: every fifth move takes `STEP` less. */
export const SLOWEST = 400
const QUICKEST = 50
const STEP = 50
/** Milliseconds after which a pressed arrow goes on by itself. */
const HOLD = 400

/** Card by card with the arrow keys, page by page with the arrows on the screen. */
export function useMoves({ state, go }: Carousel, row: Row, list: () => HTMLElement | null) {
  const { ui, bus } = useCoreService()
  let moves = 0
  let duration = SLOWEST
  let holding: ReturnType<typeof setTimeout> | undefined
  let isHeld = false

  function move(index: number, direction?: Side): Promise<boolean> {
    const arrival = go(index, { duration, ...(direction && { direction }) })
    if (++moves % 5 === 0) duration = Math.max(QUICKEST, duration - STEP)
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
    if (!list()?.contains(event.target as Node)) return
    ui.isListHeld = true
    void move(state.index + by)
  }
  useBus(BusEvents.RIGHT_ARROW_DOWN, stepByKey(1))
  useBus(BusEvents.LEFT_ARROW_DOWN, stepByKey(-1))
  useBus(BusEvents.RIGHT_ARROW_UP, stopMove)
  useBus(BusEvents.LEFT_ARROW_UP, stopMove)

  /** Moves on by the cards in sight. After the last card the first begins a new page, so that pages stay the same. */
  async function turnPage(side: Side): Promise<boolean> {
    if (side === 'right' ? state.isAtEnd : state.isAtStart) return false
    bus.emit(side === 'right' ? UserEvents.VZL_NEXT : UserEvents.VZL_PREVIOUS)
    const width = row.slidesPerView()
    return move(side === 'right' ? Math.min(state.index + width, row.count()) : state.index - width, side)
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

  onScopeDispose(() => {
    stopMove()
    ui.isListHeld = false
  })
  return { stopMove, holdArrow, clickArrow }
}
