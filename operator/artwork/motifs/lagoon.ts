/*
 * Draws a sunset over flat water, with the sea painted over the lower part of the sun and the
 * islands' feet. Measurements are in a space 800 units high: what stands outside `centred` is
 * multiplied by the scale here, while the glitter and boat are left to it.
 */
import { mix } from '../palettes'
import { centred, flock, path, placed, rect, ridge, sky } from '../shapes'
import type { Stage } from '../stage'

/** Still water: a sun that goes down behind far islands, its path on the sea, and a boat in it. */
export function lagoon(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const u = height / 800
  const { near, far, light, accent } = colours
  const shore = 420
  const radius = stage.random(118, 150)
  // Streaks narrow, thicken, fade and move further apart as they come nearer. The last starts at
  // 420 + 10 + 16 × 21.6 ≈ 776 and is 17.4 thick, so it ends at 793, inside the 800.
  const glitter = Array.from({ length: 17 }, (_, i) => {
    const wide = radius * (1.05 - i * 0.035) * stage.random(0.45, 1)
    const thick = 3 + i * 0.9
    const x = stage.random(-14, 14) - wide
    return rect(
      x,
      shore + 10 + i * (12 + i * 0.6),
      wide * 2,
      thick,
      light,
      `rx="${thick / 2}" opacity="${0.92 - i * 0.045}"`,
    )
  })
  // The origin lies on the waterline: sails reach up to -122, the hull sinks to 21 and a faint
  // reflection starts at 26.
  const boat =
    path('M-46 0H50Q40 20 18 21H-26Q-40 18-46 0Z', near) +
    path('M2-122Q50-62 42-8H2Z', accent) +
    path('M-4-108Q-34-50-38-8H-4Z', mix(light, near, 0.12)) +
    path('M-26 26H18Q30 40 4 64Q-10 40-26 26Z', near, 'opacity="0.35"')
  return [
    sky(stage, { x: focus, y: (shore - radius * 0.45) * u, radius: radius * u }),
    flock(stage, focus - side * 150 * u, 190 * u, 6, near),
    ridge(stage, (shore - 10) * u, 22 * u, mix(far, colours.sky[2], 0.3), 0.6),
    rect(
      0,
      shore * u,
      width,
      height - shore * u,
      stage.fade(mix(far, colours.sky[2], 0.45), far, near, near),
    ),
    centred(stage, side, ...glitter, placed(stage.random(50, 110), 548, 1, boat)),
  ].join('')
}
