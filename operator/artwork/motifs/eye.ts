/*
 * Paints an eye in a space 800 units high, centred on x = 0, and fits it to the picture at the
 * end. The ball, iris, pupil and figure are clipped to the lids, while the outline and lashes come
 * after the clipped group so that they can reach past it. Inside the group the order matters too:
 * the pupil hides the inner ends of the rays, and the lid's shadow falls over everything before
 * it.
 */
import { mix } from '../palettes'
import { centred, d, disc, path, person, rect, stroke } from '../shapes'
import type { Stage } from '../stage'

/**
 * Serves as both clip and outline. The clip stands outside `centred`, so it repeats the shift,
 * scale and mirroring itself; if the two differ, the outline no longer fits the eye.
 */
const lids = 'M-320 320C-160 102 144 94 320 306C160 488-144 497-320 320Z'

/** One eye fills the picture; somebody stands in its pupil. */
export function eye(stage: Stage): string {
  const { width, height, colours } = stage
  const { near, light, accent } = colours
  const [top, middle, low] = colours.sky
  const [y, iris] = [312, 132]
  const side = stage.pick(-1, 1)

  const rays = (count: number, reach: number, colour: string) => {
    const steps = Array.from({ length: count }, (_, i) => {
      const angle = ((i + stage.random(-0.4, 0.4)) / count) * Math.PI * 2
      // Rays start at 0.36 to 0.5 of the iris, under the pupil's 0.5, and with a reach of 0.98 end
      // between 0.74 and 0.98, short of the rim.
      const [from, to] = [iris * stage.random(0.36, 0.5), iris * stage.random(reach - 0.24, reach)]
      const [x, rise] = [Math.cos(angle), Math.sin(angle)]
      return d`M${x * from} ${y + rise * from}L${x * to} ${y + rise * to}`
    })
    return path(steps.join(''), 'none', stroke(colour, 1.5, 0.48))
  }
  const lashes = Array.from({ length: 19 }, (_, i) => {
    // `part` runs from -0.9 to 0.9. The middle lash stands upright at y = 154; the outer ones
    // start near 258 and lean 36 units outwards.
    const part = (i - 9) / 10
    const [x, from] = [part * 300, 154 + part ** 2 * 128]
    return d`M${x} ${from}q${part * 12} -18 ${part * 40} ${-34 + part ** 2 * 14}`
  })
  const white = mix(light, middle, 0.12)
  return [
    rect(0, 0, width, height, stage.fade(top, mix(top, middle, 0.65), near)),
    centred(
      stage,
      side,
      disc(0, y, 440, stage.glow([middle, 0.95], [middle, 0.35], [middle, 0])),
      path('M-358 262Q0-28 358 250M-330 214Q0-92 330 206', 'none', stroke(near, 4, 0.25)),
    ),
    `<g ${stage.clip(path(lids, near, `transform="translate(${stage.focus} 0) scale(${(side * height) / 800} ${height / 800})"`))}>`,
    centred(
      stage,
      side,
      rect(-320, 90, 640, 420, stage.fade(mix(white, near, 0.6), white, mix(white, middle, 0.35))),
      disc(0, y, iris * 1.06, near),
      disc(0, y, iris, stage.glow(low, accent, mix(accent, near, 0.55))),
      rays(90, 0.98, light),
      rays(70, 0.94, near),
      disc(0, y, iris * 0.5, mix(near, '#000000', 0.5)),
      disc(0, y + 16, iris * 0.42, stage.glow([light, 0.95], [light, 0.35], [light, 0])),
      person(0, y + 52, 84, near),
      disc(-56, y - 60, 17, light, 'opacity="0.92"'),
      rect(-320, 90, 640, 170, stage.fade([near, 0.8], [near, 0])),
    ),
    '</g>',
    centred(
      stage,
      side,
      path(lids, 'none', stroke(near, 6)),
      path(lashes.join(''), 'none', stroke(near, 4.5)),
    ),
  ].join('')
}
