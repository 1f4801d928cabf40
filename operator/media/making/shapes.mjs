/*
 * Draws one frame of a film in which eighteen tiles turn by quarters to a beat, in four scenes of
 * eight seconds with their own colours. Each call picks the scene from the time and seeds the
 * random numbers anew from it, so a tile keeps its pattern, colours and beat from frame to frame.
 */
import { card, clamp, disc, during, height, numbers, width } from './drawing.mjs'

const size = 240
const looks = [
  ['#f6efe1', '#e4572e', '#17395c', '#f3a712', '#2e8f8a'],
  ['#17395c', '#f3a712', '#f6efe1', '#e4572e', '#5fb7b0'],
  ['#f3c9c0', '#31285c', '#e4572e', '#fff7ea', '#2e8f8a'],
  ['#123b3a', '#ffd166', '#ef6f6c', '#f6efe1', '#3fa796'],
]
/** A beat at 120 to the minute, and the part of it in which the tiles turn. */
const beat = 0.5

/**
 * Rises from 0 to 1 and overshoots on the way: a part of 0.5 gives about 1.18. Parts below 0 are
 * not handled, so callers clamp first.
 */
const spring = (part) => (part >= 1 ? 1 : 1 - Math.cos(part * Math.PI * 1.5) * (1 - part) ** 2)

function tile(g, kind, colours) {
  const half = size / 2
  g.fillStyle = colours[0]
  g.fillRect(-half, -half, size + 0.6, size + 0.6)
  g.fillStyle = colours[1]
  g.beginPath()
  if (kind === 0) {
    g.moveTo(-half, -half)
    g.arc(-half, -half, size, 0, Math.PI / 2)
    g.fill()
    disc(g, -half + 66, -half + 66, 38, colours[2])
  } else if (kind === 1) {
    g.arc(-half, 0, half, -Math.PI / 2, Math.PI / 2)
    g.fill()
    g.fillStyle = colours[2]
    g.beginPath()
    g.arc(half, 0, half, Math.PI / 2, -Math.PI / 2)
    g.fill()
  } else if (kind === 2) {
    g.moveTo(-half, half)
    g.lineTo(half, half)
    g.lineTo(half, -half)
    g.fill()
  } else if (kind === 3) {
    disc(g, 0, 0, half - 20, colours[1])
    disc(g, 0, 0, 44, colours[2])
  } else {
    for (let bar = 0; bar < 3; bar++) g.fillRect(-half, -half + 20 + bar * 80, size, 40)
  }
}

export const film = {
  name: 'shapes',
  seconds: 32,
  draw(g, time) {
    const scene = Math.min(3, Math.floor(time / 8))
    const colours = looks[scene]
    g.fillStyle = colours[0]
    g.fillRect(0, 0, width, height)
    // Every tile draws three numbers in a fixed order; another draw in between would change all
    // tiles after it.
    const random = numbers(40 + scene)
    const shown = (time - scene * 8) / 0.9
    for (let row = 0; row < 3; row++)
      for (let column = 0; column < 6; column++) {
        const kind = Math.floor(random() * 5)
        const shift = Math.floor(random() * 4)
        // Picks three different colours and skips index 0, the background: a shift of 3 gives
        // indices 4, 1 and 2.
        const pair = [0, 1, 2].map((i) => colours[(shift + i + 1 + (shift + i + 1 >= 5 ? 1 : 0)) % 5])
        // Each tile turns on its own beat out of eight, so that the dance goes round.
        const turnBeat = Math.floor(random() * 8)
        const beats = time / beat - turnBeat
        // Whole rounds of eight beats count as finished quarter turns, and the next is made in the
        // first beat of a round. With `turnBeat` 3, second 5.5 gives 1 and second 6 gives 2. The
        // double remainder keeps the early, negative beats in range.
        const turns = Math.floor(beats / 8) + spring(clamp((((beats % 8) + 8) % 8)))
        // Tiles grow in along the diagonal, again in each scene; the last starts 0.63 of a step
        // after the first.
        const arrive = spring(clamp(shown - (row + column) * 0.09))
        g.save()
        g.translate(column * size + size / 2 - 80, row * size + size / 2)
        g.rotate((turns * Math.PI) / 2)
        g.scale(arrive, arrive)
        tile(g, kind, pair)
        g.restore()
      }
    const title = during(time, 0.2, 4.6, 0.6)
    const end = during(time, 28.6, 33, 0.6)
    const veil = Math.max(title, end)
    if (veil > 0) {
      g.fillStyle = '#141b33'
      const high = 210 * veil
      g.fillRect(0, 360 - high / 2, width, high)
    }
    card(g, 'Le Bal des formes', 'une danse pour dix-huit carreaux', title, { y: 362, size: 78 })
    card(g, 'Fin', '', end, { y: 388, size: 80 })
  },
}
