/**
 * Makes the icon font `jex-icons` and its classes from the drawings in `src/renderer/icons/drawings`.
 *
 * A drawing is an SVG, 24 high and mostly as wide, of paths, circles and rectangles. Its strokes become outlines,
 * since a font knows nothing else; what is drawn in white cuts a hole into what lies below, just as it looks on white
 * paper.
 * `glyphs.json` gives each class its code point. A class without a drawing, or the reverse, fails the build.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { DOMParser } from '@xmldom/xmldom'
import clipper from 'clipper-lib'
import svg2ttf from 'svg2ttf'
import svgpath from 'svgpath'
import ttf2woff from 'ttf2woff'

const renderer = fileURLToPath(new URL('../src/renderer', import.meta.url))
const drawings = join(renderer, 'icons/drawings')

/** Font units; the drawing's square fills the line from descent to ascent. */
const em = 1000
const descent = 62
/** The clipper works on whole numbers: this many to one unit of the drawing. */
const precision = 1000
const curveSteps = 16

const { Clipper, ClipperOffset, ClipType, EndType, JoinType, PolyFillType, PolyType } = clipper

/** The path data of a path, a circle or a rectangle with round corners. */
function outline(element) {
  const number = (name) => Number(element.getAttribute(name) || 0)
  if (element.tagName === 'path') return element.getAttribute('d')
  if (element.tagName === 'circle') {
    const [x, y, r] = [number('cx'), number('cy'), number('r')]
    return `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0z`
  }
  if (element.tagName === 'rect') {
    const [x, y, w, h, r] = ['x', 'y', 'width', 'height', 'rx'].map(number)
    const corner = (dx, dy) => (r ? `a${r} ${r} 0 0 1 ${dx} ${dy}` : '')
    return `M${x + r} ${y}h${w - 2 * r}${corner(r, r)}v${h - 2 * r}${corner(-r, r)}h${2 * r - w}${corner(-r, -r)}v${2 * r - h}${corner(r, -r)}z`
  }
  throw new Error(`a drawing may hold paths, circles and rectangles, not <${element.tagName}>`)
}

