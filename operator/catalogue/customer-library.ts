/** What one customer has: his orders joined with the titles they are for. */
import type { Account } from '../accounts/accounts'
import type { Scenarios } from '../control/scenarios'
import type { Memory } from '../memory'
import type { Category } from './categories'
import { categories, uncategorisedFilms } from './categories'
import { hugeLibrary } from './huge-library'
import type { LiveOrder, Order } from './orders'
import { libraries, liveOrder } from './orders'
import type { Film, Pack, Season, Series } from './works'
import { articleId, packId, seasonId, seriesId, videoId } from './works'

export interface OwnedFilm {
  film: Film
  order: LiveOrder
}
export interface OwnedPack {
  pack: Pack
  order: LiveOrder
  films: readonly OwnedFilm[]
}
export interface OwnedSeason {
  series: Series
  season: Season
  order: LiveOrder
  episodes: readonly OwnedFilm[]
}

/** What he has of one category, or of none. */
export interface Shelf {
  category: Category | null
  films: readonly OwnedFilm[]
  packs: readonly OwnedPack[]
  seasons: readonly OwnedSeason[]
}

/** Everything, or what he has of the category `only`. */
export function customerLibrary(
  account: Account,
  memory: Memory,
  scenarios: Scenarios,
  only?: string,
): Shelf[] {
  const { withdrawn, hugeLibrary: size } = scenarios.now
  const huge = account.library === 'huge'

  const ordersOf = (article: string): LiveOrder[] => {
    if (withdrawn.includes(article)) return []
    const orders: readonly Order[] = huge
      ? [{ article, usage: 'SELL', quality: 'HD', age: 100 }]
      : libraries[account.library].filter((order) => order.article === article)
    return orders
      .map((order) => liveOrder(memory, account.householdId, order))
      .filter(({ maxWatchingDate = Infinity }) => maxWatchingDate > Date.now())
  }

  const offered = (films: readonly Film[]) => films.filter((film) => !withdrawn.includes(articleId(film)))

  const shelf = (category: Category | null, films: readonly Film[]): Shelf => ({
    category,
    films: offered(films).flatMap((film) => [
      ...ordersOf(articleId(film)).map((order) => ({ film, order })),
      // A film that was ordered in a pack is also listed alone.
      ...(category?.packs ?? [])
        .filter((pack) => pack.films.includes(film))
        .flatMap((pack) => ordersOf(packId(pack)).map((order) => partOf(order, film))),
    ]),
    packs: (category?.packs ?? []).flatMap((pack) =>
      ordersOf(packId(pack)).map((order) => ({
        pack,
        order,
        films: offered(pack.films).map((film) => partOf(order, film)),
      })),
    ),
    seasons: (category?.series ?? [])
      .filter((series) => !withdrawn.includes(seriesId(series)))
      .flatMap((series) =>
        series.seasons.flatMap((season) => {
          // Some of its episodes can be bought and others rented: it is one season all the same.
          const orders = ordersOf(seasonId(series, season))
          const episodes = orders.flatMap((order) =>
            offered(season.episodes)
              .filter((film) => order.episodes?.includes(season.episodes.indexOf(film) + 1) ?? true)
              .map((film) => partOf(order, film)),
          )
          return orders[0] ? [{ series, season, order: orders[0], episodes }] : []
        }),
      ),
  })

  const shelves = (huge ? hugeLibrary(size) : categories)
    .filter(({ id }) => only === undefined || id === only)
    .map((category) => shelf(category, category.films))
  if (!huge && !only) shelves.push(shelf(null, uncategorisedFilms))
  return shelves.filter(({ films, packs, seasons }) => films.length + packs.length + seasons.length > 0)
}

/** Each film of a pack and each episode of a season has a ticket of its own. */
function partOf(order: LiveOrder, film: Film): OwnedFilm {
  return { film, order: { ...order, article: articleId(film), ticketId: `${order.ticketId}-${film.number}` } }
}

/** Every order by which the customer may watch a video. */
export function ordersOfVideo(shelves: readonly Shelf[], id: string): OwnedFilm[] {
  return shelves
    .flatMap(({ films, packs, seasons }) => [
      ...films,
      ...packs.flatMap((pack) => pack.films),
      ...seasons.flatMap((season) => season.episodes),
    ])
    .filter(({ film }) => videoId(film) === id)
}
