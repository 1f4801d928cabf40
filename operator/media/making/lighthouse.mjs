/*
 * Paints a 32-second night at sea, from sunset to sunrise. Each frame depends on the time alone,
 * so `draw` can be called for any moment in any order; the tables and the stars are fixed when the
 * module loads. `draw` works from back to front: sky, stars, sun and moon, light beams, then five
 * layers of water with the tower and the boat slipped in between, and last the birds and title
 * cards. `surface` gives the shape of the waves to both the water and the boat.
 */
import { card, colourAt, disc, during, gradient, height, lerp, numbers, rise, width } from './drawing.mjs'

/**
 * Pairs of seconds and colour for `colourAt`, which mixes the two neighbours and holds the first
 * and last colour outside them. Times must ascend, and colours need six hex digits.
 */
const sky = {
  top: [
    [0, '#2a2559'],
    [9, '#0d1338'],
    [20, '#101a48'],
    [29, '#3f6ea8'],
  ],
  low: [
    [0, '#ff9a6b'],
    [8, '#33407e'],
    [20, '#3b4a86'],
    [29, '#ffd9a0'],
  ],
}
const water = {
  far: [
    [0, '#a4597a'],
    [9, '#27356f'],
    [20, '#2a3b78'],
    [29, '#7fb0c4'],
  ],
  near: [
    [0, '#1b1740'],
    [9, '#070b24'],
    [20, '#080d2a'],
    [29, '#123f5e'],
  ],
}

/**
 * The fixed seed puts the stars in the same places in every run; each star takes three numbers, in
 * the order x, y, radius.
 */
const random = numbers(7)
const stars = Array.from({ length: 90 }, () => [random() * width, random() * 380, 0.7 + random() * 1.5])
const horizon = 440
const lamp = { x: 985, y: 214 }

/**
 * Height of the water at `x`, from layer 0 at the back to 4 in front. The squared term spreads the
 * layers like a perspective: their mean heights are 452, 463, 496, 551 and 628. The two sines
 * travel in opposite directions, so the waves do not just slide past.
 */
const surface = (layer, x, time) =>
  horizon +
  12 +
  layer * layer * 11 +
  Math.sin(x / (90 + layer * 46) + time * (0.5 + layer * 0.13) + layer * 2) * (2 + layer * 3.2) +
  Math.sin(x / (41 + layer * 22) - time * 0.6) * (1 + layer)

/**
 * The cosine flattens a turning beam into a wedge: at angle 0 it reaches 1500 to the right, at
 * half a turn 1500 to the left, and at a quarter turn it shrinks to nothing.
 */
function beam(g, angle, strength) {
  const reach = Math.cos(angle)
  const length = 1500 * reach
  const spread = 46 + 120 * Math.abs(reach)
  const light = g.createLinearGradient(lamp.x, 0, lamp.x + length, 0)
  light.addColorStop(0, `rgba(255, 240, 190, ${0.75 * strength})`)
  light.addColorStop(1, 'rgba(255, 240, 190, 0)')
  g.fillStyle = light
  g.beginPath()
  g.moveTo(lamp.x, lamp.y - 5)
  g.lineTo(lamp.x + length, lamp.y - spread)
  g.lineTo(lamp.x + length, lamp.y + spread)
  g.lineTo(lamp.x, lamp.y + 5)
  g.fill()
}

function tower(g, time, night) {
  g.fillStyle = colourAt(water.near, time)
  g.beginPath()
  g.moveTo(760, 470)
  g.bezierCurveTo(840, 440, 860, 408, 930, 400)
  g.lineTo(1050, 396)
  g.bezierCurveTo(1130, 402, 1190, 372, 1280, 366)
  g.lineTo(1280, 480)
  g.lineTo(760, 480)
  g.fill()
  const white = colourAt(
    [
      [0, '#f3c9b4'],
      [9, '#8d97c6'],
      [20, '#96a1cf'],
      [29, '#fff4e2'],
    ],
    time,
  )
  const red = colourAt(
    [
      [0, '#c2414b'],
      [9, '#5b2f5e'],
      [20, '#613468'],
      [29, '#dd4f4a'],
    ],
    time,
  )
  for (let band = 0; band < 5; band++) {
    // Five bands of 33 run from 240 to 405, while the half width grows from 17 to about 31. The
    // extra 0.5 below overlaps the next band, so no seam shows.
    const [top, low] = [240 + band * 33, 240 + (band + 1) * 33]
    const half = (y) => 17 + (y - 240) * 0.085
    g.fillStyle = band % 2 ? red : white
    g.beginPath()
    g.moveTo(lamp.x - half(top), top)
    g.lineTo(lamp.x + half(top), top)
    g.lineTo(lamp.x + half(low), low + 0.5)
    g.lineTo(lamp.x - half(low), low + 0.5)
    g.fill()
  }
  g.fillStyle = '#1a1a3a'
  g.fillRect(lamp.x - 24, 234, 48, 7)
  g.fillRect(lamp.x - 15, 200, 30, 34)
  g.beginPath()
  g.moveTo(lamp.x - 20, 201)
  g.lineTo(lamp.x, 180)
  g.lineTo(lamp.x + 20, 201)
  g.fill()
  g.fillStyle = `rgba(255, 238, 180, ${0.35 + 0.65 * night})`
  g.fillRect(lamp.x - 10, 204, 20, 26)
}

