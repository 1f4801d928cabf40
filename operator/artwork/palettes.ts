/**
 * Holds the colour sets that pictures are painted with, and the arithmetic on them. A set reaches
 * a motif through its stage; the motif then blends its colours with `mix` to get the tones
 * between. Both `mix` and `isDark` read a colour through `channels`, so everything here relies on
 * the form # and six hex digits.
 */
export interface Colours {
  /** From the zenith to the horizon. */
  sky: readonly [string, string, string]
  /** Sun, moon, lamps. */
  light: string
  /** Ground and silhouettes, from the farthest to the nearest. */
  far: string
  near: string
  /** The one thing that should catch the eye. */
  accent: string
}

/**
 * In each set the sky grows lighter towards the horizon and `near` is the darkest colour. Motifs
 * count on it: they mix towards `sky[2]` to lighten and towards `near` to darken. `satisfies`
 * checks every set but keeps the exact keys for `Palette`.
 */
export const colours = {
  dusk: {
    sky: ['#1d1b4b', '#8a3f80', '#ffa271'],
    light: '#ffe6b8',
    far: '#7a4182',
    near: '#150e2b',
    accent: '#ff5d5d',
  },
  ember: {
    sky: ['#2b0b12', '#b02c1e', '#ff9a35'],
    light: '#ffe79a',
    far: '#8a231e',
    near: '#190607',
    accent: '#ffcf4a',
  },
  ocean: {
    sky: ['#06283d', '#1f7390', '#b4e4dd'],
    light: '#fff6d6',
    far: '#2b7d95',
    near: '#041d2b',
    accent: '#ff7a59',
  },
  pine: {
    sky: ['#0f302c', '#43836a', '#efe8b8'],
    light: '#fff8d2',
    far: '#568f74',
    near: '#081c1b',
    accent: '#f2a541',
  },
  neon: {
    sky: ['#110a38', '#6d20b4', '#ff52a5'],
    light: '#9ffbff',
    far: '#501d96',
    near: '#090520',
    accent: '#00e5d0',
  },
  sand: {
    sky: ['#c4683a', '#eda95f', '#fde7ba'],
    light: '#fffaea',
    far: '#cc814c',
    near: '#42201a',
    accent: '#1f6b78',
  },
  ice: {
    sky: ['#4d82ae', '#b3d4e5', '#f5fafc'],
    light: '#ffffff',
    far: '#8db5cf',
    near: '#17334d',
    accent: '#e8502f',
  },
  rose: {
    sky: ['#55275c', '#db6d8c', '#ffd8c8'],
    light: '#fff3e4',
    far: '#ad5580',
    near: '#2a1030',
    accent: '#ffb347',
  },
  noir: {
    sky: ['#0b0d12', '#2e3541', '#a3a9b0'],
    light: '#f5f1e6',
    far: '#414956',
    near: '#06070a',
    accent: '#e0263f',
  },
  citrus: {
    sky: ['#f2a71b', '#ffd257', '#fff4c9'],
    light: '#fffdf2',
    far: '#f08a2c',
    near: '#123a3a',
    accent: '#e4402e',
  },
  violet: {
    sky: ['#15113d', '#4d41a4', '#c0a6f4'],
    light: '#fff3cd',
    far: '#6152b6',
    near: '#0c0928',
    accent: '#ff9ebb',
  },
  mint: {
    sky: ['#0d5658', '#5fc4aa', '#ebf9dc'],
    light: '#fffce4',
    far: '#43a393',
    near: '#083134',
    accent: '#ff6b5e',
  },
} as const satisfies Record<string, Colours>

export type Palette = keyof typeof colours
export const palettes = Object.keys(colours) as Palette[]

/**
 * '#1d1b4b' gives 29, 27 and 75. A short form such as '#fff' would end in NaN, since nothing is
 * left to read at 5.
 */
const channels = (colour: string) => [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16))

/** `part` 0 gives `from`, 1 gives `to`. */
export function mix(from: string, to: string, part: number): string {
  const target = channels(to)
  // Black to white at 0.5 gives 127.5, rounded to 128, hence '#808080'. `part` is not limited:
  // outside 0 to 1 a channel can leave 0 to 255, and the result is no longer a colour.
  const mixed = channels(from).map((value, i) => Math.round(value + (target[i]! - value) * part))
  return `#${mixed.map((value) => value.toString(16).padStart(2, '0')).join('')}`
}

/** Whether white letters can be read on it. */
export function isDark(colour: string): boolean {
  const [red, green, blue] = channels(colour)
  // The weights add up to 1, so the sum runs from 0 to 255. '#ff5d5d' comes to about 142 and
  // counts as dark, '#ffcf4a' to about 207 and does not.
  return red! * 0.3 + green! * 0.59 + blue! * 0.11 < 150
}
