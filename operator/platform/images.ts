/** Posters and banners, drawn for each title. */
import { drawBanner, drawCover } from '../artwork'
import { categories, uncategorisedFilms } from '../catalogue/categories'
import { hugeLibraryFilm } from '../catalogue/huge-library'
import type { Work } from '../catalogue/works'
import { articleId, artOf, packId, seasonId, seriesId } from '../catalogue/works'
import { bytes } from '../http/answer'
import type { Route } from '../http/router'
import { route } from '../http/router'
import { refusal } from './refusals'

/** The line under the title, by the id of each article. */
const works = new Map<string, { work: Work | undefined; tagline?: string }>()
for (const { films, packs, series } of categories) {
  for (const film of [...films, ...uncategorisedFilms, ...packs.flatMap((pack) => pack.films)]) {
    works.set(articleId(film), { work: film })
  }
  for (const pack of packs) works.set(packId(pack), { work: pack, tagline: 'Les deux films' })
  for (const each of series) {
    works.set(seriesId(each), { work: each, tagline: 'La série' })
    for (const season of each.seasons) {
      works.set(seasonId(each, season), { work: each, tagline: season.title })
      for (const film of season.episodes) works.set(articleId(film), { work: film, tagline: each.title })
    }
  }
}

export function images(): Route[] {
  return [
    route('GET', '/images/:kind/:file', (_call, { kind, file }) => {
      const id = file.replace(/\.svg$/, '')
      const { work, tagline } = works.get(id) ?? { work: hugeLibraryFilm(Number(id.slice(1))) }
      const draw = { covers: drawCover, banners: drawBanner }[kind]
      if (!work || !draw) throw refusal('notFound', `no image ${kind}/${file}`)
      const seed = [...id].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 100_003, 7)
      return bytes(Buffer.from(draw(artOf(work, seed, tagline))), 'image/svg+xml', {
        'Cache-Control': 'max-age=3600',
      })
    }),
  ]
}
