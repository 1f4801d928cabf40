import { EventOrigin } from '../enumerations'

/** Enter or Space on a button makes a click, too, but one without a count. `isKey` says that no pointer was meant. */
export const getEventOrigin = (event: unknown, isKey = false): EventOrigin =>
  !isKey && event instanceof MouseEvent && event.detail !== 0
    ? EventOrigin.MOUSE_CLICK
    : EventOrigin.KEY_PRESS
