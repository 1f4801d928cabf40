/*
 * Draws one frame of a 32-second film about a small solar system for a given time. Each call of
 * draw sets the camera, then paints the sky, the orbit lines, the planets on both sides of the
 * sun, a comet and the title cards, later layers covering earlier ones. Only the stars and the
 * table of planets live between calls, and neither is changed, so a frame follows from its time
 * alone.
 */
import { card, disc, during, height, lerp, mix, numbers, rise, width } from './drawing.mjs'

const random = numbers(21)
/**
 * Each star takes four numbers in a row (x, y, size, brightness), so one more or one fewer would
 * rearrange the whole sky.
 */
const stars = Array.from({ length: 150 }, () => [
  random() * width,
  random() * height,
  0.6 + random() * 1.6,
  0.25 + random() * 0.75,
])

/** Distance from the sun, size, turns in the whole film, angle at the start, light and dark side. */
const planets = [
  { orbit: 95, size: 9, turns: 2.6, start: 0.4, light: '#ffd7a8', dark: '#c27a5a' },
  { orbit: 150, size: 15, turns: 1.7, start: 2.6, light: '#ff8f70', dark: '#b2395a' },
  { orbit: 222, size: 19, turns: 1.15, start: 4.2, light: '#7fe0d4', dark: '#2a7f9e', moon: true },
  { orbit: 318, size: 37, turns: 0.62, start: 0.9, light: '#ffe08a', dark: '#d98a4e', bands: true },
  { orbit: 440, size: 29, turns: 0.34, start: 3.5, light: '#c9b0ff', dark: '#6a4fc0', ring: true },
]
/**
 * Flattens the round orbits as if seen at a slant: an orbit of 440 reaches 440 sideways but only
 * 184.8 up and down.
 */
const tilt = 0.42

function planet(g, { size, light, dark, bands, ring, moon }, x, y, scale, time) {
  const radius = size * scale
  // The sun is the origin of these coordinates, so the way to it is simply the planet's position
  // negated.
  const toSun = Math.atan2(-y, -x)
  // Canvas angles run clockwise, so π to 2π is the upper half of the ring, painted before the ball
  // and partly hidden by it; 0 to π passes in front.
  const half = (behind) => {
    g.save()
    g.translate(x, y)
    g.rotate(-0.35)
    g.scale(1, 0.3)
    g.lineWidth = radius * 0.36
    g.strokeStyle = '#f2d6ff'
    g.beginPath()
    g.arc(0, 0, radius * 1.85, behind ? Math.PI : 0, behind ? Math.PI * 2 : Math.PI)
    g.stroke()
    g.restore()
  }
  if (ring) half(true)
  g.save()
  g.beginPath()
  g.arc(x, y, radius, 0, Math.PI * 2)
  g.clip()
  g.fillStyle = light
  g.fillRect(x - radius, y - radius, radius * 2, radius * 2)
  if (bands) {
    g.fillStyle = mix(light, dark, 0.45)
    for (const [at, high] of [
      [-0.55, 0.16],
      [-0.1, 0.26],
      [0.45, 0.14],
    ])
      g.fillRect(x - radius, y + at * radius, radius * 2, high * radius)
  }
  g.globalAlpha = 0.82
  g.fillStyle = dark
  g.beginPath()
  // Under even-odd filling the second circle is a hole in the first, moved 0.55 radii sunwards. It
  // reaches 1.67 radii towards the sun but only 0.57 away from it, where the shadow begins; the
  // clip hides the rest.
  g.arc(x, y, radius * 1.5, 0, Math.PI * 2)
  g.arc(x + Math.cos(toSun) * radius * 0.55, y + Math.sin(toSun) * radius * 0.55, radius * 1.12, 0, Math.PI * 2, true)
  g.fill('evenodd')
  g.restore()
  if (ring) half(false)
  if (moon) disc(g, x + Math.cos(time * 1.6) * radius * 2, y + Math.sin(time * 1.6) * radius * 0.9, radius * 0.24, '#e8eefc')
}

export const film = {
  name: 'orbits',
  seconds: 32,
  draw(g, time) {
    g.fillStyle = '#0c1030'
    g.fillRect(0, 0, width, height)
    disc(g, 1080, 90, 420, '#10153c')
    disc(g, 160, 700, 380, '#12133a')
    for (const [x, y, size, light] of stars) disc(g, x, y, size, `rgba(226, 232, 255, ${light})`)

    // The camera leaves the sun, follows the great planet, and sees the whole system at the end.
    const far = rise(time, 4, 10)
    const close = during(time, 13, 23, 4)
    const scale = lerp(lerp(2.5, 1.05, far), 3, close)
    const place = ({ orbit, turns, start }) => {
      const angle = start + (time / 32) * turns * Math.PI * 2
      return [Math.cos(angle) * orbit * scale, Math.sin(angle) * orbit * scale * tilt]
    }
    const [followX, followY] = place(planets[4])
    g.save()
    // The weight `close` shifts the origin from the sun's place towards one that offsets the
    // followed planet's position. The rotation comes after, so it pivots on the sun.
    g.translate(width / 2 - followX * close, lerp(lerp(560, 370, far), 360, close) - followY * close)
    g.rotate(-0.12)

    // Thin lines that move cost many bytes: they are gone while the camera follows the planet.
    g.lineWidth = 2
    g.globalAlpha = 1 - close
    for (const { orbit } of planets) {
      g.strokeStyle = 'rgba(150, 165, 230, 0.4)'
      g.beginPath()
      g.ellipse(0, 0, orbit * scale, orbit * scale * tilt, 0, 0, Math.PI * 2)
      g.stroke()
    }
    // Without this the sun and planets would fade out with the lines.
    g.globalAlpha = 1
    // A smaller y is farther away, so sorting by it paints far planets first; the sun goes between
    // those above and below it.
    const placed = planets.map((one) => [one, ...place(one)]).sort((a, b) => a[2] - b[2])
    const drawSun = () => {
      const breath = 1 + Math.sin(time * 1.8) * 0.025
      disc(g, 0, 0, 74 * scale * breath, 'rgba(255, 170, 90, 0.14)')
      disc(g, 0, 0, 58 * scale * breath, 'rgba(255, 190, 100, 0.28)')
      disc(g, 0, 0, 44 * scale, '#ffc964')
      disc(g, -9 * scale, -9 * scale, 30 * scale, '#ffdf8e')
    }
    for (const [one, x, y] of placed.filter(([, , y]) => y < 0)) planet(g, one, x, y, scale, time)
    drawSun()
    for (const [one, x, y] of placed.filter(([, , y]) => y >= 0)) planet(g, one, x, y, scale, time)
    g.restore()

    // Runs from 0 to 1 between 23.5 and 28.5 seconds; at 26 it is 0.5, which puts the head at 600,
    // 145.
    const comet = (time - 23.5) / 5
    if (comet > 0 && comet < 1) {
      const [x, y] = [lerp(1400, -200, comet), lerp(-40, 330, comet)]
      g.fillStyle = 'rgba(190, 225, 255, 0.35)'
      g.beginPath()
      g.moveTo(x, y - 7)
      g.lineTo(x + 300, y - 74)
      g.lineTo(x, y + 7)
      g.fill()
      disc(g, x, y, 8, '#ffffff')
    }
    card(g, 'Orbites', 'promenade autour d’un soleil', during(time, 0.4, 5, 0.9), { y: 150 })
    // The span ends at 33, past the film's 32 seconds, so the last frame still shows the card.
    card(g, 'Fin', '', during(time, 28.6, 33, 0.9), { y: 130, size: 80 })
  },
}
