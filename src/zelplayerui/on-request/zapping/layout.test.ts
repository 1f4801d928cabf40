/*
 * Checks which cards of a long row `cardsAround` has rendered, by listing all cards it accepts.
 */
import { expect, test } from 'vitest'
import { cardsAround } from './layout'

const made = (index: number, slidesPerView: number, count: number) => {
  const isMade = cardsAround(index, slidesPerView, count)
  return Array.from({ length: count }, (_, card) => card).filter(isMade)
}
const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, at) => first + at)

test('of a hundred cards those around the left edge are made, also past the last one', () => {
  // Two widths are 12 cards: 38 to 62 becomes 40 to 70.
  expect(made(50, 6, 100)).toEqual(range(40, 70))
  // Here the range is -10 to 20, and -10 to -1 are the cards 90 to 99.
  expect(made(5, 6, 100)).toEqual([...range(0, 20), ...range(90, 99)])
  expect(made(11, 6, 12)).toEqual(range(0, 11))
})
