/** Pieces that the motifs are put together from, as SVG. */
import type { Point, Stage } from './stage'
import { round } from './stage'

export const rect = (x: number, y: number, width: number, height: number, fill: string, more = '') =>
  `<rect x="${round(x)}" y="${round(y)}" width="${round(width)}" height="${round(height)}" fill="${fill}" ${more}/>`

export const disc = (x: number, y: number, radius: number, fill: string, more = '') =>
  `<circle cx="${round(x)}" cy="${round(y)}" r="${round(radius)}" fill="${fill}" ${more}/>`

export const path = (steps: string, fill: string, more = '') => `<path d="${steps}" fill="${fill}" ${more}/>`

/** The steps of a path, with rounded numbers. */
export const d = (texts: TemplateStringsArray, ...values: readonly (number | string)[]) =>
  String.raw({ raw: texts }, ...values.map((value) => (typeof value === 'number' ? round(value) : value)))

/** Draws in a space of its own: `x`, `y` is its origin; a negative `wide` mirrors it. */
export const placed = (x: number, y: number, scale: number, content: string, wide = 1) =>
  `<g transform="translate(${round(x)} ${round(y)}) scale(${round(scale * wide)} ${round(scale)})">${content}</g>`

/** The space in which most motifs are drawn: 800 high, its origin above the main thing. */
export const centred = (stage: Stage, side: number, ...parts: readonly string[]) =>
  placed(stage.focus, 0, stage.height / 800, parts.join(''), side)

export const polygon = (points: readonly Point[], fill: string, more = '') =>
  path(`M${points.map(({ x, y }) => `${round(x)} ${round(y)}`).join(' ')}Z`, fill, more)

export const stroke = (colour: string, width: number, opacity = 1) =>
  `stroke="${colour}" stroke-width="${round(width)}" stroke-linecap="round" stroke-opacity="${opacity}"`

/** The sky with its light: a disc and the shine around it. */
export function sky(stage: Stage, light?: Point & { radius: number }): string {
  const { width, height, colours } = stage
  const ground = rect(0, 0, width, height, stage.fade(...colours.sky))
  if (!light) return ground
  const shine = stage.glow([colours.light, 0.75], [colours.light, 0.22], [colours.light, 0])
  return (
    ground +
    disc(light.x, light.y, light.radius * 3.4, shine) +
    disc(light.x, light.y, light.radius, stage.fade(colours.light, colours.sky[2]))
  )
}

export function stars(stage: Stage, count: number, low: number): string {
  return Array.from({ length: count }, () => {
    const size = stage.random() ** 3 * 2 + 0.6
    return disc(
      stage.random(0, stage.width),
      stage.random(0, low),
      size,
      stage.colours.light,
      `opacity="${round(stage.random(0.35, 0.95))}"`,
    )
  }).join('')
}

/** A ridge from the left to the right border, filled down to the bottom. The higher `rough`, the more it is jagged. */
export function ridge(stage: Stage, y: number, high: number, fill: string, rough = 0.5): string {
  let points = [stage.random(-high, high) * 0.6, stage.random(-high, high) * 0.6]
  let swing = high
  for (let pass = 0; pass < 7; pass++) {
    swing *= rough
    points = points.flatMap((value, i) =>
      i === 0 ? [value] : [(points[i - 1]! + value) / 2 + stage.random(-swing, swing), value],
    )
  }
  const { width, height } = stage
  const line = points.map((value, i) => ({ x: (i / (points.length - 1)) * width, y: y + value }))
  return polygon([{ x: 0, y: height }, ...line, { x: width, y: height }], fill)
}

/** Mist that lies over everything between `top` and `low`. */
export const mist = (stage: Stage, top: number, low: number, colour: string, opacity: number) =>
  rect(0, top, stage.width, low - top, stage.fade([colour, 0], [colour, opacity], [colour, 0]))

/** Somebody in a long coat, seen from behind. `y` is the ground. */
export const person = (x: number, y: number, high: number, fill: string) =>
  placed(
    x,
    y,
    high / 200,
    disc(0, -178, 20, fill) +
      path('M-16-156C-40-148-34-90-40-46L-22-44-20 0H-4L0-40 5 0H21L22-44 40-46C34-90 40-148 16-156Z', fill),
  )

const bird = (x: number, y: number, span: number, colour: string) =>
  placed(x, y, span / 100, path('M-100-35Q-35-50 0 0Q35-50 100-35', 'none', stroke(colour, 16)))

export function flock(stage: Stage, x: number, y: number, count: number, colour: string): string {
  return Array.from({ length: count }, () =>
    bird(x + stage.random(-90, 90), y + stage.random(-45, 45), stage.random(6, 13), colour),
  ).join('')
}

/** A fir whose foot stands at `y`. */
export function fir(x: number, y: number, high: number, fill: string): string {
  const points: Point[] = [{ x, y: y - high }]
  const tiers = 7
  for (let tier = 1; tier <= tiers; tier++) {
    const [wide, low] = [(high * 0.21 * tier) / tiers, y - high + (high * 0.92 * tier) / tiers]
    points.push({ x: x + wide, y: low }, { x: x + wide * 0.55, y: low - high * 0.02 })
    points.unshift({ x: x - wide * 0.55, y: low - high * 0.02 }, { x: x - wide, y: low })
  }
  const trunk = high * 0.018
  return polygon(points, fill) + rect(x - trunk, y - high * 0.1, trunk * 2, high * 0.1, fill)
}
