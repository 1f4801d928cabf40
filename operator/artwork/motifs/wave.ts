/*
 * Draws water as layers that cover one another from back to front. The swells of `sea` are full
 * shapes down to the bottom border, so each hides the lower part of the one behind it. `wave` sets
 * the breaker before flat water, lets a darker sea cover its foot and puts the boat on top.
 */
import { mix } from '../palettes'
import { centred, disc, flock, path, polygon, rect, sky } from '../shapes'
import type { Stage } from '../stage'

/** Water from `top` to the bottom: long swells, each darker than the one behind it. `start` 0 begins with the lightest. */
export function sea(stage: Stage, top: number, start = 0): string {
  const { width, height, colours } = stage
  const count = 6
  return Array.from({ length: count }, (_, i) => {
    const depth = i / count
    // The power crowds the swells towards the horizon: from 610 to 800 the second starts at about
    // 630, the fourth at 690 and the last at 761.
    const y = top + (height - top) * depth ** 1.25
    const swell = 5 + depth * 24
    const long = 150 + depth * 260
    const shift = stage.random(0, 9)
    // 41 points make 40 gaps, so the last one lies exactly on the right border.
    const points = Array.from({ length: 41 }, (_, step) => {
      const x = (step / 40) * width
      const rise = Math.sin((x / long) * 4 + shift) * 0.6 + Math.sin((x / long) * 1.7 + shift * 2)
      return { x, y: y + rise * swell }
    })
    // Depth ends at 5/6, and times 1.25 that passes 1; without the limit the mix would overshoot
    // `near`.
    const colour = mix(colours.far, colours.near, start + (1 - start) * Math.min(1, depth * 1.25))
    const lit = mix(colour, colours.sky[2], 0.3 * (1 - start))
    return polygon([...points, { x: width, y: height }, { x: 0, y: height }], stage.fade(lit, colour, colour))
  }).join('')
}

/** The breaker, from outside to inside: the crest leans over, and each stripe follows the one before it. */
const stripes = [
  'M-700 600C-330 560-270 290-76 236C70 195 196 272 196 396C130 318 30 330-14 420C-60 510 40 600 330 640V800H-700Z',
  'M-700 620C-330 580-250 304-70 250C60 214 170 286 180 392C120 330 20 345-20 430C-60 520 40 610 330 650V800H-700Z',
  'M-700 660C-290 600-210 350-44 298C48 270 118 318 132 372C84 356-4 390-34 462C-62 546 20 620 200 660V800H-700Z',
  'M-700 700C-250 640-170 400-24 346C34 326 72 348 88 372C40 380-28 430-52 500C-70 570-10 640 90 690V800H-700Z',
]

/** A breaker towers over a small boat. */
export function wave(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const u = height / 800
  const foam = mix(colours.light, colours.sky[2], 0.15)
  // Matched to `stripes` by index, outermost first. A stripe without a paint here would be filled
  // with "undefined".
  const paints = [
    foam,
    stage.fade(mix(colours.far, colours.sky[2], 0.35), colours.far, mix(colours.far, colours.near, 0.7)),
    stage.fade(mix(colours.far, colours.sky[2], 0.55), mix(colours.far, colours.near, 0.35)),
    stage.fade(mix(colours.far, colours.near, 0.2), mix(colours.far, colours.near, 0.75)),
  ]
  // In the units of `centred`, which scales and mirrors them with the crest. What is drawn outside
  // it, such as the sun, must apply `u` and `side` itself.
  const drops = Array.from({ length: 34 }, () =>
    disc(stage.random(60, 250), stage.random(250, 470), stage.random(1.5, 6.5), foam, 'opacity="0.9"'),
  )
  const sun = { x: focus + side * 120 * u, y: stage.random(180, 230) * u, radius: stage.random(62, 92) * u }
  return [
    sky(stage, sun),
    flock(stage, focus - side * 190 * u, 170 * u, 6, mix(colours.near, colours.sky[1], 0.3)),
    rect(0, 560 * u, width, 240 * u, stage.fade(mix(colours.far, colours.sky[2], 0.5), colours.near)),
    centred(stage, side, ...stripes.map((stripe, i) => path(stripe, paints[i]!)), ...drops),
    sea(stage, 610 * u, 0.35),
    centred(
      stage,
      side,
      path('M176 582L246 578Q236 600 190 600Z', colours.near),
      path('M210 508Q242 548 236 574L210 576Z', colours.accent),
      path('M206 516L184 574L206 576Z', colours.light),
    ),
  ].join('')
}
