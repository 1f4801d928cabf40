/*
 * Checks that each chosen colour removes the unreadable partners from the other list and keeps the
 * order of the rest.
 */
import { expect, test } from 'vitest'
import { Colors } from '../../enumerations'
import { backgroundColorsFor, NONE, textColorsOn } from './looks'

const { WHITE, BLACK, BLUE, YELLOW, LIGHT_GREEN, PINK, PURPLE, RED, GREEN, BROWN } = Colors

test('only colours that can be read together are offered', () => {
  expect(backgroundColorsFor(undefined)).toEqual([NONE, WHITE, BLACK, BLUE, YELLOW, RED, GREEN, BROWN])
  expect(backgroundColorsFor(BLUE)).toEqual([NONE, WHITE, YELLOW])
  expect(backgroundColorsFor(PINK)).toEqual([NONE, BLACK, BLUE, GREEN, BROWN])
  expect(textColorsOn(RED)).toEqual([NONE, WHITE, BLACK, YELLOW, LIGHT_GREEN])
  // A colour without an entry in the table of forbidden couples leaves the whole list, as does
  // `undefined` above.
  expect(textColorsOn('#123456')).toEqual([NONE, WHITE, BLACK, BLUE, YELLOW, LIGHT_GREEN, PINK, PURPLE])
})
