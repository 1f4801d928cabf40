/** The root without `App.vue`: sends events, and looks at screens, menu and the library's actions. */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, markRaw, nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStore } from 'vuex'
import { AuthentState, OfflineStatus } from '@/constants'
import { IPCEvents } from '@/ipcevents'
import { Events } from '@/renderer/events'
import { Session } from '@/renderer/model/authentication/Session'
import { User } from '@/renderer/model/authentication/User'
import { Video } from '@/renderer/model/contents/Video'
import { guardRoutes } from '@/renderer/router'
import { routeTable } from '@/renderer/router/route-table'
import { followFilms } from '@/renderer/services/after-film'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { createContents } from '@/renderer/store/contents/Contents'
import { createParameters } from '@/renderer/store/parameters/Parameters'
import type { WindowStore } from '@/renderer/store/tables'
import { expectLines } from '@/testing/expected-lines'
import { show } from '@/renderer/testing/show'
import { bus } from '@/renderer/utils/bus'
import { createRoot } from './create-root'

/** What was asked of the session, the library and the main process. */
const happened: string[] = []
/**
 * Empties the array in place and returns what was in it. The actions below push into this same
 * array, so it must not be replaced by a new one.
 */
const take = () => happened.splice(0)
/**
 * Makes a store action that does nothing but record its name.
 */
const did = (name: string) => () => void happened.push(name)

/**
 * The last state that was asked for each menu item, by its id; an item that was never set is
 * absent and doesn't count as enabled.
 */
const menu = new Map<string, boolean>()
const enabled = () => [...menu].filter(([, isEnabled]) => isEnabled).map(([id]) => id)
/**
 * Takes the place of the bridge to the main process. Of the messages sent, `app_ready` alone is
 * recorded, so that the exact lists expected below aren't disturbed by other channels.
 */
const shell = {
  on: () => undefined,
  removeAllListeners: () => undefined,
  send: (channel: string) => channel === 'app_ready' && happened.push(channel),
  sendSync: () => undefined,
  callSync: () => '',
  call: async (name: string, id: string, isEnabled: boolean) =>
    void (name === 'menu.setEnabled' && menu.set(id, isEnabled)),
}
// Must come before store, router and root are created below. The imported modules have already
// been evaluated at this point, as imports run first.
Object.defineProperty(window, 'shell', { value: shell })

const contents = createContents()
/** Ends the fetch that `fetching` has begun. */
let endFetch = () => undefined as void
/**
 * Each call puts its own `resolve` into `endFetch`, so `endFetch` ends the latest fetch. Before
 * the first fetch it does nothing, and a second call for the same fetch has no effect.
 */
const fetching = () => new Promise<void>((resolve) => (endFetch = resolve))

/**
 * State, getters and mutations of parameters and contents are the real ones. The actions of the
 * contents are replaced by ones that record their call, and the authentication is written out
 * here, so no test signs in or fetches for real.
 */