/** Polygons and open lines of some path data, curves as short straight pieces. */
function flatten(data) {
  const lines = []
  let line
  svgpath(data)
    .abs()
    .unshort()
    .unarc()
    .iterate(([command, ...to], _index, x, y) => {
      if (command === 'M') lines.push((line = { closed: false, points: [to] }))
      else if (command === 'Z') line.closed = true
      else if (command === 'H') line.points.push([to[0], y])
      else if (command === 'V') line.points.push([x, to[0]])
      else if (command === 'L') line.points.push(to)
      else {
        const [x1, y1, x2, y2, x3, y3] = command === 'C' ? to : [...to.slice(0, 2), ...to]
        for (let step = 1; step <= curveSteps; step++) {
          const t = step / curveSteps
          const [a, b, c, d] = [(1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t ** 2 * (1 - t), t ** 3]
          line.points.push([a * x + b * x1 + c * x2 + d * x3, a * y + b * y1 + c * y2 + d * y3])
        }
      }
    })
  return lines.map(({ closed, points }) => ({
    closed,
    points: points.map(([px, py]) => ({ X: Math.round(px * precision), Y: Math.round(py * precision) })),
  }))
}

function combine(type, below, above) {
  const machine = new Clipper()
  const result = []
  machine.AddPaths(below, PolyType.ptSubject, true)
  machine.AddPaths(above, PolyType.ptClip, true)
  machine.Execute(type, result, PolyFillType.pftNonZero, PolyFillType.pftNonZero)
  return result
}

function stroke(lines, width) {
  const machine = new ClipperOffset(2, precision * 0.008)
  for (const { closed, points } of lines)
    machine.AddPath(points, JoinType.jtRound, closed ? EndType.etClosedLine : EndType.etOpenRound)
  const result = []
  machine.Execute(result, (width * precision) / 2)
  return result
}

/** The outline and the width of a drawing's glyph. */
function glyph(svg) {
  const root = new DOMParser().parseFromString(svg, 'image/svg+xml').documentElement
  const width = Number(root.getAttribute('viewBox')?.split(' ')[2])
  let shape = []
  for (const element of Array.from(root.childNodes).filter((node) => node.nodeType === 1)) {
    const given = (name) => element.getAttribute(name) || root.getAttribute(name) || 'none'
    const lines = flatten(outline(element))
    const paint = (colour, polygons) => {
      if (colour !== 'none')
        shape = combine(colour === '#fff' ? ClipType.ctDifference : ClipType.ctUnion, shape, polygons)
    }
    paint(
      given('fill'),
      lines.map(({ points }) => points),
    )
    if (given('stroke') !== 'none') paint(given('stroke'), stroke(lines, Number(given('stroke-width'))))
  }
  const scale = em / (24 * precision)
  const at = ({ X, Y }) => `${Math.round(X * scale)} ${Math.round(em - descent - Y * scale)}`
  return {
    path: shape.map((polygon) => `M${polygon.map(at).join('L')}Z`).join(''),
    advance: (width * em) / 24,
  }
}

export async function buildIconFont() {
  const points = JSON.parse(await readFile(join(renderer, 'icons/glyphs.json'), 'utf8'))
  const drawn = (await readdir(drawings)).map((file) => file.replace(/\.svg$/, ''))
  const odd = [
    ...drawn.filter((name) => !points[name]),
    ...Object.keys(points).filter((name) => !drawn.includes(name)),
  ]
  if (odd.length) throw new Error(`Icons without a drawing or without a code point: ${odd.join(', ')}`)

  const glyphs = await Promise.all(
    Object.entries(points).map(async ([name, point]) => {
      const { path, advance } = glyph(await readFile(join(drawings, `${name}.svg`), 'utf8'))
      if (!path) throw new Error(`The drawing of the icon ${name} is empty`)
      return `<glyph glyph-name="${name}" unicode="&#x${point};" horiz-adv-x="${advance}" d="${path}"/>`
    }),
  )
  const font = `<svg xmlns="http://www.w3.org/2000/svg"><defs><font id="jex-icons" horiz-adv-x="${em}">
    <font-face font-family="jex-icons" units-per-em="${em}" ascent="${em - descent}" descent="${-descent}"/>
    <missing-glyph horiz-adv-x="${em}"/>${glyphs.join('')}</font></defs></svg>`
  const woff = ttf2woff(new Uint8Array(svg2ttf(font, { ts: 0 }).buffer))

  // The empty text after the glyph is what screen readers say of it.
  const classes = Object.entries(points).map(([name, point]) => {
    const glyph = `\\${point.toLowerCase()}`
    return `.icon-${name}::before {\n  content: '${name === 'More_dots' ? glyph.repeat(3) : glyph}' / '';\n}`
  })
  await mkdir(join(renderer, 'public/fonts'), { recursive: true })
  await writeFile(join(renderer, 'public/fonts/jex-icons--assets.woff'), woff)
  await writeFile(
    join(renderer, 'styles/icon-classes.css'),
    `/* Made from icons/glyphs.json. */\n${classes.join('\n\n')}\n`,
  )
}

/** Fails when a component names an icon that the font lacks: the user would see nothing, or a box. */
export async function checkIconClasses() {
  const points = JSON.parse(await readFile(join(renderer, 'icons/glyphs.json'), 'utf8'))
  for (const file of await readdir(renderer, { recursive: true })) {
    if (!file.endsWith('.vue')) continue
    for (const [, name] of (await readFile(join(renderer, file), 'utf8')).matchAll(
      /\bicon-([A-Z]\w[\w-]*)/gi,
    ))
      if (!points[name]) throw new Error(`${file} names the icon "${name}", which has no drawing`)
  }
}
