import { expect, test } from 'vitest'
import { broadcastShare, timeOfDay } from './programme'

test.each([
  ['has not begun', 100, 50, 90, 0],
  ['is half over', 100, 50, 125, 50],
  ['ended long ago', 100, 50, 1000, 100],
  ['has no length and begins', 100, 0, 100, 0],
  ['has no length and began', 100, 0, 101, 100],
  ['has no known start', undefined, 50, 1000, 0],
])('a programme that %s', (_, diffusionDate, duration, now, share) => {
  expect(broadcastShare({ diffusionDate, duration } as never, 1000 * now)).toBe(share)
})

test('the hour of a programme has as many digits as it needs', () => {
  expect(timeOfDay(new Date(2026, 1, 1, 9, 5).getTime())).toBe('9:05')
  expect(timeOfDay(new Date(2026, 1, 1, 0, 15).getTime())).toBe('0:15')
})
