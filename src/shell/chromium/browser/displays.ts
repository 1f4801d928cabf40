/** Tiny and in a corner, so that nobody sees a window before `WindowFrame` gives it its place and size. */
const unseen = ['--window-position=0,0', '--window-size=1,1']

/**
 * Under Wayland no program places its windows: the desktop does, by the size with which they open. One that opened tiny
 * would grow beyond the screen; the title of one that opened too high would be above it.
 */
const placedByDesktop = ['--ozone-platform=wayland', '--window-size=1024,640']

/**
 * The browser's switches for the displays of a session, the best one first. Most Wayland sessions have one for X11,
 * too, where windows can be placed; but it can be out of order.
 */
export function displaySwitches({ DISPLAY, WAYLAND_DISPLAY }: NodeJS.ProcessEnv): string[][] {
  if (!WAYLAND_DISPLAY) return [unseen]
  return [...(DISPLAY ? [[...unseen, '--ozone-platform=x11']] : []), placedByDesktop]
}

/** A headless browser's own screen is smaller than the application's window. */
export const headlessScreen = ['--screen-info={1920x1080}']
