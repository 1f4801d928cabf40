import { mix } from '../palettes'
import { centred, path, person, placed, sky } from '../shapes'
import type { Stage } from '../stage'

/** Dunes with one bright and one dark flank, and a few travellers on the crest. */
export function dunes(stage: Stage): string {
  const { height, colours, focus } = stage
  const side = stage.pick(-1, 1)
  const u = height / 800
  const [bright, sand, dark] = [colours.sky[2], colours.far, colours.near]

  /** `depth` 0 is the farthest. The edge between the flanks winds down, to one hand or the other. */
  const dune = (x: number, top: number, depth: number, hand: 1 | -1) => {
    const lit = stage.fade(mix(bright, sand, 0.25 + depth * 0.5), mix(sand, dark, depth * 0.6))
    const shade = stage.fade(mix(sand, dark, 0.25 + depth * 0.45), mix(sand, dark, 0.5 + depth * 0.5))
    return placed(
      x,
      top,
      1,
      path('M-2400 600V230C-260 150-130 14 0 0C170 24 320 120 2400 210V600Z', lit) +
        path('M0 0C170 24 320 120 2400 210V600H160C40 300 170 130 0 0Z', shade),
      hand,
    )
  }
  const travellers = Array.from({ length: 4 }, (_, i) =>
    person(-22 + i * 42, 446 + i ** 2 * 1.7 + i * 2, 36 - i * 2, colours.near),
  )
  const sun = {
    x: focus + side * stage.random(70, 130) * u,
    y: stage.random(235, 290) * u,
    radius: stage.random(75, 105) * u,
  }
  return [
    sky(stage, sun),
    centred(
      stage,
      side,
      dune(200, 380, 0, 1),
      ...travellers,
      dune(-60, 440, 0.35, 1),
      dune(300, 590, 0.7, -1),
      dune(-240, 690, 1, 1),
    ),
  ].join('')
}
