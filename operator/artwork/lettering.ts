/** Titles and names in letters that every system has. */
import { escape } from '../typography'
import { round } from './stage'

export type Face = 'poster' | 'classic' | 'wide' | 'story'

interface Letters {
  families: string
  weight: number
  capitals: boolean
  /** Width of an average letter, and room between letters, as parts of the size. */
  average: number
  spacing: number
  /** Every line fills the same width, so that short lines are larger. */
  isBlock: boolean
  /** Distance from line to line as a part of the size. */
  leading: number
}

const faces: Record<Face, Letters> = {
  poster: {
    families: "Impact, 'Arial Narrow', 'Liberation Sans Narrow', 'Nimbus Sans Narrow', sans-serif",
    weight: 700,
    capitals: true,
    average: 0.55,
    spacing: 0.01,
    isBlock: true,
    leading: 0.86,
  },
  classic: {
    families: "Didot, 'Bodoni MT', 'Palatino Linotype', Palatino, P052, Georgia, serif",
    weight: 400,
    capitals: true,
    average: 0.69,
    spacing: 0.07,
    isBlock: false,
    leading: 1.08,
  },
  wide: {
    families: "Futura, 'Century Gothic', 'URW Gothic', 'Trebuchet MS', 'DejaVu Sans', sans-serif",
    weight: 600,
    capitals: true,
    average: 0.69,
    spacing: 0.16,
    isBlock: false,
    leading: 1.2,
  },
  story: {
    families: "'Bookman Old Style', 'URW Bookman', Georgia, 'DejaVu Serif', serif",
    weight: 700,
    capitals: false,
    average: 0.57,
    spacing: 0,
    isBlock: false,
    leading: 1.04,
  },
}

const slim = /[iljtf1I .,;:!'’()-]/
const broad = /[MWmw@ŒÆœæ]/
const letterWidth = (letter: string) => (slim.test(letter) ? 0.5 : broad.test(letter) ? 1.35 : 1)

/** Width of `text` at size 1. */
function measure(text: string, { average, spacing }: Letters): number {
  return [...text].reduce((sum, letter) => sum + letterWidth(letter) * average + spacing, -spacing)
}

/** A line that ends so belongs together with the next. */
const isOpen = (line: string) =>
  /(^|[\s’'])(a|l[ae]s?|d[eu]s?|une?|aux?|à|et|en|h|pour|sur|sous|sans|of|the|\d+)$/i.test(line)

/** The most even way to break a title into `count` lines. */
function breakLines(words: readonly string[], count: number): string[] {
  if (count === 1 || words.length === 1) return [words.join(' ')]
  return words
    .slice(1)
    .map((_, i) => [words.slice(0, i + 1).join(' '), ...breakLines(words.slice(i + 1), count - 1)])
    .reduce((best, lines) => (cost(lines) < cost(best) ? lines : best))
}
const cost = (lines: readonly string[]) =>
  Math.max(...lines.map(({ length }) => length)) + lines.slice(0, -1).filter(isOpen).length * 6

/** One line more than needed may read better. */
function arrange(title: string): string[] {
  const words = title.split(/\s+/).filter(Boolean)
  const count = Math.min(words.length, title.length <= 11 ? 1 : title.length <= 28 ? 2 : 3)
  const [few, more] = [breakLines(words, count), breakLines(words, Math.min(words.length, count + 1))]
  return cost(more) + 6 < cost(few) ? more : few
}

/** `x` is the left border or the middle. */
export interface Place {
  x: number
  width: number
  anchor: 'start' | 'middle'
  fill: string
}

/** One line whose length is fixed: another system's letters may be wider or narrower than ours. */
function write(line: string, y: number, size: number, letters: Letters, { x, anchor, fill }: Place): string {
  const attributes = {
    x: round(x),
    y: round(y),
    'font-size': round(size),
    'font-family': letters.families,
    'font-weight': letters.weight,
    'letter-spacing': round(letters.spacing * size),
    textLength: round(measure(line, letters) * size),
    lengthAdjust: 'spacingAndGlyphs',
    'text-anchor': anchor,
    fill,
  }
  const list = Object.entries(attributes).map(([name, value]) => `${name}="${value}"`)
  return `<text ${list.join(' ')}>${escape(line)}</text>`
}

/** Sets a title as large as its place allows; `at` draws it with its upper border at `y`. */
export function setTitle(
  title: string,
  face: Face,
  place: Place,
  limits: { size: number; height: number },
): { height: number; at: (y: number) => string } {
  const letters = faces[face]
  const lines = arrange(letters.capitals ? title.toLocaleUpperCase('fr') : title)
  const widths = lines.map((line) => measure(line, letters))
  const even = Math.min(limits.size, place.width / Math.max(...widths))
  const wanted = widths.map((wide) =>
    letters.isBlock ? Math.min(limits.size, even * 1.9, place.width / wide) : even,
  )
  const high = wanted.reduce((sum, size) => sum + size * letters.leading, 0)
  const height = Math.min(high, limits.height)
  const sizes = wanted.map((size) => (size * height) / high)
  const drawFrom = (top: number) => {
    let y = top
    return lines
      .map((line, i) => write(line, (y += sizes[i]! * letters.leading), sizes[i]!, letters, place))
      .join('')
  }
  return { height, at: drawFrom }
}

const small: Letters = { ...faces.wide, weight: 400, average: 0.66, spacing: 0.2 }

/** A small line in capitals, never wider than its place. */
export function setLine(text: string, y: number, size: number, place: Place): string {
  const line = text.toLocaleUpperCase('fr')
  return write(line, y, Math.min(size, place.width / measure(line, small)), small, place)
}
