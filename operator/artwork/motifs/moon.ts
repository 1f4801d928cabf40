/*
 * Sets a huge moon behind two rows of roofs, with a cat between the rows so that the front one
 * covers the base of its gable. Sky, moon and roofs use picture coordinates; the cat is drawn in a
 * space 800 units high and mirrored with the random side.
 */
import { mix } from '../palettes'
import { centred, disc, path, placed, polygon, rect, stars, stroke } from '../shapes'
import type { Stage } from '../stage'

/** A moon as large as the night, roofs below it, and a cat that looks up. */
export function moon(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const u = height / 800
  const [top, middle, low] = colours.sky
  const [x, y, radius] = [focus, height * 0.36, height * 0.235]
  const ball = stage.clip(disc(x, y, radius, '#000'))
  // A crater's centre lies up to 0.95 of the radius out and its size is up to 0.17, so it can pass
  // the moon's edge; the clip cuts it there.
  const craters = Array.from({ length: 15 }, () => {
    const [angle, away] = [stage.random(0, 7), stage.random(0.1, 0.95) * radius]
    const [cx, cy, size] = [
      x + Math.cos(angle) * away,
      y + Math.sin(angle) * away,
      radius * stage.random(0.04, 0.17),
    ]
    // The smaller, paler disc is shifted down and towards `side`, which leaves a darker crescent
    // on the opposite rim.
    return (
      disc(cx, cy, size, mix(colours.light, middle, 0.34), 'opacity="0.6"') +
      disc(
        cx + side * size * 0.16,
        cy + size * 0.14,
        size * 0.85,
        mix(colours.light, middle, 0.2),
        'opacity="0.7"',
      )
    )
  })
  const roofs = (base: number, high: number, colour: string) => {
    const parts: string[] = []
    for (let left = -stage.random(0, 80); left < width;) {
      const wide = stage.random(90, 170) * u
      const eave = base + stage.random(-high, high)
      const peak = eave - wide * stage.random(0.28, 0.5)
      parts.push(
        polygon(
          [
            { x: left, y: height },
            { x: left, y: eave },
            { x: left + wide / 2, y: peak },
            { x: left + wide, y: eave },
            { x: left + wide, y: height },
          ],
          colour,
        ),
      )
      // Starts 4 units below the peak, where the roof has already fallen by about a third, so the
      // chimney stands clear of the slope. With a rise of 40, its left edge shows about 10 units.
      parts.push(rect(left + wide * 0.68, peak + 4, wide * 0.11, eave - peak, colour))
      if (stage.random() < 0.7)
        parts.push(rect(left + wide * 0.42, eave + 12 * u, 13 * u, 18 * u, colours.light, 'opacity="0.9"'))
      // A step of 0.97 makes neighbours overlap slightly, so no sky shows between the walls.
      left += wide * 0.97
    }
    return parts.join('')
  }
  // The gable's tip is 3 units above this. The cat's head, around y = 456, still falls on the
  // moon, whose lower edge is at 476.
  const seat = 532
  const cat = centred(
    stage,
    side,
    path(`M-120 800V${seat + 38}L0 ${seat - 3}L120 ${seat + 38}V800Z`, colours.near),
    placed(
      0,
      seat,
      1,
      path('M-24 0C-30-40-14-56 0-66L22-64C26-40 20-20 22 0Z', colours.near) +
        disc(13, -76, 17, colours.near) +
        path('M-3-82L-1-107L13-91L27-107L29-80Z', colours.near) +
        path('M-18-5C-66 2-62-46-48-52', 'none', stroke(colours.near, 8)),
    ),
  )
  return [
    rect(0, 0, width, height, stage.fade(mix(top, colours.near, 0.35), top, middle)),
    stars(stage, width / 6, height * 0.7),
    disc(x, y, radius * 2, stage.glow([low, 0.75], [low, 0.3], [low, 0])),
    disc(x, y, radius, stage.fade(colours.light, mix(colours.light, low, 0.6))),
    `<g ${ball}>${craters.join('')}</g>`,
    roofs(height * 0.69, 34 * u, mix(colours.far, middle, 0.3)),
    cat,
    roofs(height * 0.84, 26 * u, colours.near),
  ].join('')
}
