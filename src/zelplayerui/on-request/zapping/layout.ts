import type { Breakpoint } from '../../enumerations'

/** How many cards a row shows, and the pixels between them. The upright pictures of a pack are narrower. */
export function getBreakpointLayout(breakpoint: Breakpoint, isPack = false) {
  if (breakpoint === 'sm') return { slidesPerView: isPack ? 4 : 3, spaceBetween: 13 }
  if (breakpoint === 'md') return { slidesPerView: isPack ? 6 : 4, spaceBetween: 20 }
  return { slidesPerView: 6, spaceBetween: 24 }
}

/**
 * Which cards of a long row are rendered: those up to two widths of the row away from the card at the left edge. The
 * range moves on by ten cards at a time, so that most moves render no new cards.
 */
export function cardsAround(index: number, slidesPerView: number, count: number): (card: number) => boolean {
  const reach = 2 * slidesPerView
  const first = 10 * Math.round((index - reach) / 10)
  const last = 10 * Math.ceil((index + reach) / 10)
  return (card) => [card - count, card, card + count].some((place) => place >= first && place <= last)
}
