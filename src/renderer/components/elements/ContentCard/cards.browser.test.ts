/*
 * Mounts content cards in a real browser over a library store whose actions are replaced, and
 * checks what a click or key press sends out. One helper builds the store, the router and the bus
 * listeners and notes store actions and bus events in a single list, so their relative order can
 * be asserted. Several steps empty that list with splice(0), so the next expectation covers what
 * came afterwards. Status changes are committed to the store, and the cards are expected to
 * follow. The tests on pictures read computed styles and image sources instead.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick, ref } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { AccountStatus, OfflineStatus } from '@/constants'
import { DownloadStorage } from '@/renderer/business/contentStorage/DownloadStorage'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import { type AnyContent, ContentStore } from '@/renderer/model/contents/ContentStore'
import { Pack } from '@/renderer/model/contents/Pack'
import { Video } from '@/renderer/model/contents/Video'
import { Routes } from '@/renderer/routes'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { createLibraryStore } from '@/renderer/testing/library-store'
import { show } from '@/renderer/testing/show'
import { bus } from '@/renderer/utils/bus'
import ContentCard from './ContentCard.vue'
import CoverImage from './CoverImage.vue'

const { Started, Stopped, Finished } = OfflineStatus

/**
 * The id also serves as the title, which is why button names below end in "A" or "B". The offline
 * record carries the same id.
 */
function film(id: string, status: OfflineStatus = OfflineStatus.Unknown, progress = 0) {
  const video = new Video(id, id, '', id, id)
  Object.assign(video.offline, { status, downloadProgress: progress, id })
  return video
}

/** `seen` gets a line for every action and event. An action takes until the promise of `answer` is settled. */
function showCards(contents: AnyContent[], videos: Video[] = [], answer = () => Promise.resolve()) {
  const seen: string[] = []
  const note = (name: string) => (value: unknown) => {
    // The replacer is first called with an empty key for the whole value, which it keeps. Under
    // any other key an object with an id shrinks to that id. So { video: film A } gives
    // {"video":"A"} and an array of films gives ["B","C"], while { id: 'A', hasBeenPlayed: true }
    // stays whole because it is the root.
    seen.push(`${name}: ${JSON.stringify(value, (key, part) => (key && part?.id) || part)}`)
    return answer()
  }
  const packs = contents.filter((content) => content instanceof Pack)
  const films = contents.filter((content) => content instanceof Video)
  const names = ['pause', 'resume', 'download', 'remove', 'setHasBeenPlayed', 'removeVideos'] as const
  const data = ['downloadPackData', 'removePackData'] as const
  // Vuex hands the context to an action first, and it is dropped here. The promise of `answer` is
  // returned, so a dispatch stays pending, or fails, as the test decides.
  const actions = [...names, ...data].map((name) => [name, (_: unknown, value: unknown) => note(name)(value)])
  const store = createLibraryStore(
    new ContentStore([...films, ...videos], [], [], packs),
    Object.fromEntries(actions),
  )
  for (const name of [
    'VIDEO_CHOOSE_QUALITY',
    'VIDEO_PLAY',
    'PLAYER_DISPLAY',
    'VIDEO_REMOVE',
    'VIDEO_REMOVED',
  ] as const) {
    // The replacer leaves a root value whole, so a film is reduced to its id here. An array has no
    // id and is passed on as it is.
    const follow = (value: unknown) => void note(name)((value as Video).id ?? value)
    bus.$on(Events[name], follow)
    // The bus outlives a single test; a listener left on it would go on noting events of the tests
    // that follow.
    onTestFinished(() => bus.$off(Events[name], follow))
  }
  const screen = { render: () => null }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: screen },
      { path: '/pack/:packId', name: Routes.Pack, component: screen },
      { path: '/downloads/pack/:packId', name: Routes.DownloadsPack, component: screen },
    ],
  })
  const state = store.state.Contents
  // The content is read back from the state inside the render function, so a commit draws the card
  // again. The plain objects passed to this helper are not tracked by Vue.
  show(
    () => contents.map(({ id, type }) => h(ContentCard, { key: id, content: state.getContent(id, type)! })),
    (app) => app.use(store).use(router),
  )
  return { seen, store, router }
}

