/** What a motif draws on: a sheet of some size, its colours, and random numbers that are the same for the same seed. */
import type { Colours } from './palettes'

export interface Point {
  x: number
  y: number
}

export class Stage {
  readonly #definitions: string[] = []
  #state: number

  constructor(
    readonly width: number,
    readonly height: number,
    readonly colours: Colours,
    /** Where the main thing stands: the middle of a cover, the right half of a banner. */
    readonly focus: number,
    seed: number,
  ) {
    this.#state = Math.imul(seed + 1, 0x9e3779b1)
  }

  /** A number from `low` to `high`. */
  random(low = 0, high = 1): number {
    this.#state = (this.#state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.#state ^ (this.#state >>> 15), 1 | this.#state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return low + (((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296) * (high - low)
  }

  pick<T>(...choices: readonly T[]): T {
    return choices[Math.floor(this.random(0, choices.length))]!
  }

  /** Paint that runs from top to bottom of what it fills. Stops are colours, or a colour and its opacity. */
  fade(...stops: readonly (string | readonly [string, number])[]): string {
    return this.#define('linearGradient', 'x1="0" y1="0" x2="0" y2="1"', stops)
  }

  /** The same from left to right. */
  sweep(...stops: readonly (string | readonly [string, number])[]): string {
    return this.#define('linearGradient', '', stops)
  }

  /** The same from the middle outwards. */
  glow(...stops: readonly (string | readonly [string, number])[]): string {
    return this.#define('radialGradient', '', stops)
  }

  /** Shows only what lies within `shape`. */
  clip(shape: string): string {
    const id = `d${this.#definitions.length}`
    this.#definitions.push(`<clipPath id="${id}">${shape}</clipPath>`)
    return `clip-path="url(#${id})"`
  }

  get definitions(): string {
    return `<defs>${this.#definitions.join('')}</defs>`
  }

  #define(type: string, place: string, stops: readonly (string | readonly [string, number])[]): string {
    const id = `d${this.#definitions.length}`
    const marks = stops.map((stop, i) => {
      const [colour, opacity] = typeof stop === 'string' ? [stop, 1] : stop
      const faint = opacity < 1 ? ` stop-opacity="${opacity}"` : ''
      return `<stop offset="${round(i / (stops.length - 1))}" stop-color="${colour}"${faint}/>`
    })
    this.#definitions.push(`<${type} id="${id}" ${place}>${marks.join('')}</${type}>`)
    return `url(#${id})`
  }
}

export const round = (value: number) => Math.round(value * 100) / 100
