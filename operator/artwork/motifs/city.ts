/*
 * Builds a skyline in two rows of towers, the far one paler, then sets a dark roof with a figure
 * in front. A row fills the width with towers of random size that sink towards the focus, where
 * the sky's light stands. Later pieces cover earlier ones, so the glow has to come between the
 * rows and the roof after both.
 */
import { mix } from '../palettes'
import { disc, person, rect, sky, stars } from '../shapes'
import type { Stage } from '../stage'

/** Towers seen from a roof, lit windows up to the sky, and somebody at the edge. */
export function city(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const row = (depth: number): string => {
    const colour = mix(mix(colours.far, colours.sky[1], 0.35), colours.near, depth * 0.85)
    const lamp = depth < 0.4 ? mix(colours.light, colour, 0.55) : colours.light
    const parts: string[] = []
    for (let x = -stage.random(0, 40); x < width;) {
      const wide = stage.random(52, 84) * (0.7 + depth * 0.8)
      // A gap in the middle lets the light through.
      const far = Math.min(1, Math.abs(x + wide / 2 - focus) / (height * 0.38))
      // A smaller `top` is a taller tower. In the far row it is about 0.63 of the height at the
      // focus, and from 0.21 to 0.37 once `far` reaches 1.
      const top = height * (0.6 - 0.42 * far ** 1.4 * stage.random(0.62, 1) + (1 - depth) * 0.03)
      // The extra unit of width runs under the next tower and hides the seam.
      parts.push(rect(x, top, wide + 1, height - top, stage.fade(colour, mix(colour, colours.near, 0.55))))
      if (stage.random() < 0.4) parts.push(rect(x + wide / 2 - 1.5, top - 34, 3, 36, colour))
      const cell = 9 + depth * 6
      let windows = ''
      // Windows may start as low as 0.84 of the height; the roof, painted later from 0.77, covers
      // the lowest.
      for (let wx = x + cell * 0.7; wx < x + wide - cell; wx += cell * 1.25)
        for (let wy = top + cell; wy < height * 0.84; wy += cell * 1.7)
          if (stage.random() < 0.34)
            windows += `M${Math.round(wx)} ${Math.round(wy)}h${Math.round(cell * 0.6)}v${Math.round(cell * 0.85)}h-${Math.round(cell * 0.6)}z`
      parts.push(`<path d="${windows}" fill="${lamp}" opacity="${0.5 + depth * 0.4}"/>`)
      x += wide
    }
    return parts.join('')
  }
  const roof = height * 0.77
  return [
    sky(stage, { x: focus, y: height * 0.4, radius: height * 0.135 }),
    stars(stage, 50, height * 0.3),
    row(0),
    disc(focus, height * 0.62, height * 0.4, stage.glow([colours.sky[2], 0.65], [colours.sky[2], 0])),
    row(0.55),
    rect(0, roof, width, height - roof, colours.near),
    rect(focus - height * 0.2, roof - 12, height * 0.4, 14, colours.near),
    person(focus, roof - 11, height * 0.13, colours.near),
    disc(focus + height * 0.017, roof - height * 0.088, height * 0.007, colours.accent),
  ].join('')
}
