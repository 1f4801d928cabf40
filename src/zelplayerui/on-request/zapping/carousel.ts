import EmblaCarousel from 'embla-carousel'
import { onBeforeUnmount, onMounted, reactive, watch } from 'vue'
import { type Engine, timedScroll } from './timed-scroll'

/** Cards. A longer move does not name the cards on its way, which nobody could read. */
const FAR = 50

export type Side = 'left' | 'right'

export interface Row {
  element: () => HTMLElement | null
  count: () => number
  /** How many cards are in sight. */
  slidesPerView: () => number
  /** The last card is followed by the first. */
  loop: boolean
}

export interface Move {
  /** Milliseconds. */
  duration: number
  /** At constant speed. */
  isSteady?: boolean
  /** Which way round, where the row has no end; the shorter one when not given. */
  direction?: Side
}
export type Carousel = ReturnType<typeof useCarousel>

/** A row of cards that follows the pointer, and that `go` sends to a card in a given time. */
export function useCarousel({ element, count, loop }: Row, start: number) {
  const state = reactive({
    /** The card that keys act on: the one at the left edge, except at the end of a row without `loop`. */
    index: start,
    /** The card that the heading names: the one that is passing the left edge, or was chosen. */
    named: start,
    isAtStart: true,
    isAtEnd: true,
  })
  let embla: ReturnType<typeof EmblaCarousel> | undefined
  let ownScroll: Engine['scrollBody'] | undefined
  let finish: ((arrived: boolean) => void) | undefined

  /** Cards between the first one and the left edge, with fractions. */
  function position(): number {
    const { scrollSnaps, slideRects, offsetLocation } = embla!.internalEngine()
    const pitch = (slideRects[1]?.left ?? 0) - (slideRects[0]?.left ?? 0)
    return pitch ? (scrollSnaps[0]! - offsetLocation.get()) / pitch : 0
  }
  const modulo = (place: number) => ((place % count()) + count()) % count()

  function readEnds() {
    // The engine's `options.loop`, because the carousel gives up `loop` when there are too few cards for it.
    const { limit, target, options } = embla!.internalEngine()
    state.isAtStart = !options.loop && target.get() >= limit.max - 1
    state.isAtEnd = !options.loop && target.get() <= limit.min + 1
  }

  /** Ends a move of `go`, and gives the carousel its own `scrollBody` back. */
  function end(arrived: boolean) {
    if (embla) embla.internalEngine().scrollBody = ownScroll!
    finish?.(arrived)
    finish = undefined
  }

  onMounted(() => {
    embla = EmblaCarousel(element()!, {
      loop,
      dragFree: true,
      // In a loop, parts of the previous and the next card show at the edges.
      align: () => (loop ? parseFloat(getComputedStyle(element()!).scrollPaddingLeft) : 0),
      containScroll: 'keepSnaps',
      startIndex: state.index,
      watchFocus: false,
    })
    ownScroll = embla.internalEngine().scrollBody
    embla
      .on('reInit', () => {
        ownScroll = embla!.internalEngine().scrollBody
        end(false)
        readEnds()
      })
      .on('pointerDown', () => end(false))
      .on('pointerUp', () => {
        state.index = embla!.selectedScrollSnap()
        readEnds()
      })
      .on('scroll', () => {
        if (!isFar) state.named = modulo(Math.round(position()))
      })
      .on('settle', () => end(true))
    readEnds()
  })
  onBeforeUnmount(() => {
    end(false)
    embla?.destroy()
  })

  let isFar = false
  /** Resolves to whether the row arrives: another move may send it elsewhere before. */
  async function go(wanted: number, { duration, isSteady = false, direction }: Move) {
    end(false)
    const index = loop ? modulo(wanted) : Math.min(Math.max(0, wanted), count() - 1)
    isFar = Math.abs(wanted - state.index) >= FAR
    state.index = index
    if (isFar) state.named = index
    if (!embla) return false
    const engine = embla.internalEngine()
    const snap = Math.min(index, engine.scrollSnaps.length - 1)
    engine.scrollBody = timedScroll(engine, duration, isSteady)
    // The carousel would jump if its own `scrollBody` had no duration.
    ownScroll!.useBaseDuration()
    engine.scrollTo.index(snap, { left: 1, right: -1, none: 0 }[direction ?? 'none'])
    readEnds()
    if (engine.target.get() === engine.location.get()) {
      end(true)
      return true
    }
    return new Promise<boolean>((resolve) => (finish = resolve))
  }

  watch(count, () => (state.index = state.named = Math.max(0, Math.min(state.index, count() - 1))))

  return { state, go, position }
}
