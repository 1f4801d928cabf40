import { EventOrigin } from '../enumerations'

/** Enter or Space on a button makes a click, too, but with a `detail` of 0. `isKey` rules out a pointer in any case. */
export const getEventOrigin = (event: unknown, isKey = false): EventOrigin =>
  !isKey && event instanceof MouseEvent && event.detail !== 0
    ? EventOrigin.MOUSE_CLICK
    : EventOrigin.KEY_PRESS
