/*
 * Paints a boarded door and cuts a small landscape into the shape of its keyhole. The door, glow
 * and metal rim come first, then the clipped country, then the light that spills below the hole.
 * The country is placed in picture coordinates, while the hole is drawn in a space 800 units high.
 */
import { mix } from '../palettes'
import { centred, disc, flock, path, person, rect, ridge, sky, stroke } from '../shapes'
import type { Stage } from '../stage'

/**
 * The large arc is a circle of radius 142 around y ≈ 244, and the skirt widens down to y = 596.
 * The sun, at 262 with radius 52 and 38 to one side, fits within the circle.
 */
const hole = 'M-71 367A142 142 0 1 1 71 367L139 596H-139Z'

/** A dark door; through its keyhole lies another country. */
export function keyhole(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const u = height / 800
  const { near, accent } = colours
  const light = colours.sky[2]
  const wood = mix(near, colours.sky[0], 0.45)
  const boards: string[] = []
  // Boards are counted from the focus and begin left of the picture: with a height of 800 and a
  // focus of 300 they start at -68, 24, 116. Being 90 wide in steps of 92, they let the dark
  // backing show as joints.
  for (let left = (focus % (92 * u)) - 92 * u; left < width; left += 92 * u) {
    const paint = stage.sweep(mix(wood, near, 0.2), wood, mix(wood, near, 0.55))
    boards.push(rect(left, 0, 90 * u, height, paint))
  }
  return [
    rect(0, 0, width, height, mix(near, '#000000', 0.5)),
    ...boards,
    centred(
      stage,
      1,
      disc(0, 360, 420, stage.glow([light, 0.5], [light, 0.12], [light, 0])),
      path(hole, 'none', stroke(mix(accent, near, 0.25), 30)),
      path(hole, 'none', stroke(near, 9)),
    ),
    `<g ${stage.clip(path(hole, near, `transform="translate(${focus} 0) scale(${u})"`))}>`,
    sky(stage, { x: focus + stage.pick(-38, 38) * u, y: 262 * u, radius: 52 * u }),
    ridge(stage, 400 * u, 44 * u, mix(colours.far, light, 0.4)),
    ridge(stage, 456 * u, 36 * u, colours.far),
    ridge(stage, 520 * u, 18 * u, mix(colours.far, near, 0.65), 0.4),
    flock(stage, focus, 190 * u, 5, near),
    person(focus - 6 * u, 560 * u, 88 * u, near),
    '</g>',
    centred(stage, 1, path('M-142 602H142L330 800H-330Z', stage.fade([light, 0.42], [light, 0]))),
  ].join('')
}
