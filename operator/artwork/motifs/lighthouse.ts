/*
 * Builds a lighthouse from the lamp outwards: beams, striped tower and gallery are measured from
 * the lamp's height and the tower's axis. Order does the hiding. The beams lie behind the tower, a
 * first stretch of sea lies behind the rock, and the last one is laid over the rock's base.
 */
import { mix } from '../palettes'
import { disc, path, placed, polygon, rect, sky, stars } from '../shapes'
import type { Stage } from '../stage'
import { sea } from './wave'

/** A tower on its rock whose beam crosses the whole picture. */
export function lighthouse(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const x = focus + side * stage.random(40, 90)
  const lamp = height * 0.27
  const foot = height * 0.62
  const beam = (direction: number, spread: number, strength: number) => {
    // `reach` carries the direction's sign. The tilt uses it too, so the two beams form one line
    // through the lamp, rising towards `side` and falling away from it: at a width of 500 the ends
    // lie 72 units above and below.
    const reach = width * 1.2 * direction
    const stops: [string, number][] = [
      [colours.light, strength],
      [colours.light, strength * 0.35],
      [colours.light, 0],
    ]
    // The gradient runs from left to right, so a beam to the left needs its stops reversed to be
    // strongest at the lamp. `stops` is made afresh per call, so reversing it in place touches no
    // other beam.
    return polygon(
      [
        { x, y: lamp - 3 },
        { x: x + reach, y: lamp - spread - reach * side * 0.12 },
        { x: x + reach, y: lamp + spread - reach * side * 0.12 },
        { x, y: lamp + 3 },
      ],
      stage.sweep(...(direction > 0 ? stops : stops.reverse())),
    )
  }
  // Half the tower's width at a given y. At a height of 800 it grows from 16.8 at the lamp to 32.2
  // at the foot.
  const half = (y: number) => height * 0.021 + (y - lamp) * 0.055
  const shell = (from: number, to: number, fill: string) =>
    polygon(
      [
        { x: x - half(from), y: from },
        { x: x + half(from), y: from },
        { x: x + half(to), y: to },
        { x: x - half(to), y: to },
      ],
      fill,
    )
  const bands = Array.from({ length: 5 }, (_, i) => {
    const step = (foot - lamp - 14) / 5
    const [light, dark] = [
      i % 2 ? colours.accent : colours.light,
      mix(i % 2 ? colours.accent : colours.light, colours.near, 0.72),
    ]
    // Bands reach half a unit into the next one, so no gap shows between them.
    return shell(
      lamp + 14 + i * step,
      lamp + 14.5 + (i + 1) * step,
      stage.sweep(light, mix(light, dark, 0.35), dark),
    )
  })
  const u = height * 0.012
  return [
    sky(stage),
    stars(stage, 110, height * 0.5),
    beam(-side, height * 0.12, 0.9),
    beam(side, height * 0.09, 0.5),
    sea(stage, foot - height * 0.01, 0.16),
    placed(
      x,
      foot,
      height / 800,
      path(
        'M-210 90C-112 30-80-6-20-8L30-6C96 0 80 40 196 90Z',
        stage.fade(mix(colours.far, colours.near, 0.5), colours.near),
      ),
    ),
    ...bands,
    rect(x - u * 2.6, lamp + 10, u * 5.2, u * 0.9, colours.near),
    rect(x - u * 1.5, lamp - u * 1.4, u * 3, u * 2.7, colours.light),
    polygon(
      [
        { x: x - u * 2, y: lamp - u * 1.3 },
        { x, y: lamp - u * 3.6 },
        { x: x + u * 2, y: lamp - u * 1.3 },
      ],
      colours.near,
    ),
    disc(x, lamp, height * 0.1, stage.glow([colours.light, 0.95], [colours.light, 0.3], [colours.light, 0])),
    sea(stage, height * 0.7, 0.9),
  ].join('')
}
