/*
 * Checks how many fragments load at once, how the kinds are mixed, and how the queue turns to a
 * wanted link.
 */
import { expect, test } from 'vitest'
import { fragmentsInFlight, interleave, rotateTo } from './queue'

test.each([
  [7, 4],
  [10, 4],
  [11, 9],
  [1000, 29],
  [1001, 49],
  [100_001, 49],
])('of %i fragments, %i are in flight', (total, inFlight) => {
  expect(fragmentsInFlight(total)).toBe(inFlight)
})

// First case: 10 sounds to 3 pictures round to 3, then 7 to 2 to 4, then 3 to 1 to 3, hence
// `AAAV`, `AAAAV`, `AAAV`.
test.each([
  ['a longer sound track', 3, 10, 0, 'AAAVAAAAVAAAV'],
  ['no picture', 0, 3, 2, 'TATAA'],
  ['fewer subtitles than pictures', 4, 4, 1, 'TAVAVAVAV'],
])('the kinds advance together: %s', (_what, video, audio, text, order) => {
  const links = (kind: string, count: number) => [...kind.repeat(count)]
  expect(interleave(links('V', video), links('A', audio), links('T', text)).join('')).toBe(order)
})

test('what the player wants comes first, and what stood before it last', () => {
  expect(rotateTo([...'abcde'], (link) => link === 'c')?.join('')).toBe('cdeab')
  expect(rotateTo([...'abcde'], (link) => link === 'x')).toBeUndefined()
})
