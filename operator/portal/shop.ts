/** The operator's shop on the web, where the application sends those who want more to watch. */
import { categories } from '../catalogue/categories'
import { allSeries } from '../catalogue/series'
import type { Season, Series, Work } from '../catalogue/works'
import { articleId, packId, seasonId, seriesId, videoId } from '../catalogue/works'
import type { Answer } from '../http/answer'
import type { Markup } from '../http/markup'
import { markup } from '../http/markup'
import type { Route } from '../http/router'
import { route } from '../http/router'
import { refusal } from '../platform/refusals'
import { page } from './page'

/**
 * Both season addresses end in `seasonPage`; the longer one also passes the episode to mark. Pages
 * are built at each request, from the catalogue as it then is.
 */
export function shop(): Route[] {
  return [
    route('GET', '/portal/?', () => page('À l’affiche', markup`${categories.map(shelf)}`)),
    route('GET', '/portal/serie/:season', (_call, { season }) => seasonPage(season)),
    route('GET', '/portal/serie/:season/titre/episode/:episode/episode', (_call, { season, episode }) =>
      seasonPage(season, episode),
    ),
  ]
}

/**
 * Only series hand links to `poster`, one for each season; packs and films leave its list empty.
 */
function shelf({ title, films, packs, series }: (typeof categories)[number]): Markup {
  return markup`
    <h2>${title}</h2>
    <section>
      ${packs.map((pack) => poster(packId(pack), pack))}
      ${series.map((each) =>
        poster(
          seriesId(each),
          each,
          each.seasons.map((season) => seasonLink(each, season)),
        ),
      )}
      ${films.map((film) => poster(articleId(film), film))}
    </section>`
}

/**
 * The space before the link keeps the links of neighbouring seasons apart. The address carries
 * `seasonId`, the same value that `seasonPage` searches for.
 */
const seasonLink = (series: Series, season: Season) =>
  markup` <a href="/portal/serie/${seasonId(series, season)}">${season.title}</a>`

function poster(id: string, work: Work, links: Markup[] = []): Markup {
  return markup`
    <article>
      <img src="/images/covers/${id}.jpg" alt="" loading="lazy" />
      <h3>${work.title}</h3>
      <small>${work.genres.join(', ')} · ${work.date.slice(0, 4)}</small>
      <p>${work.synopsis}</p>
      ${links}
    </article>`
}

/** A season with its episodes; the one that the application asked for is marked. */
function seasonPage(id: string, chosen?: string): Answer {
  // The address names no series, so each one is searched until a season has this id.
  for (const series of allSeries) {
    const season = series.seasons.find((each) => seasonId(series, each) === id)
    if (!season) continue
    // Without a chosen episode, or with one that is not of this season, no item is marked and the
    // page is still shown. An episode without minutes leaves its line empty instead of showing a
    // bare "min".
    const episodes = season.episodes.map(
      (film) => markup`
        <li${videoId(film) === chosen ? markup` class="chosen"` : ''}>
          <h3>${film.title}</h3>
          <small>${film.minutes ? `${film.minutes} min` : ''}</small>
          <p>${film.synopsis}</p>
        </li>`,
    )
    // The season's title follows a comma, hence the lower case: "Saison 2" becomes "…, saison 2".
    return page(
      `${series.title}, ${season.title.toLowerCase()}`,
      markup`
        <div class="season">
          <img src="/images/covers/${id}.jpg" alt="" />
          <div>
            <p>${series.summary}</p>
            <ol>${episodes}</ol>
          </div>
        </div>`,
    )
  }
  // Reached only when no series has the season; the answer is then a 404 with code 60, and the id
  // stands in the journal.
  throw refusal('notFound', `no season ${id}`)
}
