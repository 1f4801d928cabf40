export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

export type Side = 'below' | 'beside'

const margin = 4

/**
 * Where a menu goes: under its title, or beside its item, on the left where the right has no room. It always
 * stays inside the window; `maxHeight` is the room that it then has, and it scrolls when that is too little.
 */
export function placeMenu(
  anchor: Box,
  side: Side,
  menu: { width: number; height: number },
  room: { width: number; height: number },
): { left: number; top: number; maxHeight: number } {
  const below = side === 'below'
  const highest = below ? anchor.bottom : margin
  const fitsRight = anchor.right + menu.width + margin <= room.width
  const wished = below
    ? { left: anchor.left, top: anchor.bottom }
    : { left: fitsRight ? anchor.right : anchor.left - menu.width, top: anchor.top }
  return {
    left: Math.max(margin, Math.min(wished.left, room.width - menu.width - margin)),
    top: Math.max(highest, Math.min(wished.top, room.height - menu.height - margin)),
    maxHeight: room.height - highest - margin,
  }
}
