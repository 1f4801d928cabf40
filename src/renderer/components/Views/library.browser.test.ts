/** The library's screens in their frame, as the window's routes show them. */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { CommercializationUsage, ContentFilterType, CsaLevel, OfflineStatus, VideoType } from '@/constants'
import { Events } from '@/renderer/events'
import { Category } from '@/renderer/model/contents/Category'
import { type AnyContent, ContentStore } from '@/renderer/model/contents/ContentStore'
import { Pack } from '@/renderer/model/contents/Pack'
import { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import { Video } from '@/renderer/model/contents/Video'
import { guardRoutes } from '@/renderer/router'
import { routeTable } from '@/renderer/router/route-table'
import type { ActionsOf } from '@/renderer/store/tables'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { expectLines } from '@/testing/expected-lines'
import { createLibraryStore } from '@/renderer/testing/library-store'
import { show } from '@/renderer/testing/show'
import { bus } from '@/renderer/utils/bus'
import MainView from './MainView/MainView.vue'

/** A desktop shell without a menu. */
const nothing = () => undefined
// Set once, while the file loads, and shared by all its tests. `call` answers with a promise, the
// others at once.
vi.stubGlobal('shell', { call: async () => undefined, callSync: nothing, sendSync: nothing, send: nothing })

/**
 * The title also serves as the id, so titles must differ within a library. `H1` is the household
 * whose titles count as the user's own, and `fields` comes last so that a test can override any
 * default.
 */
function film(title: string, fields: Partial<Video> = {}): Video {
  return Object.assign(new Video(title, title, '', title, title), {
    householdId: 'H1',
    categoryId: 'K',
    videoType: VideoType.Movie,
    commercializationUsage: CommercializationUsage.Sell,
    ...fields,
  })
}

const films = (count: number, name = 'Film') =>
  Array.from({ length: count }, (_, index) => film(`${name} ${index}`))

/**
 * Builds the whole frame on a fresh store and an in-memory history. The guard is installed before
 * the first `push`, so it also decides about the opening path. `path` is a function because the
 * tests poll it after later navigations.
 */
async function open(path: string, contents: ContentStore, actions: Partial<ActionsOf<'Contents'>> = {}) {
  await page.viewport(1280, 800)
  const store = createLibraryStore(contents, actions)
  const router = createRouter({ history: createMemoryHistory(), routes: routeTable })
  guardRoutes(router, store)
  await router.push(path)
  const root = show(
    () => h(MainView),
    (app) => app.use(store).use(router),
  )
  root.style.height = '800px'
  return { store, router, path: () => router.currentRoute.value.path }
}

/** Finds a button by the beginning of its name, which a glyph can precede. */
const button = (name: string) => page.getByRole('button', { name: new RegExp(`^\\W*${name}`) })
const heading = (text: string) => page.getByRole('heading', { name: text, exact: true })

/**
 * Highlights are kept by id alone. A film belongs to a category through its own `categoryId`, so a
 * category without highlights can still have films.
 */
function library(videos: Video[], ...categories: [id: string, title: string, highlights: AnyContent[]][]) {
  const store = new ContentStore(videos)
  store.categories = categories.map(([id, title, highlights]) => {
    const category = new Category(id, title)
    for (const content of highlights) category.addHighlight(content.id)
    return category
  })
  return store
}

// Genre and audience add up: each takes one film away, from 13 to 12 and then to 11. The second
// heading would not drop further if one choice replaced the other.
test('a category is narrowed by audience, genre and the menu’s filter, and widened again', async () => {
  const videos = films(13)
  videos[0]!.superGenres = ['Drame']
  videos[1]!.superGenres = ['Comédie']
  videos[2]!.csa = CsaLevel.Csa16
  const contents = library(videos, ['K', 'Films', videos], ['L', 'Séries', []])
  contents.categories[0]!.superGenres = ['Comédie', 'Drame', 'Western']
  const { store } = await open('/home/videos/categories/K', contents)

  await expect.element(heading('Films (13)')).toBeVisible()
  await userEvent.click(button('Drame'))
  await expect.element(heading('Films (12/13)')).toBeVisible()
  await userEvent.click(button('Tout public'))
  await expect.element(heading('Films (11/13)')).toBeVisible()
  const all = button('Tous')
  await userEvent.click(all)
  // A second click on the choice that is already active must leave it on, not switch everything
  // off.
  await userEvent.click(all)
  await expect.element(all).toHaveAttribute('aria-pressed', 'true')
  await expect.element(heading('Films (13)')).toBeVisible()

  // All 13 films are purchases, so the rental filter leaves none. The button that carries the
  // filter's name then lifts it.
  await store.dispatch('Parameters/filterContent', { filter: ContentFilterType.RENT })
  await expect.element(page.getByText("Vous n'avez pas de contenus pour le filtre Location.")).toBeVisible()
  await userEvent.click(button('Location'))
  await expect.element(heading('Films (13)')).toBeVisible()
})

test('who has one category is in it at once; who has two finds each where he left the list', async () => {
  const videos = [...films(5), ...films(5, 'Conte').map((video) => Object.assign(video, { categoryId: 'L' }))]
  const { store, path } = await open('/home/videos', library(videos, ['K', 'Films', videos.slice(0, 5)]))
  await expect.poll(path).toBe('/home/videos/categories/K')
  // The lone category stands in for the list, so there is no list to go back to.
  await expect.element(page.getByRole('link', { name: 'Retour' })).not.toBeInTheDocument()

  const two = library(videos, ['K', 'Films', videos.slice(0, 5)], ['L', 'Jeunesse', videos.slice(5)])
  store.commit('Contents/setAllContents', two)
  await userEvent.click(page.getByRole('tab', { name: 'Mes vidéos' }))
  // Giving this button the focus scrolls it into view, which provides the position that must be
  // found again later.
  const showAll = button('Tout afficher : Jeunesse')
  ;(showAll.element() as HTMLElement).focus()
  const scrolled = () => document.querySelector('.view__container')!.scrollTop
  const left = scrolled()
  // Were the list still at its top, the last comparison would hold without anything having been
  // restored.
  expect(left).toBeGreaterThan(0)
  await userEvent.keyboard('{Enter}')
  await expect.element(heading('Jeunesse (5)')).toBeVisible()
  // Goes back by keyboard alone: Tab reaches the way back and Enter takes it.
  await userEvent.keyboard('{Tab}{Enter}')
  await expect.element(showAll).toHaveFocus()
  expect(scrolled()).toBe(left)
})

// Three reasons for an empty screen are told apart: the catalogue was not listed, the user is in a
// country that is not allowed, or it was listed and holds nothing of his. The film of household
// `H2` must not count as his in any of them.
test('without a catalogue the user finds the titles that are his, or is told why there are none', async () => {
  const others = film('Sapin', { householdId: 'H2' })
  const { store, path } = await open('/home/videos', library([others], ['K', 'Films', []]))
  await expect.element(page.getByText('Une erreur est survenue')).toBeVisible()
  const user = store.state.Authentication.currentUser!
  user.inAllowedCountry = false
  await expect.element(page.getByText('uniquement depuis l’Union Européenne')).toBeVisible()
  user.inAllowedCountry = true
  store.commit('Contents/setIsListed', true)
  await expect.element(page.getByText('Vous n’avez aucune vidéo.')).toBeVisible()
  // Unlike a lone category with films, one without any does not draw the user into it.
  expect(path()).toBe('/home/videos')

  // Neither category has highlights, so Corbeval is found by its `categoryId`. The count is 1 and
  // not 2 because Sapin belongs to another household, and the empty Jeunesse is left out.
  const own = library([others, film('Corbeval')], ['K', 'Films', []], ['L', 'Jeunesse', []])
  store.commit('Contents/setAllContents', own)
  await expect.element(heading('Films (1)')).toBeVisible()
  await expect.element(page.getByRole('group', { name: 'Corbeval' })).toBeVisible()
  await expect.element(heading('Jeunesse (0)')).not.toBeInTheDocument()
})

test('a title deep in a long list opens at its top, and is left for the same place, with the keyboard on it', async () => {
  const packs = Array.from({ length: 60 }, (_, index) => {
    const pack = Object.assign(new Pack(`P${index}`, `Coffret ${index}`), {
      categoryId: 'K',
      householdId: 'H1',
    })
    pack.synopsis = 'Deux films.'
    return pack
  })
  const contents = new ContentStore([], [], [], packs)
  contents.categories = library([], ['K', 'Films', []]).categories
  await open('/home/videos/categories/K', contents)
  // Looked up at each use, since a navigation may put another element in its place.
  const list = () => document.querySelector('.view__container')!
  await expect.element(heading('Films (60)')).toBeVisible()

  // A long list holds only the cards near what is in sight, so card 25 must be scrolled to before
  // it can be found.
  list().scrollTo(0, 2500)
  const card = page.getByRole('button', { name: 'Coffret 25', exact: true })
  await expect.element(card).toBeInTheDocument()
  await userEvent.keyboard('{Tab}')
  ;(card.element() as HTMLElement).focus()
  // Read after the focus is set, because focusing can itself move the list.
  const left = list().scrollTop
  await userEvent.keyboard('{Enter}')
  await expect.element(heading('Coffret 25')).toBeVisible()
  // The detail screen must not inherit the scroll position of the list it was opened from.
  expect(list().scrollTop).toBe(0)
  await userEvent.keyboard('{Tab}{Enter}')
  await expect.element(card).toHaveFocus()
  expect(list().scrollTop).toBe(left)
})

test('the downloads stand by category, also when a filter hides them or nobody is signed in', async () => {
  const offline = { status: OfflineStatus.Error }
  // None of these four values names a category of this library, so the four films are gathered
  // under one heading. The undefined one replaces the default `K` as well, because a spread copies
  // keys whose value is undefined.
  const elsewhere = ['DEFAULT_CATEGORY_ID', 'A category that is gone', '', undefined]
  const strays = elsewhere.map((categoryId, index) => film(`Brumeval ${index}`, { categoryId }))
  const videos = [film('Corbeval'), ...strays, film('Sapin')]
  // The last film, Sapin, gets no download status and so must be missing from both counts,
  // although it is in category `K`.
  for (const video of videos.slice(0, -1)) Object.assign(video.offline, offline)
  const { store } = await open('/offline', library(videos, ['K', 'Films', videos]))
  await expect.element(heading('Films (1)')).toBeVisible()
  await expect.element(heading('Non classées (4)')).toBeVisible()

  await store.dispatch('Parameters/filterContent', { filter: ContentFilterType.RENT })
  // The category stays with 0 of its 1 film, so the user can see that a filter hides something and
  // lift it there.
  await expect.element(heading('Films (0/1)')).toBeVisible()
  await userEvent.click(button('Désactiver filtre').first())
  await expect.element(heading('Films (1)')).toBeVisible()

  // Without a sign-in the way to the videos is barred, but the user's menu must still open so that
  // he can sign out.
  store.commit('Authentication/setOffline' as never, true as never)
  await expect.element(page.getByRole('tab', { name: 'Mes vidéos' })).toBeDisabled()
  await userEvent.click(page.getByText('Ana'))
  await expect.element(page.getByRole('menuitem', { name: 'Se déconnecter' })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument()

  store.commit('Contents/setAllContents', new ContentStore())
  await expect.element(page.getByText('pas encore téléchargé')).toHaveTextContent("l'onglet Mes vidéos pour")
  // The hint names the tab in either case, but it becomes a link only when the tab can be opened.
  const link = page.getByRole('link', { name: 'Mes vidéos' })
  await expect.element(link).not.toBeInTheDocument()
  store.commit('Authentication/setOffline' as never, false as never)
  await expect.element(link).toBeVisible()
})

test('the search box proposes titles to the arrow keys, and its results follow what is typed', async () => {
  const videos = ['Été au phare', 'Le phare', 'Phares éteints', 'Sapin'].map((title) => film(title))
  const { path } = await open('/offline', library(videos, ['K', 'Films', videos]))
  const box = page.getByRole('combobox')
  const options = page.getByRole('option')
  // Three letters are too few for proposals; the fourth brings them. They match inside a title and
  // without regard to case, in the library's order.
  await userEvent.type(box, 'pha')
  await expect.element(options.first()).not.toBeInTheDocument()
  await userEvent.type(box, 'r')
  await expect
    .poll(() => options.elements().map(({ textContent }) => textContent?.trim()))
    .toEqual(['Été au phare', 'Le phare', 'Phares éteints'])

  // The message takes the focus while proposals are open. The Enter that closes it must not also
  // start a search, so the path is checked afterwards.
  void MessageOverlayService.getInstance().warn({ content: 'Trop tard' })
  await expect.element(button('Fermer')).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(box).toHaveFocus()
  expect(path(), 'the key was pressed elsewhere').toBe('/offline')

  // Down, down, up, down moves through the first, second, first and second proposal, so Enter
  // takes 'Le phare'.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowUp}{ArrowDown}{Enter}')
  await expect.element(box).toHaveValue('Le phare')
  await expect.poll(path).toBe('/home')
  await expect.element(heading('Films (1/4)')).toBeVisible()
  // Accents and case are ignored: 'ete' is found in 'Été au phare' and in 'éteints', which makes 2
  // of 4.
  await userEvent.fill(box, 'ete')
  await expect.element(heading('Films (2/4)')).toBeVisible()

  // The frame is made lower so that two results overflow it. A browser clamps `scrollTop` where
  // there is nothing to scroll, which the check of 100 would reveal.
  document.getElementById('app')!.style.height = '400px'
  const list = document.querySelector('.view__container')!
  list.scrollTop = 100
  expect(list.scrollTop).toBe(100)
  await userEvent.fill(box, 'phare')
  await expect.poll(() => list.scrollTop).toBe(0)
  await userEvent.fill(box, 'xyz')
  await expect.element(page.getByText('Aucun contenu ne correspond à votre recherche.')).toBeVisible()
})

test('a series opens with the season ordered last, and keeps its record as long as an episode is here', async () => {
  expectLines('The details were not read')
  // The arrays are indexed by season number. Season 2 has the highest `orderedDate`, 9 against 5
  // for season 1, and so opens first; season 3 has 0, which means not ordered. Season 3 alone has
  // a synopsis, so its details count as known.
  const seasons = [1, 2, 3].map((seasonNumber) =>
    Object.assign(new Season(`S${seasonNumber}`, `La saison ${seasonNumber}`), {
      seasonNumber,
      parentId: 'SE',
      orderedDate: [0, 5, 9, 0][seasonNumber],
      synopsis: ['', '', '', 'As the record has it'][seasonNumber],
      householdId: 'H1',
    }),
  )
  const episode = film('Pilote', { videoType: VideoType.Episode, parentId: 'S2' })
  seasons[1]!.addVideo(episode)
  const contents = new ContentStore([episode], seasons, [new Serie('SE', 'Les Rives')])
  // Collects the requests to the store in their order, so one comparison at the end covers them
  // all.
  const asked: string[] = []
  const { store, router, path } = await open('/offline', contents, {
    // The platform does not answer.
    getSeasonMetadata: async (_, { season }) => {
      asked.push(season.id)
      throw new Error()
    },
    downloadSerieData: (_, { serie }) => void asked.push(`keep ${serie?.id}`),
    removeSerieData: (_, { serie }) => void asked.push(`remove ${serie?.id}`),
  })
  await router.push('/home/downloads/series/SE')
  await expect.element(heading('La saison 2')).toBeVisible()
  await expect.element(page.getByText('Pilote')).toBeVisible()
  await expect.element(page.getByRole('status')).toHaveTextContent("n'ont pas pu être récupérées")

  // Season 1 is missing: the user has ordered it, but its episodes are not here.
  await userEvent.click(button('Saison 2'))
  expect(
    page
      .getByRole('option')
      .elements()
      .map(({ textContent }) => textContent?.trim()),
  ).toEqual(['Saison 2', 'Saison 3'])
  // Season 3 was not ordered, so it is offered for sale. Its details are requested too, and that
  // request fails as well, but nothing is reported since the synopsis is already there.
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await expect.element(button('Acheter la saison 3')).toBeVisible()
  expect(page.getByRole('status').query(), 'its details are there').toBeNull()
  await expect.element(button('Saison 3')).toHaveFocus()
  expect(path()).toBe('/home/downloads/series/SE/seasons/S3')

  const video = store.getters['Contents/getVideoFromId'](episode.id)!
  // The status is set before the event because the listeners look at it at once. With its only
  // episode gone, the series gives up its record; while the episode is on its way, the record is
  // kept.
  video.offline.status = OfflineStatus.Started
  bus.$emit(Events.VIDEO_DOWNLOAD, video)
  video.offline.status = OfflineStatus.Unknown
  bus.$emit(Events.VIDEO_REMOVED, video)
  expect(asked).toEqual(['S2', 'S3', 'keep SE', 'remove SE'])

  // One step leads out to the downloads: changing the season changed the path but left no extra
  // stop on the way back.
  await userEvent.click(page.getByRole('link', { name: 'Retour' }))
  await expect.poll(path).toBe('/offline')
})
