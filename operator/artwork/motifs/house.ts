/*
 * Sets a house and a recursive tree on a hill in front of the moon. The hill group is drawn in a
 * space 800 units high and fitted by `centred`; the sky, stars and birds are placed straight in
 * the picture, so their sizes are scaled here. Both use the same random side, which keeps the moon
 * behind the house when the scene is mirrored.
 */
import { mix } from '../palettes'
import { centred, d, disc, flock, path, rect, sky, stars, stroke } from '../shapes'
import type { Stage } from '../stage'

/** A bare tree: every branch splits in two until it is thin. */
function branches(stage: Stage, x: number, y: number, angle: number, long: number): string {
  const [endX, endY] = [x + Math.cos(angle) * long, y + Math.sin(angle) * long]
  const own = d`M${x} ${y}L${endX} ${endY}`
  // Ends the recursion: a short branch is still drawn but no longer splits. Children are at most
  // 0.8 as long as their parent, so from 62 the end comes after about four to eight splits.
  // Factors near 1 would make the string grow very quickly.
  if (long < 13) return own
  const left = branches(stage, endX, endY, angle - stage.random(0.25, 0.6), long * stage.random(0.66, 0.8))
  return (
    own + left + branches(stage, endX, endY, angle + stage.random(0.2, 0.6), long * stage.random(0.6, 0.78))
  )
}

/** A crooked house on a hill before a great moon; a few windows are lit. */
export function house(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const u = height / 800
  const { near, light } = colours
  const wall = mix(near, colours.far, 0.12)
  const unlit = mix(near, colours.sky[1], 0.35)
  const window = (x: number, y: number, isLit: boolean) =>
    rect(x, y, 18, 27, isLit ? light : unlit) +
    path(`M${x + 9} ${y}v27M${x} ${y + 12}h18`, 'none', stroke(wall, 2.4))
  // In hill units the moon spans y = 134 to 450, so the roofs, which begin at 212, stand out
  // against it. Two of the four windows are lit in any case, the other two by chance.
  return [
    sky(stage, { x: focus - side * 16 * u, y: 292 * u, radius: 158 * u }),
    stars(stage, 60, height * 0.3),
    flock(stage, focus - side * 150 * u, 200 * u, 7, near),
    centred(
      stage,
      side,
      path(
        'M-2400 700C-300 640-120 500 20 494C160 500 260 620 2400 700V900H-2400Z',
        stage.fade(mix(near, colours.far, 0.35), near),
      ),
      path(branches(stage, -128, 566, -1.5, 62), 'none', stroke(near, 3.2)),
      path('M-40 505L-36 330H62L64 505ZM58 505V385H122L124 505Z', wall),
      path('M-54 336L12 232L78 336ZM50 390L72 340H114L134 390ZM36 262V212H52V290Z', near),
      disc(3, 290, 9, light),
      window(-22, 352, stage.random() < 0.4),
      window(28, 352, true),
      window(-22, 418, true),
      window(80, 414, stage.random() < 0.4),
      rect(26, 440, 24, 65, colours.accent),
      disc(38, 480, 70, stage.glow([light, 0.4], [light, 0])),
      path(
        'M28 502C60 570-60 610 10 800H130C30 620 110 580 48 502Z',
        stage.fade([colours.sky[2], 0.55], [colours.sky[2], 0.03]),
      ),
    ),
    rect(0, 640 * u, width, 160 * u, stage.fade([near, 0], [near, 0.9])),
  ].join('')
}