const store = createStore({
  modules: {
    Parameters: createParameters() as object,
    Contents: {
      ...contents,
      actions: {
        // Stays in the fetching state until a test calls `endFetch`, which lets the test look at
        // what happens meanwhile.
        async fetchCategories({ commit }: { commit: (name: string, value: boolean) => void }) {
          happened.push('fetch')
          commit('setIsFetching', true)
          await fetching()
          commit('setIsFetching', false)
        },
        async checkLicenceExpiration({ commit }: { commit: (name: string, value: boolean) => void }) {
          happened.push('licences')
          commit('setIsCheckingLicence', true)
          // A timer rather than a resolved promise: Vue's watchers get to run, and see the flag
          // raised, before it falls again.
          await new Promise((resolve) => setTimeout(resolve))
          commit('setIsCheckingLicence', false)
        },
        fetchVYK: did('catalogue'),
        resumeAll: did('resume all'),
        resumeFlagged: did('resume'),
        pauseAll: did('pause'),
        chooseQualityFor: did('quality'),
      },
    } as object,
    Authentication: {
      namespaced: true,
      state: {
        authenticationState: AuthentState.Connected,
        isFindingUser: false,
        currentUser: new User('Ana', 'a@b', 'H1', 'PC'),
        session: markRaw(new Session('H1')),
      },
      getters: {
        authenticationState: (state: { authenticationState: AuthentState }) => state.authenticationState,
        authenticated: (state: { authenticationState: AuthentState }) => state.authenticationState === 2,
        offline: (state: { authenticationState: AuthentState }) => state.authenticationState === 4,
        currentUser: (state: { currentUser: User }) => state.currentUser,
      },
      mutations: {
        setAuthenticationState: (state: { authenticationState: AuthentState }, value: AuthentState) =>
          (state.authenticationState = value),
      },
      actions: { goOnline: did('go online'), goOffline: did('go offline'), loginCurrentUser: did('log in') },
    },
  },
}) as unknown as WindowStore
const router = createRouter({ history: createMemoryHistory(), routes: routeTable })
// The guard reads the sign-in state from this store at each navigation, so tests choose what is
// open to them by committing that state.
guardRoutes(router, store)
followFilms(router)
// One root, store and router serve the whole file and are never taken down. What a test leaves
// behind, such as videos or an open message, is there for the next one.
createRoot(store, router)

/** Polls, since the first visit to a screen may have to load it. */
const comesTo = (path: string, why?: string) =>
  expect.poll(() => router.currentRoute.value.path, { message: why }).toBe(path)
/**
 * The state is set before the navigation because the guard decides by it: `/myvideos` is refused
 * to a user who isn't connected. After a tick for the watchers, `take` discards what the change
 * itself has set off, for instance `resume all` on coming online.
 */
async function enter(state: AuthentState, screen: string) {
  store.commit('Authentication/setAuthenticationState', state)
  await router.push(screen)
  await nextTick()
  take()
}

beforeEach(() => enter(AuthentState.Connected, '/myvideos'))

test('a film is shown with its commands, and leaves the window as it was, however it ends', async () => {
  const stopped = vi.fn()
  bus.$on(Events.VIDEO_STOP, stopped)
  const commands = ['player_quit', 'go_to_start', 'play_pause', 'volume_decrease', 'volume_increase']
  // The number says how often `VIDEO_STOP` is expected. Closing reports it once, even when asked
  // twice; leaving by navigation reports nothing on this event.
  const ends: [end: () => unknown, leadsTo: string, reported: number][] = [
    [() => bus.$emit(Events.PLAYER_CLOSE), '/myvideos', 1],
    // A double click on "back".
    [() => [1, 2].forEach(() => bus.$emit(Events.PLAYER_CLOSE)), '/myvideos', 1],
    [() => router.push('/welcome'), '/welcome', 0],
  ]
  // Each round starts where the last one ended, on `/myvideos` for the first three starts, so the
  // film also has to lead back there.
  for (const [end, leadsTo, reported] of ends) {
    bus.$emit(Events.PLAYER_DISPLAY, 'film')
    await comesTo('/player/film')
    expect(enabled()).toEqual(expect.arrayContaining([...commands, 'fullscreen_enter']))
    await end()
    await comesTo(leadsTo)
    expect(enabled().filter((id) => commands.includes(id) || id === 'fullscreen_enter')).toEqual([])
    expect(stopped).toHaveBeenCalledTimes(reported)
    // Without this the counts would add up from one round to the next: the second would find 2
    // instead of 1.
    stopped.mockClear()
  }
})

// Has to be the first test in the file that completes a fetch, since `resume all` with `app_ready`
// is expected for the first library and plain `resume` for later ones.
test('the first library makes the window ready; later ones are read once at a time', async () => {
  bus.$emit(Events.REFRESH_VIDEO)
  await expect.poll(take).toEqual(['fetch'])
  endFetch()
  // Looks at `happened` without emptying it. The entries come one after the other, and polling
  // with `take` would throw away the early ones before the list is complete.
  await expect.poll(() => happened).toEqual(['licences', 'resume all', 'app_ready'])
  take()
  bus.$emit(Events.REFRESH_VIDEO)
  bus.$emit(Events.REFRESH_VIDEO)
  // Works because the fetch has begun within the first event. Had it not, this would end the
  // earlier fetch again, and the poll below would wait in vain for `licences`.
  endFetch()
  await expect.poll(() => happened).toEqual(['fetch', 'licences', 'resume'])
})

