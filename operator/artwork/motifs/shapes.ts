/*
 * Covers the sheet with a grid of square tiles, column by column, then lays one of double size
 * near the focus. Ground, inks, turn and figure of each tile are drawn from the stage in a fixed
 * order, so one more draw changes every tile after it.
 */
import { mix } from '../palettes'
import { disc, path, placed, rect } from '../shapes'
import type { Stage } from '../stage'

type Figure = (ink: string, second: string) => string

/** Cut-outs of a square that reaches from -50 to 50. The first ones are bold enough for a large square. */
const bold: readonly Figure[] = [
  (ink, second) => path('M-50-50H50A100 100 0 0 1-50 50Z', ink) + disc(-20, -20, 15, second),
  (ink, second) => disc(0, 0, 43, ink) + disc(0, 0, 21, second),
  (ink, second) => path('M-50 0A50 50 0 0 1 50 0Z', ink) + path('M-50 50A50 50 0 0 1 50 50Z', second),
]
const figures: readonly Figure[] = [
  ...bold,
  (ink) => path('M-50-50A50 50 0 0 1-50 50ZM50-50A50 50 0 0 0 50 50Z', ink),
  (ink) => path('M-50-50L50 50H-50Z', ink),
  (ink) => path('M-50-44H50V-24H-50ZM-50-10H50V10H-50ZM-50 24H50V44H-50Z', ink),
]

/** Paper cut-outs on a square grid. */
export function shapes(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const paper = mix(colours.light, colours.sky[2], 0.18)
  const inks = [colours.accent, colours.near, colours.sky[1], colours.sky[2], colours.far]
  const size = height / 5.333

  const cut = (x: number, y: number, size: number, choice = figures): string => {
    const ground = stage.pick(paper, paper, ...inks)
    const rest = inks.filter((ink) => ink !== ground)
    const ink = stage.pick(...rest)
    // On a ground of paper this can be paper too, and the second shape then looks like a hole.
    const second = stage.pick(paper, ...rest.filter((other) => other !== ink))
    const turned = `<g transform="rotate(${stage.pick(0, 90, 180, 270)})">${stage.pick(...choice)(ink, second)}</g>`
    return placed(x + size / 2, y + size / 2, size / 100, rect(-50, -50, 100.4, 100.4, ground) + turned)
  }
  // The quotient is 5.333 at any height: six rows, the last cut off after a third.
  const rows = Math.ceil(height / size)
  const tiles = Array.from({ length: rows * Math.ceil(width / size) }, (_, i) =>
    cut(Math.floor(i / rows) * size, (i % rows) * size, size),
  )
  // Snaps to the grid so that exactly four tiles are hidden: height 800 and focus 600 give 3 *
  // 150, and the cut-out spans 450 to 750.
  const left = Math.round(focus / size - 1) * size
  // One large cut-out takes the room of four.
  return tiles.join('') + cut(left, size, size * 2, bold)
}
