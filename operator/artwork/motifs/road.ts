/*
 * Draws a road in perspective with one parameter, 0 at the horizon and 1 at the lower edge. Small
 * functions turn it into a height, a half width and a sideways bend, and the road, its dashes, the
 * poles and the car are all placed through them. Changing one of these functions therefore moves
 * everything on the ground together.
 */
import { mix } from '../palettes'
import { d, disc, mist, path, polygon, rect, ridge, sky, stroke } from '../shapes'
import type { Stage } from '../stage'

/** A straight road into a huge sun, with telegraph poles and one small car. */
export function road(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const horizon = height * 0.56
  const radius = height * stage.random(0.17, 0.21)
  // Squaring crowds distant things together: at a height of 800 the horizon is 448 and the
  // midpoint 0.5 lands at 536, a quarter of the way down.
  const at = (part: number) => horizon + (height - horizon) * part ** 2
  const ground = mix(colours.far, colours.near, 0.35)
  const half = (part: number) => 3 + height * 0.42 * part ** 2
  // Reads `side`, which is declared on the next line, so it must not be called before that.
  const bend = (part: number) => focus + side * height * 0.05 * Math.sin(part * 2.6)
  const side = stage.pick(-1, 1)
  const steps = Array.from({ length: 13 }, (_, i) => i / 12)
  // `wide` is a share of the road's half width. The outline goes down the left edge and back up
  // the right; the in-place reverse comes after the left edge has been built, so it does not
  // disturb it.
  const strip = (wide: number, from: number, to: number, fill: string) => {
    const parts = steps.map((step) => from + (to - from) * step)
    return polygon(
      [
        ...parts.map((part) => ({ x: bend(part) - half(part) * wide, y: at(part) })),
        ...parts.reverse().map((part) => ({ x: bend(part) + half(part) * wide, y: at(part) })),
      ],
      fill,
    )
  }
  const poles = Array.from({ length: 6 }, (_, i) => {
    const part = 0.14 + i * 0.145
    const [x, y] = [bend(part) - side * half(part) * 1.55 - side * 10, at(part)]
    const high = 16 + height * 0.72 * part ** 1.7
    // The wire ends near the next pole's crossbar. For the last pole `next` is 1.01, so its wire
    // runs on towards a pole that is not drawn.
    const next = 0.14 + (i + 1) * 0.145
    const [nextX, nextY] = [
      bend(next) - side * half(next) * 1.55 - side * 10,
      at(next) - 14 - height * 0.66 * next ** 1.7,
    ]
    const thick = 1.2 + part * 7
    return (
      rect(x - thick / 2, y - high, thick, high, colours.near) +
      rect(x - high * 0.09, y - high * 0.93, high * 0.18, thick * 0.8, colours.near) +
      path(
        d`M${x} ${y - high * 0.93} Q${(x + nextX) / 2} ${(y - high + nextY) / 2 + 26 * part} ${nextX} ${nextY}`,
        'none',
        stroke(colours.near, 0.8 + part * 1.4, 0.8),
      )
    )
  })
  const car = 0.3
  // Keeps the car in the right half: at a height of 800 the road's half width is 33 here, and the
  // car, 30 wide, is centred 15 from the middle.
  const [x, y, u] = [bend(car) + half(car) * 0.45, at(car), height / 800]
  return [
    sky(stage, { x: focus, y: horizon - radius * 0.55, radius }),
    ridge(stage, horizon - 12, 32, mix(colours.far, colours.sky[2], 0.25), 0.55),
    rect(
      0,
      horizon,
      width,
      height - horizon,
      stage.fade(mix(ground, colours.sky[2], 0.45), ground, colours.near),
    ),
    strip(1, 0, 1, stage.fade(mix(colours.near, colours.sky[2], 0.45), colours.near, colours.near)),
    ...[0.12, 0.2, 0.3, 0.42, 0.57, 0.75].map((part) => strip(0.035, part, part * 1.17, colours.light)),
    mist(stage, horizon - 40, horizon + 60, colours.light, 0.55),
    ...poles,
    `<rect x="${x - 15 * u}" y="${y - 20 * u}" width="${30 * u}" height="${19 * u}" rx="${6 * u}" fill="${colours.accent}"/>`,
    rect(x - 10 * u, y - 17 * u, 20 * u, 7 * u, colours.near),
    disc(x - 10 * u, y - 6 * u, 2.6 * u, colours.light),
    disc(x + 10 * u, y - 6 * u, 2.6 * u, colours.light),
  ].join('')
}
