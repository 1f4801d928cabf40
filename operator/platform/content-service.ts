/** The content service: account, registration, catalogues, titles and error log. */
import type { Account } from '../accounts/accounts'
import { allSeries } from '../catalogue/series'
import type { Shelf } from '../catalogue/customer-library'
import { customerLibrary } from '../catalogue/customer-library'
import { PlatformItems } from '../catalogue/platform-items'
import { articleId, packId, seasonId, seriesId, videoId } from '../catalogue/works'
import type { Answer } from '../http/answer'
import { json, nothing } from '../http/answer'
import type { Call } from '../http/call'
import { jsonObject } from '../http/call'
import type { Route } from '../http/router'
import { route } from '../http/router'
import type { Operator } from '../operator'
import { customerOf, servedCustomerOf, statusOf } from './customer'
import { refusal } from './refusals'

/** Each application has its catalogues; the application takes the one for all audiences. */
const catalogues: Readonly<Record<string, readonly { id: string; advisory: string }[]>> = {
  PCAPP: [
    { id: 'C0', advisory: 'ADULT' },
    { id: 'C1', advisory: 'ALLPUBLIC' },
  ],
  PCDOM: [{ id: 'C2', advisory: 'ALLPUBLIC' }],
}

/**
 * Builds the routes around one shared `operator`; the handlers keep nothing themselves and read
 * its memory and scenarios at each request. Those that deal with a customer's titles start with
 * `servedCustomerOf`, while account, network, registration and error log ask only for a valid
 * token.
 */
export function contentService(operator: Operator): Route[] {
  const base = '/cadmo/v12'
  const own = `${base}/auth/accountToken/applications/:application` as const
  const catalogue = `${own}/my-videos/catalogs/:catalogue` as const

  /** What the customer has, once his request has been found in order. */
  const shelvesFor = (call: Call, place: { application: string; catalogue: string; category?: string }) => {
    // The order decides which refusal the application sees: first the token, the account's status
    // and the country, then the application, and the catalogue last. Another application's name is
    // thus a wrong parameter, not a missing catalogue.
    const account = servedCustomerOf(operator, call)
    expectApplication(account, place.application)
    if (!catalogues[account.application]?.some(({ id }) => id === place.catalogue)) {
      throw refusal('notFound', `${account.application} has no catalogue ${place.catalogue}`)
    }
    return { account, shelves: customerLibrary(account, operator.memory, operator.scenarios, place.category) }
  }
  // Made anew for each request, so that the links follow the operator's present address. The flag
  // is true where a single title or season is asked for and false for lists.
  const listed = () => new PlatformItems(operator.address(), false)
  const detailed = () => new PlatformItems(operator.address(), true)

  return [
    route('GET', `${base}/about`, () => json({ name: 'Cadmo', version: 'v12' })),

    route('GET', `${base}/auth/accountToken`, (call) => {
      // `customerOf` rather than `servedCustomerOf`: a customer without a terminal or with a
      // closed account must still be able to read his status here instead of being refused.
      const account = customerOf(operator, call)
      if (call.address.searchParams.get('applicationFamily') !== 'PC12') {
        throw refusal('wrongParameter', 'applicationFamily must be PC12')
      }
      const { displayName, email, householdId, application } = account
      return json({
        displayName,
        email,
        householdId,
        application,
        accountStatus: statusOf(operator, account),
      })
    }),

    route('GET', `${base}/auth/accountToken/network-info`, (call) =>
      json({ inAllowedCountry: customerOf(operator, call).inAllowedCountry }),
    ),

    route('POST', `${base}/users`, (call) => register(operator, call)),

    route('GET', `${base}/applications/:application/catalogs`, (_call, { application }) => {
      // The only customer-independent list: it is answered without a token.
      const list = catalogues[application]
      if (!list) throw refusal('notFound', `there is no application ${application}`)
      return json(list)
    }),

    route('GET', catalogue, (call, place) => {
      const { account, shelves } = shelvesFor(call, place)
      // Shelves without a category are left out here and by the category route, yet their titles
      // do appear under `/articles`.
      const filled = shelves.filter((shelf) => shelf.category)
      if (!filled.length) return json({ nature: 'EMPTY' })
      if (account.catalogue === 'SIMPLE') {
        // All shelves run together into one list. `shelfItems` joins the seasons of a series
        // within one shelf only, so a series with seasons on two shelves would be listed twice.
        const items = filled.flatMap((shelf) => shelfItems(shelf, listed()))
        return json({
          nature: 'SIMPLE',
          id: 'K9',
          title: 'Mes vidéos',
          nbArticles: items.length,
          articles: { items },
        })
      }
      return json({ nature: 'COMPOSITE', categories: filled.map((shelf) => categoryEntry(shelf)) })
    }),

    route('GET', `${catalogue}/categories/:category`, (call, place) => {
      // `shelvesFor` hands the category on to `customerLibrary`, so the first shelf is the one
      // asked for. An empty result ends in the same refusal as a shelf without a category.
      const [shelf] = shelvesFor(call, place).shelves
      if (!shelf?.category) throw refusal('notFound', `nothing in category ${place.category}`)
      const items = shelfItems(shelf, listed())
      return json({ name: shelf.category.title, nbArticles: items.length, articles: { items } })
    }),

    route('GET', `${catalogue}/articles`, (call, place) => {
      const items = listed()
      // Here each season is an entry of its own, unlike in `shelfItems`, which gathers them under
      // their series.
      return json(
        shelvesFor(call, place).shelves.flatMap((shelf) => [
          ...shelf.films.map((film) => items.film(film)),
          ...shelf.packs.map((pack) => items.pack(pack)),
          ...shelf.seasons.map((season) => items.season(season)),
        ]),
      )
    }),

    route('GET', `${catalogue}/articles/:id`, (call, place) => {
      const { shelves } = shelvesFor(call, place)
      return json(ownedItem(shelves, place.id, detailed()) ?? notFound(place.id))
    }),

    route('GET', `${base}/applications/:application/seasons/:id`, (call, { application, id }) => {
      // Searches the whole catalogue, not the customer's orders, so seasons he has not bought are
      // found too. One that is not `browsable` is refused just like an unknown id.
      expectApplication(servedCustomerOf(operator, call), application)
      for (const series of allSeries) {
        const season = series.seasons.find((each) => seasonId(series, each) === id)
        if (season?.browsable) return json(detailed().unorderedSeason(series, season))
      }
      return notFound(id)
    }),

    route('POST', `${own}/logs/errors`, (call, { application }) => {
      // A customer who is not served may still report errors, hence `customerOf`.
      expectApplication(customerOf(operator, call), application)
      // `code` is not checked: the record of a refusal without a code has none either.
      if (jsonObject(call).origin !== 'WNX') throw refusal('wrongParameter', 'not an error record')
      return nothing()
    }),
  ]
}

