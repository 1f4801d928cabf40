/** Every film, series, season and pack of the operator by its id. */
import { categories, uncategorisedFilms } from './categories'
import { hugeLibraryFilm } from './huge-library'
import type { Film, Work } from './works'
import { articleId, packId, seasonId, seriesId } from './works'

interface Found {
  work: Work
  /** Stands under the title on its poster. */
  tagline?: string
}

const films = new Map<number, Film>()
const works = new Map<string, Found>()

function add(film: Film, tagline?: string): void {
  films.set(film.number, film)
  works.set(articleId(film), { work: film, tagline })
}

uncategorisedFilms.forEach((film) => add(film))
for (const category of categories) {
  category.films.forEach((film) => add(film))
  for (const pack of category.packs) {
    works.set(packId(pack), { work: pack, tagline: 'Les deux films' })
    pack.films.forEach((film) => add(film))
  }
  for (const series of category.series) {
    works.set(seriesId(series), { work: series, tagline: 'La série' })
    for (const season of series.seasons) {
      works.set(seasonId(series, season), { work: series, tagline: season.title })
      season.episodes.forEach((film) => add(film, series.title))
    }
  }
}

/** A film or an episode. */
export function findFilm(number: number): Film | undefined {
  return films.get(number) ?? hugeLibraryFilm(number)
}

export function findWork(id: string): Found | undefined {
  const film = id.startsWith('A') ? hugeLibraryFilm(Number(id.slice(1))) : undefined
  return film ? { work: film } : works.get(id)
}

/** Every work but those of the huge library, each with a title that tells it apart. */
export function listWorks(): { id: string; title: string }[] {
  return [...works]
    .map(([id, { work, tagline }]) => ({ id, title: tagline ? `${work.title} – ${tagline}` : work.title }))
    .sort((a, b) => a.id.localeCompare(b.id, 'fr', { numeric: true }))
}
