/** Film posters of our own, drawn as SVG texts. Serve them as `image/svg+xml`. */
export const motifs = [
  'mountain',
  'lighthouse',
  'city',
  'forest',
  'road',
  'dunes',
  'planet',
  'wave',
  'eye',
  'spiral',
  'balloon',
  'train',
  'house',
  'keyhole',
  'shapes',
  'moon',
] as const
export type Motif = (typeof motifs)[number]

export const palettes = [
  'dusk',
  'ember',
  'ocean',
  'pine',
  'neon',
  'sand',
  'ice',
  'rose',
  'noir',
  'citrus',
  'violet',
  'mint',
] as const
export type Palette = (typeof palettes)[number]

export interface Art {
  title: string
  motif: Motif
  palette: Palette
  /** Any whole number: the same description gives the same picture, another seed another arrangement. */
  seed: number
  /** Small line above or below the title, for instance a tag line or "Saison 2". */
  tagline?: string
  /** Names of the people who made it, most important first. */
  credits?: readonly string[]
}

/** Portrait poster, 600 by 900. */
export function drawCover(art: Art): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 900" data-seed="${art.seed}"/>`
}

/** Wide picture, 1600 by 900, with the title at the left. */
export function drawBanner(art: Art): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1600 900" data-seed="${art.seed}"/>`
}