test('who comes online during a film has his whole library after it', async () => {
  await enter(AuthentState.Offline, '/offline')
  bus.$emit(Events.PLAYER_DISPLAY, 'film')
  await comesTo('/player/film')
  store.commit('Authentication/setAuthenticationState', AuthentState.Connected)
  await nextTick()
  // Downloads go on at once, but no `fetch` is recorded while the film is on screen. It comes with
  // the return to `/offline`, below.
  expect(take()).toEqual(['resume all'])
  bus.$emit(Events.PLAYER_CLOSE)
  await comesTo('/offline')
  expect(take()).toEqual(['fetch'])
  endFetch()
  // Each poll empties the list, so `licences` may be lost on the way; the check therefore asks for
  // `resume` alone.
  await expect.poll(take).toContain('resume')
})

test('a link leads to its title, or says why not', async () => {
  expectLines('[DEEP_LINK] Invalid action')
  show(() => h('main'))
  // Links name the title as `T1`, while the video's id ends in the user's `H1`: `play:T1` leads to
  // `/player/T1_H1`. The last argument is what the third part of a link matches, so `play:T9:V1`
  // finds this video although `T9` is unknown.
  const downloaded = new Video('T1_H1', 'Le Phare', '', '', 'V1')
  Object.assign(downloaded.offline, { id: 'D1', status: OfflineStatus.Finished })
  // The second video isn't downloaded, and its title holds markup that must appear in the message
  // as plain text.
  store.commit('Contents/setVideos', [downloaded, new Video('T2_H1', 'Sapin <b>', '', '', 'V2')])

  const { Connected, Offline, Disconnected } = AuthentState
  // Every case starts on `/welcome`, so that path as a goal means the link has led nowhere.
  // Without a fifth entry, no recorded action may have been called.
  const cases: [link: string, state: AuthentState, leadsTo: string, says?: string, did?: string[]][] = [
    ['ciravel://login/', Disconnected, '/welcome', undefined, ['log in']],
    ['ciravel://play:T1', Disconnected, '/welcome', 'Vous devez vous identifier'],
    ['ciravel', Connected, '/welcome'],
    ['ciravel://open', Connected, '/welcome'],
    ['ciravel://refresh', Connected, '/myvideos'],
    ['ciravel://play', Connected, '/welcome'],
    ['ciravel://play:T1', Offline, '/player/T1_H1'],
    ['ciravel://play:T9:V1', Connected, '/player/T1_H1'],
    ['ciravel://play:T2', Connected, '/welcome', 'télécharger la vidéo Sapin <b> pour'],
    ['ciravel://play:T9:V9', Connected, '/welcome', 'la vidéo demandée n’est plus disponible'],
    ['ciravel://download:T2', Offline, '/welcome', 'Vous devez être en mode connecté'],
    ['ciravel://download:T1', Connected, '/welcome', 'Vous avez déjà téléchargé la vidéo Le Phare'],
    ['ciravel://download:undefined:V2', Connected, '/home/downloads', undefined, ['quality']],
    ['ciravel://download:undefined:V9', Connected, '/welcome', 'n’est plus disponible'],
    ['ciravel://download:T9', Connected, '/welcome', 'n’est plus disponible', ['catalogue']],
  ]
  for (const [link, state, leadsTo, says, asked = []] of cases) {
    await enter(state, '/welcome')
    // A link waits while the library is being read, so a fetch still open from before would hold
    // this one up.
    endFetch()
    bus.$emit(IPCEvents.DEEP_LINK, link)
    await comesTo(leadsTo, link)
    await expect.poll(take, { message: link }).toEqual(asked)
    if (!says) continue
    await expect.element(page.getByText(says)).toBeVisible()
    // Several cases expect the same words. A message left open would be found by the next case, or
    // would make the text ambiguous.
    await page.getByRole('button', { name: 'Fermer' }).click()
  }
})