/**
 * Throws and so never returns, which lets it stand behind `??` where an item is expected.
 */
function notFound(id: string): never {
  throw refusal('notFound', `there is no article ${id}`)
}

function expectApplication(account: Account, application: string): void {
  if (application !== account.application) {
    throw refusal(
      'wrongParameter',
      `${account.displayName} belongs to ${account.application}, not ${application}`,
    )
  }
}

/** Registers the customer's first terminal. */
function register(operator: Operator, call: Call): Answer {
  const account = customerOf(operator, call)
  const { terminalModel, uniqueId } = jsonObject(call)
  // The terminal's id must end with a hyphen and the household's id, the same rule that
  // `downloadInformation` applies to `terminalId`. For a household `H1`, `abc-H1` passes and
  // `abcH1` does not.
  if (
    terminalModel !== 'PC_WIN' ||
    typeof uniqueId !== 'string' ||
    !uniqueId.endsWith(`-${account.householdId}`)
  ) {
    throw refusal('wrongParameter', `not a terminal of ${account.householdId}`)
  }
  if (account.registrationRefused)
    throw refusal('registrationRefused', 'no further terminal for this household')
  // Registering again succeeds without a second entry and without writing the memory once more.
  // `statusOf` reads this list, so the account counts as registered from the next request on.
  if (!operator.memory.data.registered.includes(account.householdId)) {
    operator.memory.change(({ registered }) => registered.push(account.householdId))
  }
  return nothing()
}

/**
 * Sums up a shelf for the composite catalogue. The count follows `shelfItems`: two films, a pack
 * and three seasons of one series make 4, the same number that the category route then gives.
 */
function categoryEntry({ category, films, packs, seasons }: Shelf) {
  const works = [...films.map(({ film }) => film), ...packs.map(({ pack }) => pack)]
  const series = [...new Set(seasons.map((season) => season.series))]
  // The order matters because only the first eight stay: packs, then series, then films.
  // Duplicates go before the cut, so they take no place from others.
  const highlights = [
    ...packs.map(({ pack }) => packId(pack)),
    ...series.map((each) => seriesId(each)),
    ...films.map(({ film }) => videoId(film)),
  ]
  return {
    id: category?.id,
    title: category?.title,
    nbArticles: films.length + packs.length + series.length,
    superGenres: [...new Set([...works, ...series].flatMap((work) => work.superGenres ?? []))],
    highlights: { items: [...new Set(highlights)].slice(0, 8).map((id) => ({ id })) },
  }
}

/** A category lists a series once, whatever the number of its seasons. */
function shelfItems({ films, packs, seasons }: Shelf, items: PlatformItems) {
  const series = [...new Set(seasons.map((season) => season.series))]
  return [
    ...films.map((film) => items.film(film)),
    ...packs.map((pack) => items.pack(pack)),
    ...series.map((each) =>
      items.series(
        each,
        seasons.filter((season) => season.series === each),
      ),
    ),
  ]
}

/** One title with its texts, by the id of its article or of its video. */
function ownedItem(shelves: readonly Shelf[], id: string, items: PlatformItems) {
  // Films inside packs count as well, so each can be opened by its own id and not only through its
  // pack.
  const films = shelves.flatMap((shelf) => [...shelf.films, ...shelf.packs.flatMap((pack) => pack.films)])
  const film = films.find((each) => [articleId(each.film), videoId(each.film)].includes(id))
  if (film) return items.film(film)
  const pack = shelves.flatMap((shelf) => shelf.packs).find((each) => packId(each.pack) === id)
  if (pack) return items.pack(pack)

  const seasons = shelves.flatMap((shelf) => shelf.seasons)
  // An episode is found through its season and handed over together with it, since `items.episode`
  // needs both.
  for (const each of seasons) {
    if (seasonId(each.series, each.season) === id) return items.season(each)
    const episode = each.episodes.find(({ film }) => [articleId(film), videoId(film)].includes(id))
    if (episode) return items.episode(each, episode.film)
  }
  // A series' id comes last and gathers its seasons from all shelves. With none, the result is
  // undefined, which the caller turns into a refusal.
  const ofSeries = seasons.filter((each) => seriesId(each.series) === id)
  return ofSeries[0] && items.series(ofSeries[0].series, ofSeries)
}
