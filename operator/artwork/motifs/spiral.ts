/*
 * Builds a staircase seen from above out of 105 four-cornered treads on a shrinking spiral. One
 * function turns a step number into a point, and treads, rail and walker all take their places
 * from it, so they stay aligned. The layers are then painted from the background up to a dark rim.
 */
import { mix } from '../palettes'
import { disc, path, person, polygon, rect } from '../shapes'
import type { Point, Stage } from '../stage'
import { round } from '../stage'

/** An odd number: dark steps then lie beside the light ones of the next turn. */
const perTurn = 21
const turns = 5
/** Each step is that much nearer to the middle than the one before it. */
const shrink = 0.972

/** Stairs turn down into the dark around a light far below. */
export function spiral(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const [, middle, low] = colours.sky
  const { near, far, light, accent } = colours
  const centre = { x: focus, y: height * 0.42 }
  const hand = stage.pick(-1, 1)
  const start = stage.random(0, Math.PI * 2)
  const reach = Math.hypot(width, height) * 0.66

  const place = (step: number, grow = 1): Point => {
    // The radius shrinks by a constant factor, so a full turn of 21 steps leaves about 0.55 of it.
    const radius = reach * shrink ** step * grow
    const angle = start + (hand * step * Math.PI * 2) / perTurn
    return { x: centre.x + Math.cos(angle) * radius, y: centre.y + Math.sin(angle) * radius }
  }
  const treads = Array.from({ length: perTurn * turns }, (_, step) => {
    const depth = step / (perTurn * turns)
    const lit = 0.5 + 0.5 * Math.sin((step * Math.PI * 2) / perTurn)
    const tone = step % 2 ? mix(far, low, 0.15 + lit * 0.6) : mix(near, middle, 0.1 + lit * 0.35)
    const inner = shrink ** perTurn
    // The inner corners are the outer corners of the step one turn later, so the turns meet
    // without a gap. The extra 0.04 laps over the next tread and hides the seam.
    const corners = [place(step), place(step + 1.04), place(step + 1.04, inner), place(step, inner)]
    return polygon(corners, mix(tone, low, Math.max(0, depth - 0.6)))
  })
  const rail = Array.from({ length: perTurn * turns }, (_, step) => place(step, 0.99))
    .map(({ x, y }) => `${round(x)} ${round(y)}`)
    .join('L')
  const end = reach * shrink ** (perTurn * turns)
  // Between the outer edge at 1 and the inner one at 0.55, 0.78 is about the middle of a tread.
  const walker = place(perTurn * 2.3, 0.78)
  return [
    rect(0, 0, width, height, near),
    ...treads,
    path(`M${rail}`, 'none', `stroke="${accent}" stroke-width="${round(height / 170)}"`),
    disc(centre.x, centre.y, end * 6, stage.glow([light, 1], [light, 0.45], [light, 0])),
    disc(centre.x, centre.y, end * 1.05, light),
    person(walker.x, walker.y + height * 0.03, height * 0.08, mix(near, '#000000', 0.4)),
    disc(centre.x, centre.y, reach, stage.glow([near, 0], [near, 0], [near, 0.3], [near, 0.9])),
  ].join('')
}
