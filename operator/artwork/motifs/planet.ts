/*
 * Draws a banded planet whose rings pass both behind and in front of it. That takes a split: the
 * far halves of the rings are painted first, then the ball, then the near halves. Bands and rings
 * turn together by one tilt, but the night shadow stays outside that turn, so the light keeps its
 * direction.
 */
import { mix } from '../palettes'
import { d, disc, path, rect, stars, stroke } from '../shapes'
import type { Stage } from '../stage'

/** A ringed world, half in the dark, and a ship that is very small beside it. */
export function planet(stage: Stage): string {
  const { width, height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const radius = height * stage.random(0.22, 0.27)
  const [x, y] = [focus + side * stage.random(0, 40), height * 0.42]
  const [top, middle, low] = colours.sky
  const deep = mix(colours.near, top, 0.35)
  const tilt = side * stage.random(-26, -14)

  // Bands start 0.22 of the radius apart and are 0.1 to 0.26 thick, so some overlap and others let
  // the base colour through. Their corners stick out of the ball until the clip cuts them.
  const bands = Array.from({ length: 9 }, (_, i) => {
    const at = y - radius + (radius * 2 * i) / 9
    const tone = mix(mix(middle, low, stage.random(0.2, 0.9)), colours.accent, stage.random(0, 0.3))
    return rect(x - radius, at, radius * 2, radius * stage.random(0.1, 0.26), tone, 'opacity="0.75"')
  })
  // Serves both inside and outside the tilted group, since a circle turned about its own centre
  // stays the same.
  const ball = stage.clip(disc(x, y, radius, '#000'))
  const half = (behind: boolean) =>
    [1.5, 1.72, 1.86].map((reach, i) => {
      const [rx, ry] = [radius * reach, radius * reach * 0.24]
      // The sweep flag sends the arc over the top for the far half and below for the near one.
      // Flat ends keep the translucent halves from overlapping where they meet. The replacement
      // changes the first 'round' in the stroke text and does nothing if that word is absent.
      return path(
        d`M${x - rx} ${y} A${rx} ${ry} 0 0 ${behind ? 1 : 0} ${x + rx} ${y}`,
        'none',
        stroke(i === 1 ? colours.light : low, radius * [0.1, 0.13, 0.04][i]!, behind ? 0.45 : 0.92).replace(
          'round',
          'butt',
        ),
      )
    })
  const turned = (parts: string[]) =>
    `<g transform="rotate(${Math.round(tilt)} ${x} ${y})">${parts.join('')}</g>`
  // The trail runs back from here towards the picture's edge and downwards, so the ship appears to
  // climb towards the planet.
  const ship = { x: focus - side * height * 0.2, y: height * 0.71 }
  const u = height / 800
  return [
    rect(0, 0, width, height, stage.fade(mix(deep, '#000000', 0.3), deep, mix(deep, middle, 0.5))),
    disc(focus + side * height * 0.3, height * 0.16, height * 0.5, stage.glow([middle, 0.55], [middle, 0])),
    disc(
      focus - side * height * 0.3,
      height * 0.8,
      height * 0.45,
      stage.glow([colours.accent, 0.28], [colours.accent, 0]),
    ),
    stars(stage, width * 0.4, height),
    disc(x, y, radius * 1.5, stage.glow([low, 0.75], [low, 0.4], [low, 0])),
    turned(half(true)),
    turned([
      `<g ${ball}>`,
      rect(x - radius, y - radius, radius * 2, radius * 2, stage.fade(low, middle)),
      ...bands,
      '</g>',
    ]),
    `<g ${ball}>${disc(x - side * radius * 0.55, y - radius * 0.4, radius * 2, stage.glow([deep, 0], [deep, 0], [deep, 0.55], [deep, 0.97]))}</g>`,
    turned(half(false)),
    disc(
      x + side * radius * 1.35,
      y - radius * 1.15,
      radius * 0.15,
      stage.sweep(...(side > 0 ? [colours.light, middle] : [middle, colours.light])),
    ),
    path(d`M${ship.x} ${ship.y} l${-side * 130 * u} ${40 * u}`, 'none', stroke(colours.light, 2.4 * u, 0.35)),
    path(
      d`M${ship.x + side * 24 * u} ${ship.y - 7 * u} l${-side * 30 * u} ${-1 * u} l${-side * 6 * u} ${14 * u} Z`,
      colours.light,
    ),
  ].join('')
}
