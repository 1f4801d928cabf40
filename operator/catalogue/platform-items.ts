/** Titles in the form that the content service gives them. Lists leave the texts out; a title's own answer has them. */
import { typeset } from '../typography'
import type { OwnedFilm, OwnedPack, OwnedSeason } from './customer-library'
import type { LiveOrder } from './orders'
import type { Film, Season, Series, Work } from './works'
import { articleId, packId, seasonId, seriesId, videoId } from './works'

export class PlatformItems {
  /** `operator` is the base of absolute addresses; with `detailed` the items have their texts. */
  constructor(
    private readonly operator: string,
    private readonly detailed: boolean,
  ) {}

  film({ film, order }: OwnedFilm) {
    return {
      ...this.#unorderedFilm(film, 'MOVIE'),
      orderInfo: { ...orderInfo(order), videoId: videoId(film) },
    }
  }

  pack({ pack, order, films }: OwnedPack) {
    return {
      id: packId(pack),
      type: 'PACKAGE',
      ...this.#work(pack, packId(pack)),
      orderInfo: orderInfo(order),
      videos: films.map((film) => this.film(film)),
    }
  }

  /** A series as a category lists it, with all the seasons that the customer ordered. */
  series(series: Series, ordered: readonly OwnedSeason[]) {
    return {
      id: seriesId(series),
      type: 'SERIES',
      ...this.#work(series, seriesId(series)),
      seasons: ordered.map(({ season }) => ({ id: seasonId(series, season) })),
      orderInfo: ordered[0] && orderInfo(ordered[0].order),
    }
  }

  /** The season's own answer has all its episodes, a list those that were ordered. */
  season(owned: OwnedSeason) {
    const { series, season, order, episodes } = owned
    return {
      ...this.unorderedSeason(series, season),
      // The platform calls a season's ticket `id`, and a film's `ticketId`.
      orderInfo: { id: order.ticketId, orderedDate: order.orderedDate },
      episodes: (this.detailed ? season.episodes : episodes.map(({ film }) => film)).map((film) =>
        this.episode(owned, film),
      ),
    }
  }

  episode({ series, season, episodes }: OwnedSeason, film: Film) {
    const owned = episodes.find((each) => each.film === film)
    return { ...this.#unorderedEpisode(series, season, film), orderInfo: owned && orderInfo(owned.order) }
  }

  unorderedSeason(series: Series, season: Season) {
    const id = seasonId(series, season)
    return {
      id,
      type: 'SEASON',
      ...this.#work({ ...series, title: season.title }, id),
      seriesInfo: {
        id: seriesId(series),
        seasonNumber: season.number,
        seasonInfo: series.seasons.map((each) => ({
          id: seasonId(series, each),
          title: each.title,
          seasonNumber: each.number,
          browsable: each.browsable,
        })),
      },
      episodes: season.episodes.map((film) => this.#unorderedEpisode(series, season, film)),
    }
  }

  #unorderedEpisode(series: Series, season: Season, film: Film) {
    return {
      ...this.#unorderedFilm(film, 'EPISODE'),
      // An episode's id is that of its video, by which the application finds it in its season.
      id: videoId(film),
      seasonInfo: {
        id: seasonId(series, season),
        episodeNumber: season.episodes.indexOf(film) + 1,
        browsable: season.browsable,
      },
    }
  }

  #unorderedFilm(film: Film, videoType: 'MOVIE' | 'EPISODE') {
    const id = articleId(film)
    return { id, type: 'VIDEO', videoType, ...this.#work(film, id), duration: film.minutes ?? undefined }
  }

  #work(work: Work, id: string) {
    const cover = { format: 'COVER', url: `/covers/${id}.jpg` }
    const banner = { format: 'BANNER_1', url: `${this.operator}/images/banners/${id}.jpg` }
    // Older titles have their poster in a list of its own, with a path of another form.
    const old = work.date < '2022'
    return {
      title: work.title,
      images: old ? [banner] : [cover, banner],
      covers: old ? [{ ...cover, url: `.${cover.url}` }] : undefined,
      genres: work.genres,
      superGenres: work.superGenres,
      csa: work.csa,
      productionDate: work.date.length > 4 ? work.date : undefined,
      productionYear: work.date.slice(0, 4),
      productionCountries: work.countries,
      directors: work.directors.map(person),
      actors: Object.entries(work.cast).map(([name, character]) => ({ ...person(name), character })),
      ...(this.detailed && {
        synopsis: typeset(work.synopsis),
        longSummary: typeset(work.summary) || undefined,
      }),
    }
  }
}

function person(name: string): { firstName: string; lastName: string } {
  const [firstName = '', ...lastName] = name.split(' ')
  return { firstName, lastName: lastName.join(' ') }
}

function orderInfo({ ticketId, orderedDate, maxWatchingDate, quality, usage, gift, terminals }: LiveOrder) {
  return {
    ticketId,
    playId: ticketId.replace('T', 'P'),
    orderedDate,
    quality,
    maxWatchingDate,
    usage,
    type: gift ? 'GIFT' : 'ORDER',
    giftId: gift ? ticketId.replace('T', 'G') : undefined,
    eligibleTerminalModels: terminals ?? ['PC_WIN', 'STB'],
  }
}