function boat(g, time) {
  const x = lerp(-80, 900, time / 32)
  // Rise of the wave over 40 pixels around the boat, used directly as an angle in radians, which
  // is close enough for slopes this small.
  const slope = (surface(2, x + 20, time) - surface(2, x - 20, time)) / 40
  g.save()
  g.translate(x, surface(2, x, time) + 3)
  g.rotate(slope)
  g.fillStyle = '#20183c'
  g.beginPath()
  g.moveTo(-34, -8)
  g.lineTo(36, -8)
  g.quadraticCurveTo(28, 10, 10, 10)
  g.lineTo(-22, 10)
  g.fill()
  g.fillStyle = colourAt(
    [
      [0, '#ffe3c2'],
      [9, '#c7cdf0'],
      [29, '#ffffff'],
    ],
    time,
  )
  g.beginPath()
  g.moveTo(0, -84)
  g.quadraticCurveTo(34, -44, 30, -14)
  g.lineTo(0, -14)
  g.fill()
  g.fillStyle = '#f2726b'
  g.beginPath()
  g.moveTo(-4, -76)
  g.quadraticCurveTo(-26, -40, -28, -14)
  g.lineTo(-4, -14)
  g.fill()
  disc(g, 32, -14, 3, '#ffd56b')
  g.restore()
}

export const film = {
  name: 'lighthouse',
  seconds: 32,
  draw(g, time) {
    // 0 until 3 s, 1 from 8 to 23 s and 0 again from 28 s; at 5.5 s it is 0.5.
    const night = rise(time, 3, 8) * (1 - rise(time, 23, 28))
    g.fillStyle = gradient(g, [0, 0], [0, horizon + 20], colourAt(sky.top, time), colourAt(sky.low, time))
    g.fillRect(0, 0, width, height)
    for (const [x, y, size] of stars) disc(g, x, y, size, `rgba(255, 255, 255, ${0.85 * night})`)
    disc(g, 300, lerp(330, 620, rise(time, 0, 8)), 62, '#ffd08a')
    disc(g, lerp(250, 420, time / 32), lerp(470, 120, rise(time, 5, 16)), 36, `rgba(240, 240, 255, ${night})`)
    disc(g, 560, lerp(560, 385, rise(time, 22, 32)), 66, '#fff0c0')
    if (night > 0) {
      // Two beams half a turn apart; one full turn takes about six seconds.
      beam(g, time * 1.05, night)
      beam(g, time * 1.05 + Math.PI, night)
    }
    for (let layer = 0; layer < 5; layer++) {
      // Drawn before its own layer, the tower has its foot covered by layer 1. The boat rides on
      // layer 2 and so comes before layer 3.
      if (layer === 1) tower(g, time, night)
      if (layer === 3) boat(g, time)
      const [far, near] = [colourAt(water.far, time), colourAt(water.near, time)]
      // Here the layer number takes the place of the time: layer 0 is `far`, layer 4 `near`, and
      // layer 2 halfway between.
      g.fillStyle = colourAt(
        [
          [0, far],
          [4, near],
        ],
        layer,
      )
      g.beginPath()
      g.moveTo(0, height)
      for (let x = 0; x <= width; x += 8) g.lineTo(x, surface(layer, x, time))
      g.lineTo(width, height)
      g.fill()
    }
    const dawn = rise(time, 25, 27)
    g.strokeStyle = `rgba(30, 40, 80, ${dawn})`
    g.lineWidth = 3.5
    g.lineCap = 'round'
    for (let bird = 0; bird < 5; bird++) {
      const x = 120 + (time - 24) * 34 + bird * 46
      const y = 210 + (bird % 3) * 30 - (time - 24) * 6
      const wing = Math.sin(time * 7 + bird) * 7
      g.beginPath()
      g.moveTo(x - 15, y - 4 - wing)
      g.quadraticCurveTo(x - 5, y - 7, x, y)
      g.quadraticCurveTo(x + 5, y - 7, x + 15, y - 4 - wing)
      g.stroke()
    }
    card(g, 'Le Phare', 'une nuit en trente secondes', during(time, 0.4, 5, 0.9), { y: 240 })
    // The end lies beyond the film's 32 s, so the fade-out, due from 32.1 s, is not reached and
    // the card stays to the last frame.
    card(g, 'Fin', '', during(time, 28.6, 33, 0.9), { y: 250, size: 80 })
  },
}
