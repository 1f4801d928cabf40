/*
 * Paints the last seconds of a year in a town, with midnight at 24 s of 32. Houses, stars and
 * fireworks are laid out once, when the module loads, from one seeded stream of numbers; after
 * that each frame depends on the time alone. `draw` goes from back to front: sky, fireworks, far
 * houses, clock, near houses, train, then the countdown and title cards.
 */
import { card, clamp, disc, during, gradient, height, numbers, rise, width } from './drawing.mjs'

/**
 * Houses, stars and bursts draw from this stream in turn, so one more or one fewer call shifts
 * everything laid out after it.
 */
const random = numbers(5)

/** Rows of houses, the farthest first; they pass by at different speeds. */
const rows = [
  { base: 560, high: [120, 250], wide: [60, 110], speed: 9, colour: '#33336f', window: '#6c6aa8' },
  { base: 610, high: [90, 210], wide: [70, 130], speed: 20, colour: '#25255a', window: '#ffce73' },
].map((row) => {
  const houses = []
  // 2400 is enough for the whole film: the faster row moves 640 pixels in 32 s, and the screen
  // shows 1280 more.
  for (let x = 0; x < 2400; ) {
    const wide = row.wide[0] + random() * (row.wide[1] - row.wide[0])
    const high = row.high[0] + random() * (row.high[1] - row.high[0])
    const windows = []
    for (let wx = 13; wx < wide - 18; wx += 21)
      for (let wy = 20; wy < high - 8; wy += 29) if (random() < 0.5) windows.push([wx, wy, random() * 24])
    houses.push({ x, wide, high, roof: Math.floor(random() * 4), windows })
    x += wide
  }
  return { ...row, houses }
})
const stars = Array.from({ length: 60 }, () => [random() * width, random() * 330, 0.8 + random() * 1.3])
/**
 * Steps of 5 modulo 9 visit each of the nine columns once and keep successive bursts far apart: 0,
 * 5, 1, 6, 2 and so on.
 */
const bursts = Array.from({ length: 9 }, (_, i) => ({
  at: 24 + i * 0.62,
  x: 130 + ((i * 5) % 9) * 70 + random() * 40,
  y: 130 + random() * 200,
  colour: ['#ff6f91', '#ffd166', '#7ae7c7', '#9fb4ff'][i % 4],
}))

function clock(g, time) {
  const [x, y, radius] = [945, 290, 118]
  g.fillStyle = '#171744'
  g.fillRect(x - 150, y - 130, 300, 500)
  g.beginPath()
  g.moveTo(x - 172, y - 128)
  g.lineTo(x, y - 262)
  g.lineTo(x + 172, y - 128)
  g.fill()
  g.fillRect(x - 164, y + 142, 328, 14)
  disc(g, x, y, radius + 11, '#f2b25c')
  disc(g, x, y, radius, '#fff3d6')
  g.strokeStyle = '#2a2560'
  g.lineCap = 'round'
  // `turn` is a part of a full circle, with 0 pointing up. A negative `from` gives a hand its
  // short tail behind the centre.
  const line = (turn, from, to, thick) => {
    const angle = turn * Math.PI * 2 - Math.PI / 2
    g.lineWidth = thick
    g.beginPath()
    g.moveTo(x + Math.cos(angle) * from, y + Math.sin(angle) * from)
    g.lineTo(x + Math.cos(angle) * to, y + Math.sin(angle) * to)
    g.stroke()
  }
  for (let hour = 0; hour < 12; hour++) line(hour / 12, radius - 16, radius - 8, hour % 3 ? 4 : 8)
  // Twenty-four seconds to midnight; the second hand moves in steps, with a little spring.
  const left = Math.max(0, 24 - time)
  const step = Math.ceil(left) - rise(1 - (Math.ceil(left) - left), 0, 0.16)
  line(-left / 3600 / 12, -12, 56, 11)
  line(-left / 3600, -14, 84, 8)
  g.strokeStyle = '#e5484d'
  // With nothing left, `step` would be -1 and the hand would stand a second past twelve; the check
  // holds it at the top.
  line(-(left > 0 ? step : 0) / 60, -22, 92, 4)
  disc(g, x, y, 8, '#e5484d')
}