/**
 * Without `exact` a name would match wherever it is part of a longer one, whatever its case.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })

test('the card of a film acts on its download, once for each wish', async () => {
  // Holds the resolver of the latest action, so the test decides when that action ends.
  let settle = () => {}
  const answer = () => new Promise<void>((resolve) => (settle = resolve))
  const videos = [film('A', Started, 3), film('B', Stopped, 3), film('C')]
  const { seen, store } = showCards(videos, [], answer)

  // The second click arrives while the first pause is still pending, and must not send another.
  await userEvent.dblClick(button('Mettre en pause le téléchargement A'))
  settle()
  await userEvent.click(button('Reprendre le téléchargement B'))
  // A new download does not dispatch `download` directly: the card first asks on the bus for a
  // quality, with a list of films.
  await userEvent.click(button('Télécharger C'))
  expect(seen.splice(0)).toEqual([
    'pause: {"video":"A"}',
    'resume: {"video":"B"}',
    'VIDEO_CHOOSE_QUALITY: ["C"]',
  ])

  store.commit('Authentication/setOffline' as never, true as never)
  await expect.element(button('Télécharger C')).toHaveAttribute('aria-disabled', 'true')
})

test('the keyboard plays a film and removes it; a removal that fails leaves it as it was', async () => {
  const answer = vi.fn(() => Promise.resolve())
  const { seen } = showCards([film('A', Finished, 100)], [], answer)
  await userEvent.keyboard('{Tab}')
  await expect.element(button('Lire A')).toHaveFocus()
  // Polled because the opacity may still be on its way when the focus arrives.
  await expect.poll(() => getComputedStyle(document.querySelector('.card__overlay')!).opacity).toBe('1')
  await userEvent.keyboard('{Enter}')
  expect(seen.splice(0)).toEqual([
    'setHasBeenPlayed: {"id":"A","hasBeenPlayed":true}',
    'VIDEO_PLAY: "A"',
    'PLAYER_DISPLAY: "A"',
  ])

  // Stops at the question that the menu entry opens; the caller answers it with "Annuler" or "OK".
  const remove = async () => {
    await userEvent.click(button("Plus d'actions"))
    await userEvent.click(page.getByRole('menuitem', { name: 'Supprimer le film téléchargé' }))
  }
  await remove()
  await userEvent.click(button('Annuler'))
  expect(seen).toEqual([])

  // With a failing action the list ends at `remove`: VIDEO_REMOVED must not follow, and the film
  // can still be played.
  answer.mockImplementation(() => Promise.reject(new Error('The disk is away')))
  await remove()
  await userEvent.click(button('OK'))
  await expect.element(button('Lire A')).toBeVisible()
  expect(seen.splice(0)).toEqual(['VIDEO_REMOVE: "A"', 'remove: {"video":"A"}'])

  answer.mockImplementation(() => Promise.resolve())
  await remove()
  await userEvent.click(button('OK'))
  // VIDEO_REMOVED comes only after the action has settled, hence the poll. The list was emptied
  // above, so these three lines belong to this attempt alone.
  await expect.poll(() => seen).toEqual(['VIDEO_REMOVE: "A"', 'remove: {"video":"A"}', 'VIDEO_REMOVED: "A"'])
})

test('the keyboard stays on the card while its download begins, after the question that was asked first', async () => {
  const { store } = showCards([film('A'), film('B')])
  // Resolves to the function that withdraws the question, but not before the question has taken
  // the focus from the card.
  const question = () => {
    const withdraw = ModalPopinService.getInstance().popin({ title: 'Qualité' })
    return expect
      .element(button('Fermer'))
      .toHaveFocus()
      .then(() => withdraw)
  }
  const become = (status: OfflineStatus) => store.commit('Contents/setOfflineStatus', { id: 'B', status })
  ;(button('Télécharger B').element() as HTMLElement).focus()

  const close = await question()
  close()
  await expect.element(button('Télécharger B')).toHaveFocus()

  // The status changes while the question holds the focus, so the download button that had it
  // before may be gone when the question closes. The focus is then expected on the control that
  // has taken its place.
  const validate = await question()
  become(OfflineStatus.Creating)
  // Lets the card draw the Creating state before the question closes; without the wait, the two
  // commits would be drawn as one change.
  await nextTick()
  validate()
  become(Started)
  await expect.element(button('Mettre en pause le téléchargement B')).toHaveFocus()

  become(OfflineStatus.Creating)
  await nextTick()
  become(Finished)
  await expect.element(button('Lire B')).toHaveFocus()

  become(Started)
  // Both cards have a button of this name; the last one belongs to B.
  await userEvent.click(button("Plus d'actions").last())
  await expect.element(page.getByRole('menuitem').first()).toHaveFocus()
  // The entries of the open menu change with the status. The focus must land on an entry of the
  // new list and not jump back to the card.
  become(Finished)
  await expect.element(page.getByRole('menuitem', { name: 'Remplacer' })).toHaveFocus()
})

test('only a former customer is warned that he cannot download a removed film again', async () => {
  // A getter on the class itself, shared by all tests of the module, so it is restored at the end.
  const frozen = vi.spyOn(RemoteService, 'wnxFreezed', 'get').mockReturnValue(true)
  onTestFinished(() => frozen.mockRestore())
  const { store } = showCards([film('A', Finished, 100)])
  const user = store.getters['Authentication/currentUser']!
  for (const [status, text] of [
    [AccountStatus.REGISTERED, 'Vous pourrez la télécharger à nouveau'],
    [AccountStatus.NOT_ELIGIBLE, "n'étant plus client"],
  ] as const) {
    user.status = status
    await userEvent.click(button("Plus d'actions"))
    await userEvent.click(page.getByRole('menuitem', { name: 'Supprimer le film téléchargé' }))
    await expect.element(page.getByRole('dialog')).toHaveTextContent(text)
    // Cancelling keeps the film, so the next round can ask the same question with another status.
    await userEvent.click(button('Annuler'))
  }
  user.status = AccountStatus.REGISTERED
})

test('a picture that is gone leaves its place to the glyph', async () => {
  const src = ref('data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="3" height="4" />')
  show(() => h(CoverImage, { src: src.value }))
  const opacity = () => getComputedStyle(document.querySelector('img')!).opacity
  await expect.poll(opacity).toBe('1')
  // Not a readable PNG, so loading fails and the image must turn transparent.
  src.value = 'data:image/png;base64,AAAA'
  await expect.poll(opacity).toBe('0')
})

test('the card of a pack opens it, and acts on all of its films, even without a record of its own', async () => {
  const pack = new Pack('P', 'Cycle')
  const videos = [film('A', Finished, 100), film('B'), film('C')]
  videos.forEach((video) => pack.addVideo(video))
  const answer = vi.fn(() => Promise.resolve())
  // Only the pack gets a card; its films are merely in the store.
  const { seen, store, router } = showCards([pack], videos, answer)
  const choose = async (name: string) => {
    await userEvent.click(button("Plus d'actions"))
    await userEvent.click(page.getByRole('menuitem', { name }))
  }

  // Only the first call fails, which is downloadPackData. The films must be asked for all the
  // same, without A, which is already finished.
  answer.mockRejectedValueOnce(new Error('No record'))
  await choose('Télécharger tous les films')
  expect(seen.splice(0)).toEqual(['downloadPackData: {"pack":"P"}', 'VIDEO_CHOOSE_QUALITY: ["B","C"]'])
  await choose('Supprimer tous les films téléchargés')
  await userEvent.click(button('OK'))
  // The films go first, then the data of the pack. Only A was downloaded, so only A is listed.
  await expect.poll(() => seen).toEqual(['removeVideos: {"videos":["A"]}', 'removePackData: {"pack":"P"}'])

  // Still on the first screen: choosing from the menu must not count as a click on the card.
  expect(router.currentRoute.value.params).toEqual({})
  // The replaced actions change nothing in the store, so A still counts as downloaded: one of
  // three.
  await userEvent.click(page.getByText('1/3 vidéo téléchargée'))
  await expect
    .poll(() => router.currentRoute.value)
    .toMatchObject({ name: Routes.Pack, params: { packId: 'P' } })
  // Offline, the same card leads to the screen of the downloads instead.
  store.commit('Authentication/setOffline' as never, true as never)
  button('Cycle').element().focus()
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => router.currentRoute.value.name).toBe(Routes.DownloadsPack)
})

test('a downloaded film has the picture that is kept here, any other the one of the platform', async () => {
  const picture = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='
  const videos = [film('kept', Finished, 100), film('bare', Finished, 100), film('other')]
  videos[0]!.coverUrl = picture
  // Saved while the cover is still the data URL; the loop below then gives each film an address of
  // the platform. "bare" is finished but was never saved, so it falls back to that address.
  await new DownloadStorage().saveOfflineVideo(videos[0]!)
  for (const video of videos) video.coverUrl = `https://images.example/${video.id}`
  showCards(videos)
  const shown = () => [...document.querySelectorAll<HTMLImageElement>('.cover__image')].map(({ src }) => src)
  await expect.poll(shown).toEqual([picture, 'https://images.example/bare', 'https://images.example/other'])
})
