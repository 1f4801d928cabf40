/** How the window fits a film. */
export interface Size {
  width: number
  height: number
}

/** In a narrower window the player's controls have no room. */
const MINIMUM_PLAYER_WINDOW_WIDTH = 550

export interface WindowFit extends Size {
  /** The screen is too small for the film's proportions: `width` and `height` are those of the whole window. */
  isClamped: boolean
  minimum: Size
}

/** `titleBar` is drawn inside the page on macOS. All in pixels. */
export function fitWindow(film: Size, contentWidth: number, workArea: Size, titleBar: number): WindowFit {
  const ratio = (film.height + titleBar - 1) / film.width
  const wanted = Math.round(contentWidth * ratio)
  return {
    width: Math.min(contentWidth, workArea.width),
    height: Math.min(wanted, workArea.height),
    isClamped: contentWidth > workArea.width || wanted > workArea.height,
    minimum: {
      width: MINIMUM_PLAYER_WINDOW_WIDTH,
      height: Math.round(MINIMUM_PLAYER_WINDOW_WIDTH * ratio + titleBar),
    },
  }
}
