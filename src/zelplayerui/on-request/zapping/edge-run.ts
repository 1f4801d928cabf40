import { onScopeDispose } from 'vue'
import { useCoreService } from '../../CoreService'
import type { Carousel, Row, Side } from './carousel'

/** Milliseconds in which the row runs on by four times its width. */
const RUN = 8000
/** Milliseconds for a whole card, when the row comes to rest. */
const LAST_CARD = 1000
/** The part of a card by which two places may differ and still count as the same. */
const SAME = 0.01

/** The row runs on by itself while the pointer stays at its edge. */
export function useEdgeRun({ go, position }: Carousel, row: Row) {
  const { ui } = useCoreService()
  let running: Side | undefined

  async function run(side: Side) {
    if (running) return
    running = side
    ui.isListRunning = true
    const width = row.slidesPerView()
    const reach = Math.min(4 * width, row.count() - 1) * (side === 'right' ? 1 : -1)
    const [first, last] = row.loop ? [-Infinity, Infinity] : [0, Math.max(0, row.count() - width)]
    let isGoing = true
    while (isGoing) {
      const from = position()
      const to = Math.min(Math.max(first, Math.round(from) + reach), last)
      const way = Math.abs(to - from)
      const duration = (way * RUN) / (4 * width)
      isGoing = way > SAME && (await go(to, { duration, isSteady: true, direction: side }))
    }
    endRun()
  }

  function endRun() {
    running = undefined
    ui.isListRunning = false
  }

  /** The row comes to rest at the next card. */
  function stopRun() {
    if (!running) return
    const place = position()
    const next = running === 'right' ? Math.ceil(place - SAME) : Math.floor(place + SAME)
    void go(next, { duration: Math.abs(place - next) * LAST_CARD, isSteady: true, direction: running })
    endRun()
  }

  onScopeDispose(endRun)
  return { run, stopRun }
}
