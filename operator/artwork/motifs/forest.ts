/*
 * Stacks four layers of firs from far and pale to near and dark, with mist between them, around a
 * clearing at the focus. A single depth from 0 to 1 drives a layer's colour, ground line, spacing,
 * tree height and the width of its gap. The lantern's glow goes behind the figure and its small
 * bright core in front.
 */
import { mix } from '../palettes'
import { centred, disc, fir, mist, path, person, rect, sky } from '../shapes'
import type { Stage } from '../stage'

/** Firs stand back from a clearing; somebody walks into the light with a lantern. */
export function forest(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const layer = (depth: number): string => {
    const colour = mix(mix(colours.far, colours.sky[2], 0.45 * (1 - depth)), colours.near, depth)
    const foot = height * (0.66 + depth * 0.16)
    const trees: string[] = []
    for (let x = -20; x < width + 40; x += stage.random(26, 60) * (0.7 + depth)) {
      const away = Math.abs(x - focus) / height
      // Keeps the clearing open, wider in nearer layers: at a height of 800 the gap is 56 units to
      // either side at depth 0 and 184 at depth 1.
      if (away < 0.07 + depth * 0.16) continue
      const high = height * (0.24 + away * 0.5 + depth * 0.22) * stage.random(0.8, 1.15)
      trees.push(fir(x, foot + high * 0.07, high, colour))
    }
    // The ground comes after the trees and starts 20 units above `foot`, so it covers their lower
    // ends.
    return (
      trees.join('') +
      rect(0, foot - 20, width, height - foot + 20, stage.fade(colour, mix(colour, colours.near, 0.6)))
    )
  }
  // At a height of 800 this is 640, just below the front ground's upper edge at 636, so the figure
  // stands on it.
  const ground = height * 0.8
  return [
    sky(stage, { x: focus, y: height * 0.4, radius: height * 0.1 }),
    layer(0),
    mist(stage, height * 0.4, height * 0.8, colours.sky[2], 0.75),
    layer(0.33),
    mist(stage, height * 0.5, height * 0.85, colours.sky[2], 0.5),
    layer(0.66),
    centred(
      stage,
      1,
      path(
        'M-16 576C40 624-60 672-120 800H130C60 688 70 624 10 576Z',
        stage.fade([colours.sky[2], 0.75], [colours.sky[2], 0.05]),
      ),
    ),
    layer(1),
    disc(
      focus + 17,
      ground - height * 0.035,
      height * 0.085,
      stage.glow([colours.accent, 0.95], [colours.accent, 0.25], [colours.accent, 0]),
    ),
    person(focus, ground, height * 0.095, mix(colours.near, '#000000', 0.4)),
    disc(focus + 17, ground - height * 0.035, 4.5, colours.light),
  ].join('')
}
