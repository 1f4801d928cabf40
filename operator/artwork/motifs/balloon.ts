/*
 * Builds the scene as one string of SVG pieces, ordered from back to front because later pieces
 * cover earlier ones. Clouds and balloons are drawn around their own origin, in units where 100 is
 * the nominal radius, then scaled and moved into place. One random side sets where the sun,
 * clouds, birds and small balloons stand about the focus.
 */
import { mix } from '../palettes'
import { flock, path, placed, rect, ridge, sky, stroke } from '../shapes'
import type { Stage } from '../stage'

/** A balloon's skin from the top to the basket; narrower copies of it make the stripes. */
const skin = 'M0-100C134-98 132 42 24 128H-24C-132 42-134-98 0-100Z'

/** A striped balloon over hills, others far away. */
export function balloon(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const { near, light, accent } = colours
  const cloud = (x: number, y: number, size: number, opacity: number) =>
    placed(
      x,
      y,
      size / 100,
      `<g opacity="${opacity}">${path(
        'M-190 60A34 34 0 0 1-196-8A62 62 0 0 1-128-72A86 86 0 0 1-24-106A102 102 0 0 1 132-70A66 66 0 0 1 214-8A36 36 0 0 1 206 60Z',
        light,
      )}</g>`,
    )
  const shade = stage.sweep([near, 0.6], [near, 0], [light, 0.3])
  // Paints the skin four times, widest first, so a narrower copy leaves a stripe of the one before
  // showing at both edges. Two colours alternate over the four copies. An empty `stripes` would
  // leave the index without a colour.
  const one = (x: number, y: number, radius: number, stripes: readonly string[]) => {
    const gores = [1, 0.72, 0.4, 0.12].map((part, i) =>
      path(skin, stripes[i % stripes.length]!, `transform="scale(${part} 1)"`),
    )
    const ropes = path('M-22 126L-13 156M22 126L13 156', 'none', stroke(near, 1.8))
    const basket = rect(-15, 154, 30, 22, near, 'rx="4"')
    return placed(x, y, radius / 100, gores.join('') + path(skin, shade) + ropes + basket, -side)
  }
  // The large basket ends 176 units below its origin, at most 0.29 + 1.76 × 0.185 ≈ 0.62 of the
  // height, so it hangs above the first ridge line at 0.67.
  return [
    sky(stage, { x: focus - side * height * 0.2, y: height * 0.5, radius: height * 0.07 }),
    cloud(focus + side * height * 0.3, height * 0.2, height * 0.045, 0.75),
    one(focus - side * height * 0.26, height * 0.22, height * 0.032, [colours.far, light]),
    one(focus + side * height * 0.28, height * 0.46, height * 0.045, [near, colours.sky[2]]),
    cloud(focus - side * height * 0.28, height * 0.42, height * 0.06, 0.6),
    one(focus, height * 0.29, height * stage.random(0.16, 0.185), [
      accent,
      light,
      mix(accent, near, 0.25),
      light,
    ]),
    flock(stage, focus + side * height * 0.24, height * 0.33, 4, near),
    ridge(stage, height * 0.67, 34, mix(colours.far, colours.sky[2], 0.45), 0.42),
    cloud(focus + side * height * 0.1, height * 0.68, height * 0.05, 0.7),
    ridge(stage, height * 0.73, 40, mix(colours.far, near, 0.15), 0.4),
    ridge(stage, height * 0.8, 34, mix(colours.far, near, 0.6), 0.4),
    rect(0, height * 0.87, width, height * 0.13, stage.fade([near, 0], [near, 1])),
  ].join('')
}
