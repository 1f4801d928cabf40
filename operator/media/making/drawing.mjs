/** What the films share: they are drawn on a canvas of 1280 by 720, frame by frame, from the time alone. */
export const width = 1280
export const height = 720

export const clamp = (value, low = 0, high = 1) => Math.min(high, Math.max(low, value))
export const lerp = (a, b, part) => a + (b - a) * part
/** 0 before `start`, 1 after `end`, a soft rise between. */
export const rise = (time, start, end) => {
  const part = clamp((time - start) / (end - start))
  return part * part * (3 - 2 * part)
}
/** 1 while `time` lies between `start` and `end`, with soft borders of `fade` seconds. */
export const during = (time, start, end, fade = 1) =>
  rise(time, start, start + fade) * (1 - rise(time, end - fade, end))

/** The same numbers between 0 and 1 for the same seed. */
export function numbers(seed) {
  let state = seed * 2654435761
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

const channels = (colour) => [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16))
export const mix = (from, to, part) => {
  const target = channels(to)
  return `#${channels(from)
    .map((value, i) =>
      Math.round(lerp(value, target[i], clamp(part)))
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`
}
/** The colour at `time` of a list of `[time, colour]`. */
export function colourAt(steps, time) {
  const next = steps.findIndex(([at]) => at > time)
  if (next === -1) return steps.at(-1)[1]
  if (next === 0) return steps[0][1]
  const [[start, from], [end, to]] = [steps[next - 1], steps[next]]
  return mix(from, to, (time - start) / (end - start))
}

export function disc(g, x, y, radius, fill) {
  g.fillStyle = fill
  g.beginPath()
  g.arc(x, y, Math.max(0, radius), 0, Math.PI * 2)
  g.fill()
}

export function gradient(g, from, to, ...stops) {
  const result = g.createLinearGradient(...from, ...to)
  stops.forEach((colour, i) => result.addColorStop(i / (stops.length - 1), colour))
  return result
}

/** A title card, centred on x: letters drift apart while they appear. */
export function card(g, text, below, shown, { x = width / 2, y = 330, colour = '#ffffff', size = 92 } = {}) {
  if (shown <= 0) return
  g.save()
  g.globalAlpha = shown
  g.fillStyle = colour
  g.textAlign = 'center'
  g.letterSpacing = `${lerp(6, 14, shown)}px`
  g.font = `600 ${size}px "URW Gothic", "Century Gothic", sans-serif`
  g.fillText(text, x, y)
  g.letterSpacing = '5px'
  g.font = '400 25px "URW Gothic", "Century Gothic", sans-serif'
  g.fillText(below, x, y + 56)
  g.restore()
}
