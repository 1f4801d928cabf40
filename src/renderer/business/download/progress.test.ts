/*
 * Checks which rises in a representation's percentage count as fragments having come, beside a
 * text track that stays at 0 throughout.
 */
import { expect, test } from 'vitest'
import { hasGrown } from './progress'

test.each([
  ['the first fragment of a track, which a host may give and withhold the rest', undefined, 0.3, false],
  ['the next ones', 0.3, 0.6, true],
  ['a whole track in one fragment', 0, 100, true],
  ['nothing since', 0.6, 0.6, false],
])('that a film comes is told by what has come of it: %s', (_, before, now, isTold) => {
  expect(hasGrown(before === undefined ? {} : { video: before }, { video: now, text: 0 })).toBe(isTold)
})
