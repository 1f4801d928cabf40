/** What the platform knows of films, series and packs. All of them, and everybody in them, are made up. */
import type { Art, Motif, Palette } from '../artwork'

export interface Work {
  title: string
  genres: readonly string[]
  /** Broad genres for the filters; the platform does not give them for every title. */
  superGenres?: readonly string[]
  /** Level of the age rating: 1 all, 2 from 10, 3 from 12, 4 from 16, 5 from 18. */
  csa: number
  /** YYYY-MM-DD, or the year alone. */
  date: string
  /** Three capitals each. */
  countries: readonly string[]
  directors: readonly string[]
  /** Who plays whom. */
  cast: Readonly<Record<string, string>>
  /** One or two sentences. */
  synopsis: string
  /** The longer text of the title's own page. */
  summary: string
  picture: readonly [Motif, Palette]
}

/** A film or an episode. The number makes its ids: `A7` is the article, `V7` the video, `M1007` the media. */
export interface Film extends Work {
  number: number
  /** Null when the platform does not give it. */
  minutes: number | null
}

export interface Season {
  number: number
  title: string
  /** Can still be ordered. */
  browsable: boolean
  episodes: readonly Film[]
}

export interface Series extends Work {
  number: number
  seasons: readonly Season[]
}

export interface Pack extends Work {
  number: number
  films: readonly Film[]
}

export const articleId = (film: Film) => `A${film.number}`
export const videoId = (film: Film) => `V${film.number}`
export const packId = (pack: Pack) => `PK${pack.number}`
export const seriesId = (series: Series) => `SE${series.number}`
export const seasonId = (series: Series, season: Season) => `S${series.number}${season.number}`

export function artOf(work: Work, seed: number, tagline?: string): Art {
  const [motif, palette] = work.picture
  return {
    title: work.title,
    motif,
    palette,
    seed,
    tagline,
    credits: [...work.directors, ...Object.keys(work.cast)],
  }
}
