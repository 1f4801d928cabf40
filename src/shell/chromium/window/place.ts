import type { Protocol } from 'devtools-protocol'
import type { Bounds } from '../../types'
import type { PageSession } from './PageSession'

/** A window's size, and the place of its top left corner if that is known. */
export type Wish = Pick<Bounds, 'width' | 'height'> & { x?: number | undefined; y?: number | undefined }

/** Pixels above a window's own bounds, where the window managers of X11 put its title: the least and the most. */
type TitleBar = { least: number; most: number }
const ownTitleBar = process.platform === 'linux' ? { least: 20, most: 40 } : { least: 0, most: 0 }

/** Pixels by which the unseen edges of a window may reach beyond its screen, at the sides and below. */
const EDGE = 10

/**
 * Where a window stands on the user's screens: as wished if that is wholly on one of them. Else it is moved there, and
 * made smaller where the screen is. Without a place on any screen it stands in the middle of its parent, or of the
 * first screen.
 */
export function placeOn(
  screens: readonly Bounds[],
  wish: Wish,
  parent?: Bounds,
  titleBar: TitleBar = ownTitleBar,
): Bounds {
  const { x, y, width, height } = wish
  const wished = x === undefined || y === undefined ? undefined : { x, y, width, height }
  if (wished && screens.some((screen) => holds(below(titleBar.least, screen), wished))) return wished

  const [screen, seen] = mostSeen(screens, wished ?? parent)
  const room = below(titleBar.most, screen)
  const size = { width: Math.min(width, room.width), height: Math.min(height, room.height) }
  const place = wished && seen > 0 ? wished : middleOf(parent ?? screen, size)
  return {
    x: within(place.x, room.x, room.x + room.width - size.width),
    y: within(place.y, room.y, room.y + room.height - size.height),
    ...size,
  }
}

const below = (titleBar: number, { x, y, width, height }: Bounds): Bounds => ({
  x,
  y: y + titleBar,
  width,
  height: height - titleBar,
})

const holds = (room: Bounds, { x, y, width, height }: Bounds) =>
  x >= room.x - EDGE &&
  y >= room.y &&
  x + width <= room.x + room.width + EDGE &&
  y + height <= room.y + room.height + EDGE

/** The screen that shows most of a window, and how many pixels that is. */
function mostSeen(screens: readonly Bounds[], window: Bounds | undefined): [screen: Bounds, pixels: number] {
  const seen = screens.map((screen) => (window ? overlap(screen, window) : 0))
  const most = Math.max(...seen)
  return [screens[seen.indexOf(most)]!, most]
}

function overlap(one: Bounds, other: Bounds): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x)
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y)
  return Math.max(0, width) * Math.max(0, height)
}

const middleOf = (around: Bounds, { width, height }: Pick<Bounds, 'width' | 'height'>) => ({
  x: Math.round(around.x + (around.width - width) / 2),
  y: Math.round(around.y + (around.height - height) / 2),
})

const within = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

/** The part of each screen that windows can fill; that of the main screen first. */
export async function screensOf({ devTools }: PageSession): Promise<Bounds[]> {
  const screens = await devTools.send('Emulation.getScreenInfos').then(
    ({ screenInfos }) => screenInfos,
    // Earlier browsers tell a page of its own screen alone.
    async () => {
      const properties = ['availLeft', 'availTop', 'availWidth', 'availHeight']
      const expression = `({ ${properties.map((name) => `${name}: screen.${name}`).join()} })`
      const { result } = await devTools.send('Runtime.evaluate', { expression, returnByValue: true })
      return [result.value as Protocol.Emulation.ScreenInfo]
    },
  )
  screens.sort((one, other) => Number(other.isPrimary) - Number(one.isPrimary))
  return screens.map(({ availLeft, availTop, availWidth, availHeight }) => ({
    x: availLeft,
    y: availTop,
    width: availWidth,
    height: availHeight,
  }))
}
