import { expect, test } from 'vitest'
import type { Bounds } from '../../types'
import { placeOn, type Wish } from './place'

const bounds = (x: number, y: number, width: number, height: number): Bounds => ({ x, y, width, height })
const laptop = bounds(0, 0, 1366, 768)
const large = bounds(1366, -200, 1920, 1080)
const parent = bounds(1800, 100, 1000, 600)

test.each<[string, Bounds[], Wish, Bounds | undefined, Bounds]>([
  ['a first start', [laptop], { width: 1024, height: 700 }, undefined, bounds(171, 40, 1024, 700)],
  [
    'one on a small screen',
    [bounds(0, 25, 1024, 575)],
    { width: 1024, height: 731 },
    undefined,
    bounds(0, 65, 1024, 535),
  ],
  [
    'a place on the second screen',
    [laptop, large],
    bounds(1400, -200, 900, 1080),
    undefined,
    bounds(1400, -200, 900, 1080),
  ],
  [
    'a place on a screen that is gone',
    [laptop],
    bounds(1400, -200, 1000, 700),
    undefined,
    bounds(183, 40, 1000, 700),
  ],
  ['a size from a larger screen', [laptop], bounds(300, 150, 1500, 800), undefined, bounds(0, 40, 1366, 728)],
  [
    'a place half outside',
    [laptop, large],
    bounds(3000, 500, 900, 600),
    undefined,
    bounds(2386, 280, 900, 600),
  ],
  [
    'a window over its parent',
    [laptop, large],
    { width: 530, height: 620 },
    parent,
    bounds(2035, 90, 530, 620),
  ],
])('%s', (_, screens, wish, over, expected) => {
  expect(placeOn(screens, wish, over)).toEqual(expected)
})
