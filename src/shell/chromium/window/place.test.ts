import { expect, test } from 'vitest'
import type { Bounds } from '../../types'
import { placeOn, type Wish } from './place'

const at = (x: number, y: number, width: number, height: number): Bounds => ({ x, y, width, height })
const laptop = at(0, 0, 1366, 768)
const both = [laptop, at(1366, -200, 1920, 1080)]
const parent = at(1800, 100, 1000, 600)

test.each<[string, Bounds[], Wish, Bounds, over?: Bounds]>([
  ['a first start', [laptop], { width: 1024, height: 700 }, at(171, 40, 1024, 700)],
  ['one on a small screen', [at(0, 25, 1024, 575)], { width: 1024, height: 731 }, at(0, 65, 1024, 535)],
  ['a place on the second screen', both, at(1400, -180, 900, 1060), at(1400, -180, 900, 1060)],
  ['a place on a screen that is gone', [laptop], at(1400, -200, 1000, 700), at(183, 40, 1000, 700)],
  ['a size from a larger screen', [laptop], at(300, 150, 1500, 800), at(0, 40, 1366, 728)],
  ['half a screen, as Windows gives it', [laptop], at(-7, 20, 697, 755), at(-7, 20, 697, 755)],
  ['a place half outside', both, at(3000, 500, 900, 600), at(2386, 280, 900, 600)],
  ['a place with the title outside', [laptop], at(10, 0, 1000, 600), at(10, 40, 1000, 600)],
  ['a window over its parent', both, { width: 530, height: 620 }, at(2035, 90, 530, 620), parent],
])('%s', (_, screens, wish, expected, over) => {
  expect(placeOn(screens, wish, over, { least: 20, most: 40 })).toEqual(expected)
})
