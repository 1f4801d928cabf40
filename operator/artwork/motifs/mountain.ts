import { mix } from '../palettes'
import { flock, mist, person, polygon, ridge, sky, stars } from '../shapes'
import type { Point, Stage } from '../stage'

/** One great peak before a low sun, with somebody on the last ridge. */
export function mountain(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const top = { x: focus + side * stage.random(0, 50), y: height * stage.random(0.2, 0.27) }
  const low = height * 0.76
  const half = height * 0.44
  const snow = mix(colours.light, colours.sky[2], 0.25)
  const shade = mix(colours.far, colours.near, 0.35)

  /** The line between the lit and the dark flank runs down in steps. */
  const spine: Point[] = Array.from({ length: 8 }, (_, i) => ({
    x: top.x + (i === 0 ? 0 : side * stage.random(-14, 30) * (i / 3)),
    y: top.y + ((low - top.y) * i) / 7,
  }))
  const flank = (reach: number, jag: number): Point[] =>
    Array.from({ length: 8 }, (_, i) => ({
      x: top.x + (reach * i) / 7 + (i > 0 ? stage.random(-jag, jag) : 0),
      y: top.y + ((low - top.y) * i) / 7,
    }))
  const lit = flank(-side * half, 10)
  const dark = flank(side * half * 0.95, 10)
  const snowLine = stage.fade(snow, mix(snow, colours.far, 0.55), colours.far, colours.far)
  const shadeLine = stage.fade(mix(shade, colours.light, 0.2), shade, shade)

  return [
    sky(stage, { x: top.x - side * height * 0.17, y: height * 0.27, radius: height * 0.085 }),
    colours.sky[0] < '#5' ? stars(stage, 60, height * 0.35) : '',
    ridge(stage, height * 0.6, 70, mix(colours.sky[1], colours.sky[2], 0.35)),
    mist(stage, height * 0.45, height * 0.75, colours.sky[2], 0.55),
    polygon([...lit, ...[...spine].reverse()], snowLine),
    polygon([...dark, ...[...spine].reverse()], shadeLine),
    mist(stage, height * 0.52, height * 0.86, colours.sky[2], 0.7),
    ridge(stage, height * 0.73, 55, mix(colours.far, colours.near, 0.45)),
    mist(stage, height * 0.66, height * 0.9, colours.sky[1], 0.4),
    polygon(
      [
        { x: 0, y: height * 0.8 },
        { x: focus - 60, y: height * 0.755 },
        { x: focus + 40, y: height * 0.75 },
        { x: width, y: height * 0.85 },
        { x: width, y: height },
        { x: 0, y: height },
      ],
      colours.near,
    ),
    person(focus - 12, height * 0.755, height * 0.055, colours.near),
    flock(stage, top.x + side * height * 0.22, height * 0.33, 5, colours.near),
  ].join('')
}
