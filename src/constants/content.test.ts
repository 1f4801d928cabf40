/*
 * Pins that only the numbers 2 to 5 restrict the audience: the text '2' misses, as the `Map`
 * lookup converts nothing.
 */
import { expect, test } from 'vitest'
import { CsaLevel, toCsaLevel } from '@/constants'

test.each([
  [1, CsaLevel.All],
  [2, CsaLevel.Csa10],
  [3, CsaLevel.Csa12],
  [4, CsaLevel.Csa16],
  [5, CsaLevel.Csa18],
  [6, CsaLevel.All],
  [2.5, CsaLevel.All],
  ['2', CsaLevel.All],
  ['csa12', CsaLevel.All],
  [undefined, CsaLevel.All],
])('the rating %s stands for the level "%s"', (rating, level) => {
  expect(toCsaLevel(rating)).toBe(level)
})
