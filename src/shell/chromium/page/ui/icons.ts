/** Line drawings on a 16 x 16 grid, in the colour of the text around them. */
const drawings = {
  tick: 'M3.5 8.5l3 3 6-7',
  next: 'M6 3.5L10.5 8 6 12.5',
  up: 'M8 13V3.5M4 7.5l4-4 4 4',
  folder: 'M1.8 12.7V3.3h4.4l1.6 1.9h6.4v7.5z',
  add: 'M8 3.5v9M3.5 8h9',
  home: 'M2 7.6L8 2.5l6 5.1M3.8 6.4v7.1h8.4V6.4',
  videos: 'M1.8 3.3h12.4v9.4H1.8zM6.6 5.9v4.2L10 8z',
  disk: 'M1.8 8.6h12.4v4.1H1.8zM1.8 8.6l2.3-5.3h7.8l2.3 5.3M11.4 10.7h.6',
  info: 'M8 1.8a6.2 6.2 0 1 0 0 12.4A6.2 6.2 0 0 0 8 1.8zM8 7.4v3.8M8 4.7v.4',
  warning: 'M8 2L14.6 13.6H1.4zM8 6.4v3.4M8 11.5v.3',
  error: 'M8 1.8a6.2 6.2 0 1 0 0 12.4A6.2 6.2 0 0 0 8 1.8zM5.8 5.8l4.4 4.4M10.2 5.8l-4.4 4.4',
} as const

/**
 * Taken from the keys of `drawings`, so a new drawing there is at once a valid name.
 */
export type IconName = keyof typeof drawings

const SVG = 'http://www.w3.org/2000/svg'

export function icon(name: IconName): SVGElement {
  // SVG elements need their namespace. `createElement('svg')` would give an unknown HTML element
  // that draws nothing.
  const svg = document.createElementNS(SVG, 'svg')
  svg.setAttribute('viewBox', '0 0 16 16')
  svg.setAttribute('class', `icon ${name}`)
  // Screen readers skip the drawing, so a button with only an icon needs its own `aria-label`.
  svg.setAttribute('aria-hidden', 'true')
  const path = document.createElementNS(SVG, 'path')
  path.setAttribute('d', drawings[name])
  svg.append(path)
  return svg
}