function train(g, time) {
  // The train passes twice, every 16 s. Its head gets to 2140 before the jump back, so the last
  // car, 678 behind, has left the screen by then.
  const head = -900 + (time % 16) * 190
  for (let car = 0; car < 4; car++) {
    const x = head - car * 226
    g.fillStyle = car === 0 ? '#e5484d' : '#d8405a'
    g.beginPath()
    g.roundRect(x, 604, 220, 62, car === 0 ? [8, 40, 8, 8] : 8)
    g.fill()
    g.fillStyle = '#ffe2a0'
    for (let window = 0; window < 5; window++) g.fillRect(x + 14 + window * 39, 616, 27, 22)
  }
}

export const film = {
  name: 'midnight',
  seconds: 32,
  draw(g, time) {
    const party = rise(time, 23.8, 24.6)
    g.fillStyle = gradient(g, [0, 0], [0, 600], '#15143f', '#4a3f8c', '#e07a8b')
    g.fillRect(0, 0, width, height)
    for (const [x, y, size] of stars) disc(g, x, y, size, 'rgba(255, 255, 255, 0.75)')
    disc(g, 170, 110, 42, '#ffe9c4')
    disc(g, 154, 100, 37, '#201d54')
    for (const { at, x, y, colour } of bursts) {
      // Part of the burst's 1.9 s that has gone by. At 0.5, the sparks have covered 87.5% of their
      // reach and sunk by 8.5 pixels.
      const age = (time - at) / 1.9
      if (age <= 0 || age >= 1) continue
      g.globalAlpha = 1 - age * age
      for (let spark = 0; spark < 18; spark++) {
        const angle = (spark / 18) * Math.PI * 2
        const reach = (spark % 2 ? 92 : 140) * (1 - (1 - age) ** 3)
        disc(g, x + Math.cos(angle) * reach, y + Math.sin(angle) * reach + age * age * 34, 5 * (1 - age * 0.6), colour)
      }
      // Without this, everything painted later would stay as faint as the last burst.
      g.globalAlpha = 1
    }
    rows.forEach(({ base, speed, colour, window, houses }, depth) => {
      if (depth === 1) clock(g, time)
      for (const { x, wide, high, roof, windows } of houses) {
        const left = x - time * speed - 60
        if (left > width || left + wide < 0) continue
        // The near row is cut to 62% of its height, at most about 130 pixels, which keeps its
        // roofs below the clock's face.
        const top = base - high * (depth === 1 ? 0.62 : 1)
        g.fillStyle = colour
        g.fillRect(left, top, wide + 1, height - top)
        if (roof === 0) {
          g.beginPath()
          g.moveTo(left - 4, top + 1)
          g.lineTo(left + wide / 2, top - 32)
          g.lineTo(left + wide + 4, top + 1)
          g.fill()
        } else if (roof === 1) g.fillRect(left + wide * 0.62, top - 22, 14, 24)
        g.fillStyle = window
        for (const [wx, wy, on] of windows) {
          // `on` is the middle of a dark spell: with 10, the window is dark from 6.8 to 13.2 s.
          // From about 24.2 s all windows are lit.
          if (party > 0.5 || Math.abs(time - on) > 3.2) g.fillRect(left + wx, top + wy, 10, 15)
        }
      }
    })
    g.fillStyle = '#12123a'
    g.fillRect(0, 664, width, 56)
    train(g, time)
    g.fillStyle = '#0d0d2c'
    g.fillRect(0, 664, width, 8)
    for (let post = 0; post < 9; post++) g.fillRect(((post * 170 - time * 34) % 1530) + 140, 672, 16, 48)

    const left = Math.ceil(24 - time)
    if (left > 0 && left <= 10) {
      // Runs from 0 to 1 within each second, so each number appears in full and fades towards a
      // quarter. At 18.5 s, "6" has an opacity of 0.625.
      const beat = 1 - clamp(24 - time - left + 1)
      card(g, String(left), '', 1 - beat * 0.75, { x: 400, y: 320, size: 190 })
    }
    card(g, 'Minuit moins une', 'les dernières secondes d’une année', during(time, 0.4, 5, 0.9), { x: 400, y: 290, size: 58 })
    card(g, 'Fin', '', during(time, 28.6, 33, 0.9), { x: 400, y: 290, size: 80 })
  },
}
