/*
 * Checks which place `findChannel` returns for a typed number when channels are unsorted, share a
 * number or have none.
 */
import { expect, test } from 'vitest'
import { findChannel } from './find-channel'

/**
 * For 15, place 2 beats the 10 at place 1, and the equal 12 at place 4 does not replace it.
 */
const channels = [20, 10, 12, undefined, 12].map((zappingNumber, id) => ({
  id: `${id}`,
  ...(zappingNumber && { zappingNumber }),
}))

test.each([
  ['its own', 20, 0],
  ['the nearest lower one', 15, 2],
  ['the highest, above all', 999, 0],
  ['none, below all', 9, -1],
])('a typed number finds %s', (_, typed, place) => {
  expect(findChannel(channels, typed)).toBe(place)
})
