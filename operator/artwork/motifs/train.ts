/*
 * Stacks a night scene from back to front: sky, stars, ridges and mist, then the lamp's beam, the
 * wagons, the viaduct and a last veil over its feet. The order of the returned parts is the depth
 * of the picture. `side` decides which way the train runs, and head, beam and moon all follow from
 * it.
 */
import { mix } from '../palettes'
import { d, disc, mist, path, placed, rect, ridge, sky, stars } from '../shapes'
import type { Stage } from '../stage'

/** A night train crosses a viaduct over a valley full of mist. */
export function train(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const deck = height * 0.53
  const span = height * 0.135
  const stone = stage.fade(mix(colours.far, colours.near, 0.35), colours.near)
  const arches = [`M0 ${deck}H${width}V${height}H0Z`]
  // Starts a span before the left border and ends beyond the right one, so no arch is missing
  // there. Each x is the middle of a pier, and one of them stands at the focus.
  for (let x = (focus % span) - span; x < width + span; x += span) {
    const [left, right, spring, radius] = [x + span * 0.1, x + span * 0.9, deck + span * 0.56, span * 0.4]
    arches.push(d`M${left} ${height}V${spring}A${radius} ${radius} 0 0 1 ${right} ${spring}V${height}Z`)
  }
  const wagon = { long: height * 0.185, high: height * 0.052 }
  const head = focus + side * height * 0.26
  const wagons = Array.from({ length: 7 }, (_, i) => {
    // A rect is placed by its left edge, so a train running left needs one more wagon length. At
    // height 800 the first wagon spans focus + 55 to focus + 203, or focus - 203 to focus - 55.
    const x = head - side * (i + 1) * (wagon.long + 5) + (side < 0 ? -wagon.long : 0)
    const top = deck - wagon.high - 5
    const windows = Array.from({ length: 7 }, (_, w) =>
      rect(
        x + wagon.long * (0.06 + w * 0.13),
        top + wagon.high * 0.24,
        wagon.long * 0.085,
        wagon.high * 0.36,
        colours.light,
      ),
    )
    return (
      rect(
        x,
        top,
        wagon.long,
        wagon.high,
        i === 0 ? colours.accent : colours.near,
        `rx="${wagon.high * (i === 0 ? 0.3 : 0.14)}"`,
      ) + windows.join('')
    )
  })
  // Takes back the gap of 5 that was counted before the first wagon, so the lamp sits on its front
  // edge.
  const front = side > 0 ? head - 5 : head + 5
  const lamp = { x: front, y: deck - wagon.high * 0.45 }
  return [
    sky(stage, {
      x: focus - side * height * 0.14,
      y: height * 0.25,
      radius: height * stage.random(0.08, 0.115),
    }),
    stars(stage, 70, height * 0.4),
    ridge(stage, height * 0.43, 80, mix(colours.sky[1], colours.far, 0.5), 0.55),
    mist(stage, height * 0.32, height * 0.6, colours.sky[2], 0.5),
    ridge(stage, height * 0.52, 60, mix(colours.far, colours.near, 0.2), 0.5),
    mist(stage, height * 0.5, height * 0.95, colours.sky[2], 0.65),
    placed(
      lamp.x,
      lamp.y,
      height / 800,
      path('M0-3L400-46V60L0 4Z', stage.sweep([colours.light, 0.85], [colours.light, 0])),
      side,
    ),
    ...wagons,
    disc(lamp.x, lamp.y, height * 0.03, stage.glow([colours.light, 1], [colours.light, 0])),
    path(arches.join(''), stone, 'fill-rule="evenodd"'),
    rect(0, deck - 5, width, 9, mix(colours.near, colours.far, 0.3)),
    mist(stage, height * 0.62, height, colours.sky[1], 0.45),
    ridge(stage, height * 0.8, 40, colours.near, 0.45),
  ].join('')
}