test('a link waits for the sign-in that is to begin or under way, and for the library after it', async () => {
  const film = new Video('T1_H1', 'Le Phare')
  film.offline.id = 'D1'
  store.commit('Contents/setVideos', [])
  // Disconnected, but with the search for a user still running: the link has to wait instead of
  // asking the user to sign in.
  store.state.Authentication.isFindingUser = true
  await enter(AuthentState.Disconnected, '/welcome')
  bus.$emit(IPCEvents.DEEP_LINK, 'ciravel://play:T1')
  await nextTick()
  store.commit('Authentication/setAuthenticationState', AuthentState.Connecting)
  store.state.Authentication.isFindingUser = false
  await nextTick()
  store.commit('Authentication/setAuthenticationState', AuthentState.Connected)
  store.commit('Contents/setIsFetching', true)
  // Nothing is to happen here, and polling for that would succeed at once. The pause gives a
  // premature jump or message time to show itself.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect([router.currentRoute.value.path, page.getByRole('alertdialog').query()]).toEqual(['/welcome', null])
  // The film is in the store before the fetching flag falls. In the other order the link could
  // look for it in an empty library.
  store.commit('Contents/setVideos', [film])
  store.commit('Contents/setIsFetching', false)
  await comesTo('/player/T1_H1')
})

test('a link to the library takes no offline user away from his film', async () => {
  await enter(AuthentState.Offline, '/player/film')
  bus.$emit(IPCEvents.DEEP_LINK, 'ciravel://refresh')
  // The path is right from the start, so a poll would prove nothing; a wrong navigation needs time
  // to take place.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(router.currentRoute.value.path).toBe('/player/film')
})

test('many links leave one question and one message', async () => {
  show(() => h('main'))
  store.commit('Contents/setVideos', [new Video('T1_H1', 'Le Phare'), new Video('T2_H1', 'Sapin')])
  for (const link of ['ciravel://play:T1', 'ciravel://play:T1', 'ciravel://play:T2'])
    bus.$emit(IPCEvents.DEEP_LINK, link)
  // The question of the last link is the one that remains; those about `T1` have made way for it.
  await expect.element(page.getByText('télécharger la vidéo Sapin')).toBeVisible()
  expect(page.getByRole('dialog').elements()).toHaveLength(1)
  ModalPopinService.getInstance().withdrawAll()

  endFetch()
  // Three refusals have the same text, and an error that is already open isn't shown a second
  // time.
  for (let count = 0; count < 3; count++) bus.$emit(IPCEvents.DEEP_LINK, 'ciravel://play:T9')
  await expect.element(page.getByText('n’est plus disponible')).toBeVisible()
  expect(page.getByRole('alertdialog').elements()).toHaveLength(1)
  await page.getByRole('button', { name: 'Fermer' }).click()
})

test('the end of a maintenance is told when the film is over, and then leads back', async () => {
  show(() => h('main'))
  bus.$emit(Events.VYK_MAINTENANCE_ENTER)
  await comesTo('/maintenance')
  bus.$emit(Events.VYK_MAINTENANCE_GO_OFFLINE)
  expect(take()).toEqual(['go offline'])

  await enter(AuthentState.Offline, '/player/film')
  bus.$emit(Events.VYK_MAINTENANCE_EXIT)
  await nextTick()
  // The end of the maintenance has been reported, but the film is still on screen, so the message
  // is held back until it closes.
  expect(page.getByText('La maintenance est terminée').query()).toBeNull()
  bus.$emit(Events.PLAYER_CLOSE)
  await comesTo('/offline')
  // Drops what the return from the film has recorded, so that the click alone accounts for `go
  // online`.
  take()
  await page.getByRole('button', { name: "Accéder à l'accueil" }).click()
  expect(take()).toEqual(['go online'])
  expect(store.getters['Parameters/getSessionParameters'].maintenanceMode).toBe(false)
})

