/*
 * Layers a main peak, sometimes lesser peaks behind it, mist and a dark foreground in front of a
 * low sun. A peak is two polygons that share one random edge: the flank towards the sun is light
 * and the other dark. The same side places the sun and shades the peaks, so the light agrees
 * across the picture.
 */
import { isDark, mix } from '../palettes'
import { centred, flock, mist, path, person, polygon, ridge, sky, stars } from '../shapes'
import type { Point, Stage } from '../stage'

/** A peak with a lit and a dark flank; the edge between them winds down. `side` is where the dark one lies. */
function peak(stage: Stage, top: Point, low: number, side: number, veil: number): string {
  const { colours } = stage
  const high = low - top.y
  const steps = 8
  // Eight points at even steps from the top down to `low`. The first has no offset, so the
  // outlines meet exactly at the summit.
  const down = (part: (i: number) => number): Point[] =>
    Array.from({ length: steps }, (_, i) => ({
      x: top.x + (i > 0 ? part(i) : 0),
      y: top.y + (high * i) / (steps - 1),
    }))
  const flank = (reach: number) => down((i) => (reach * i) / (steps - 1) + stage.random(-0.02, 0.02) * high)
  // Reversed to run from foot to summit, so that a flank followed by this edge closes a polygon.
  // Both flanks must use this same array; a second random edge would leave gaps or overlaps.
  const edge = down((i) => side * stage.random(-0.04, 0.08) * high * (i / 3)).reverse()

  const snow = mix(colours.light, colours.sky[2], 0.25 + veil)
  const rock = mix(colours.far, colours.sky[2], veil)
  const shade = mix(mix(colours.far, colours.near, 0.35), colours.sky[2], veil)
  return (
    polygon([...flank(-side * high * 0.82), ...edge], stage.fade(snow, mix(snow, rock, 0.55), rock, rock)) +
    polygon([...flank(side * high * 0.78), ...edge], stage.fade(mix(shade, colours.light, 0.2), shade, shade))
  )
}

/** One great peak before a low sun, with somebody on the last ridge. */
export function mountain(stage: Stage): string {
  const { height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const top = { x: focus + side * stage.random(0, 90), y: height * stage.random(0.19, 0.27) }
  const low = height * 0.76
  const behind = (away: number, y: number) =>
    peak(stage, { x: top.x + away * height, y: height * y }, low, side, 0.35)
  // Functions rather than strings, so just the chosen variant is drawn and uses up random numbers.
  const farPeaks = [
    () => '',
    () => behind(side * stage.random(0.24, 0.3), stage.random(0.36, 0.42)),
    () => behind(-0.3, stage.random(0.42, 0.48)) + behind(0.27, stage.random(0.36, 0.44)),
  ]
  const sun = stage.pick(
    { x: top.x - side * height * 0.17, y: height * 0.27, radius: height * 0.085 },
    { x: top.x - side * height * 0.04, y: height * 0.34, radius: height * 0.2 },
  )
  // The foreground's edge passes the focus at about 602 of 800 and the figure is placed at 604, so
  // its feet touch the ground. Stars appear when the upper sky is dark.
  return [
    sky(stage, sun),
    isDark(colours.sky[0]) ? stars(stage, 60, height * 0.35) : '',
    ridge(stage, height * 0.6, 70, mix(colours.sky[1], colours.sky[2], 0.35)),
    stage.pick(...farPeaks)(),
    mist(stage, height * 0.45, height * 0.75, colours.sky[2], 0.55),
    peak(stage, top, low, side, 0),
    mist(stage, height * 0.52, height * 0.86, colours.sky[2], 0.7),
    ridge(stage, height * 0.73, 55, mix(colours.far, colours.near, 0.45)),
    mist(stage, height * 0.66, height * 0.9, colours.sky[1], 0.4),
    centred(stage, side, path('M-1800 720L-60 604L40 600L1800 760V900H-1800Z', colours.near)),
    person(focus, height * 0.755, height * 0.055, colours.near),
    flock(stage, top.x + side * height * 0.22, height * 0.33, 5, colours.near),
  ].join('')
}