test('what the user is told waits for the end of the film, unless it is about that', async () => {
  show(() => h('main'))
  await enter(AuthentState.Connected, '/player/film')
  // `overFilm` lets this question come at once. It is withdrawn so that the checks below find no
  // dialog of its making.
  const withdraw = ModalPopinService.getInstance().popin({ title: 'Où reprendre ?', overFilm: true })
  await expect.element(page.getByRole('dialog', { name: 'Où reprendre ?' })).toBeVisible()
  withdraw()
  ModalPopinService.getInstance().popin({ title: 'Reprendre ?' })
  // The promise resolves when the user closes the message, which can't happen before the film is
  // over.
  const told = MessageOverlayService.getInstance().alert({ content: 'Plus de place' })
  await nextTick()
  expect(page.getByRole('dialog').query()).toBeNull()
  expect(page.getByRole('alertdialog').query()).toBeNull()
  bus.$emit(Events.PLAYER_CLOSE)
  // Question and message appear together after the film, and both may offer a button of this name.
  // The last one is the message's: `told` resolves, and the question is still there afterwards.
  await page.getByRole('button', { name: 'Fermer' }).last().click()
  await told
  await expect.element(page.getByRole('dialog', { name: 'Reprendre ?' })).toBeVisible()
})

test('a session that has ended, and a request that has failed, cover no film', async () => {
  show(() => h('main'))
  await enter(AuthentState.Connected, '/player/film')
  bus.$emit(Events.USER_SUSPENDED)
  bus.$emit(Events.ERROR, { msg: 'Panne', errorCode: 3 })
  bus.$emit(Events.USER_HAVE_BEEN_DISCONNECTED)
  await nextTick()
  expect(page.getByRole('alertdialog').query()).toBeNull()
  bus.$emit(Events.PLAYER_CLOSE)
  await expect.element(page.getByText('Votre session a expiré')).toBeVisible()
  // One message for each of the three events, all held back during the film and none lost.
  expect(page.getByRole('alertdialog').elements()).toHaveLength(3)
  // Withdrawing doesn't resolve a message's promise, so the handler that waits for it doesn't go
  // on to dispatch `lostQuorixCookie`, an action this store doesn't have.
  MessageOverlayService.getInstance().withdrawAll()
})

test('what a user was asked or told is gone with him', async () => {
  show(() => h('main'))
  ModalPopinService.getInstance().popin({ title: 'Supprimer' })
  // Not awaited, since the promise of a withdrawn message never resolves.
  void MessageOverlayService.getInstance().warn({ content: 'Trop tard' })
  await expect.element(page.getByRole('dialog')).toBeVisible()
  // `markRaw` keeps Vue from observing the session's inside, so the change of user shows by the
  // replaced object.
  store.state.Authentication.session = markRaw(new Session())
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await expect.element(page.getByText('Trop tard')).not.toBeInTheDocument()
})

test('the end of a maintenance is no news once the next one has begun, or its user has left', async () => {
  show(() => h('main'))
  const dialogs = () => page.getByText('La maintenance est terminée').elements().length
  // The steps build on each other: the message that one event brings up is what the next has to
  // remove, giving 1, 0, 1, 0.
  const steps = [
    [Events.VYK_MAINTENANCE_EXIT, 1],
    [Events.VYK_MAINTENANCE_ENTER, 0],
    [Events.VYK_MAINTENANCE_EXIT, 1],
    [Events.DISCONNECTED, 0],
  ] as const
  for (const [event, count] of steps) {
    bus.$emit(event)
    await expect.poll(dialogs, { message: event }).toBe(count)
  }
})

test('who signs out of a film is not told of a maintenance that ended meanwhile', async () => {
  show(() => h('main'))
  await enter(AuthentState.Offline, '/player/film')
  bus.$emit(Events.VYK_MAINTENANCE_EXIT)
  bus.$emit(Events.DISCONNECTED)
  // Leaves the player, which is the moment when messages held back would appear; the one about the
  // maintenance must have been dropped by then.
  await enter(AuthentState.Disconnected, '/welcome')
  expect(page.getByText('La maintenance est terminée').query()).toBeNull()
})
