/** Households that share a machine: what one of them has begun waits for its return, and stays its own. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Outcome } from '../operator/http/faults'
import { answerFirstQuestion, becomes, eventually } from './application'
import { testUser, type TestUser } from './user'
import { withStore } from './window-store'

let user: TestUser
beforeAll(async () => {
  user = await testUser()
  await answerFirstQuestion(user.window)
})
afterAll(() => user.leave())

/** Signs the customer in, in place of whoever is signed in. */
async function signInAs(customer: string): Promise<void> {
  await user.signOnAs(customer)
  await user.findFilm()
}

/** All that the user finds on this machine or on its way, by the platform's numbers of the videos. */
const finds = (wanted: Record<string, string>) =>
  becomes(Object.entries(wanted).sort(), async () => {
    // Compares the whole list, sorted on both sides, so a film too many fails just as a missing
    // one does. V2 in state FINISHED is written as the pair V2, FINISHED; a digital copy adds its
    // kind to the state.
    const videos = await withStore(user.window, (store) =>
      store.getters['Contents/getOfflineVideos'].map(({ videoId, offline }) => {
        const { status, isDigitalCopy, licenseExpirationDate } = offline
        // An expiry date of NaN marks a copy without an end.
        const kind = Number.isNaN(licenseExpirationDate) ? 'copy for good' : 'copy'
        return [videoId, isDigitalCopy ? `${status} ${kind}` : status]
      }),
    )
    return videos.sort()
  })

const countTitles = () =>
  withStore(
    user.window,
    ({ getters }) => getters['Contents/getAllVideos'](getters['Authentication/currentUser'], false).length,
  )

const pressText = (text: string) => user.window.locator(`::-p-text(${text})`).click()

/** The texts of all that lies over the screen. */
const messages = () =>
  user.window.$$eval('[role=dialog], [role=alertdialog]', (all) => all.map((each) => each.textContent))

async function suggestionsFor(text: string): Promise<(string | null)[]> {
  await user.press('Rechercher dans Ciravel', 'combobox')
  await user.window.keyboard.type(text)
  return user.window.$$eval('.search-input__suggestion', (all) =>
    all.filter((each) => each.checkVisibility()).map((each) => each.textContent),
  )
}

/** Requests for the address get no answer before `letGo`. */
const hold = (address: string, outcome?: Outcome) =>
  user.operator.control.do({ type: 'fault', fault: { address, delay: 600_000, outcome } })
const letGo = () => user.operator.control.do({ type: 'end-faults' })

/** Waits for a request that is held back. */
const isAsked = (address: string) =>
  eventually(`a request for ${address}`, async () =>
    (await user.operator.control.journal()).find(
      (request) => request.address.includes(address) && request.endedAt === null,
    ),
  )

/** What the operator has refused by itself, such as a request in another customer's name. */
const refusals = async () =>
  (await user.operator.control.journal()).flatMap(({ address, remarks }) =>
    remarks.filter((remark) => remark.startsWith('refused')).map((remark) => `${address} ${remark}`),
  )

test('each household signs out in the middle of its downloads, and has all of them in the end', async () => {
  // `replaced` and `shared` are in both libraries.
  const [replaced, episode, shared, film] = ['V13', 'V211', 'V2', 'V4']
  const whole = 'FINISHED copy for good'
  await signInAs('jeanne')
  await user.backUp(replaced)
  await user.press('Fermer')
  // Holds the downloads at their first step, so that the household signs out with them unfinished.
  await hold('/movie')
  await user.downloadIn('minimum', replaced)
  await user.backUp(episode, shared, film)
  // Two are under way and the rest wait their turn, in the order in which they were asked for.
  await finds({
    [replaced]: 'CREATING copy',
    [episode]: 'CREATING copy',
    [shared]: 'QUEUED copy',
    [film]: 'QUEUED copy',
  })

  await signInAs('camille')
  await letGo()
  // The first copy of V13 is there for the second household while its replacement is still to
  // come. Of the queued V2, which is in this library too, nothing shows.
  await finds({ [replaced]: whole })
  await becomes(6, countTitles)
  await user.press('Mes téléchargements', 'tab')
  await user.press('Lire Trois clés pour Odessane')
  await user.hasPlayed(1)
  // Movement brings the player's controls into sight, and with them Retour.
  await user.window.mouse.move(300, 300)
  await user.window.mouse.move(310, 300)
  await pressText('Retour')
  await user.press("Plus d'actions")
  await pressText('Supprimer')
  await user.press('OK')
  await finds({})
  await user.downloadIn('medium', shared)
  await finds({ [shared]: 'FINISHED' })
  expect(await messages()).toEqual([])
  // Holding fragments rather than /movie lets the next downloads get as far as STARTED.
  await hold('.m4s')
  await user.downloadIn('medium', 'V1', 'V112', 'V113')
  await finds({ [shared]: 'FINISHED', V1: 'STARTED', V112: 'STARTED', V113: 'QUEUED' })

  await signInAs('jeanne')
  await letGo()
  const copies = { [replaced]: whole, [episode]: whole, [film]: whole }
  // V13 is back although the other household deleted it: the replacement begun before has been
  // finished. V2 is a copy for good here and a plain download for the other household below, so
  // each keeps its own.
  await finds({ ...copies, [shared]: whole })
  await user.window.waitForSelector('::-p-text(4 VOD téléchargées)')

  await signInAs('camille')
  await finds({ ...copies, [shared]: 'FINISHED', V1: 'FINISHED', V112: 'FINISHED', V113: 'FINISHED' })
  // The first household's copies can be found, yet the library count stays at the six titles from
  // before.
  await becomes(6, countTitles)
  expect(await messages()).toEqual([])
  expect(await suggestionsFor('Morgast')).toEqual(['Les Rives de Morgast'])
  expect(await suggestionsFor('Brigade')).toEqual([])
  // Covers the whole run up to here, so a download continued in the wrong customer's name would
  // show.
  expect(await refusals()).toEqual([])
})

test('a refresh ends with the session that has begun it', async () => {
  const catalogue = 'PCAPP/my-videos/catalogs/C1'
  const refresh = () =>
    withStore(user.window, (store) => store.dispatch('Contents/fetchCategories', { offline: false }))
  const beginRefresh = async (outcome?: Outcome) => {
    await hold(catalogue, outcome)
    // Not awaited, since its answer is held back; a rejection may come after the session's end and
    // must not fail the test as unhandled.
    refresh().catch(() => undefined)
    await isAsked(catalogue)
  }

  await signInAs('camille')
  await beginRefresh()
  await signInAs('basile')
  await letGo()
  // Goes out after the old answer was let go, and must succeed for the new customer on its own.
  await refresh()
  expect(await messages()).toEqual([])
  expect(await refusals()).toEqual([])

  await signInAs('camille')
  // This time the late answer is a 503, which arrives with nobody signed in.
  await beginRefresh({ type: 'refuse', status: 503 })
  await withStore(user.window, (store) => store.dispatch('Authentication/disconnect'))
  await letGo()
  // A message that had opened over the welcome screen would still be open.
  await signInAs('camille')
  expect(await messages()).toEqual([])
})

test('the next household does not wait for a platform that is silent about the last one', async () => {
  await signInAs('camille')
  await hold('/videos/PS')
  await user.downloadIn('minimum', 'V2')
  // The check is that this returns: signInAs waits for a film of the new household while the
  // request about the old one is still held.
  await signInAs('basile')
  await letGo()
})

test('a film whose user signs out while it becomes a digital copy is one when he is back', async () => {
  await user.signOnAs('jeanne')
  await user.sees('V15', 'UNKNOWN medium')
  await user.download('V15')
  await user.sees('V15', 'FINISHED medium')
  // Set after the download has finished, because a download asks for a licence as well and would
  // hang.
  await hold('/licence/')
  await user.backUp('V15')
  await isAsked('/licence/')
  await withStore(user.window, (store) => store.dispatch('Authentication/disconnect'))
  await letGo()
  await signInAs('jeanne')
  await becomes(true, () =>
    withStore(user.window, (store) => store.getters['Contents/getVideoFromVideoId']('V15')!.isDigitalCopy),
  )
})

test('a copy that was replaced while it was watched is the next household’s at once, and leaves one film', async () => {
  const copy = 'V13'
  await signInAs('jeanne')
  // Plays the copy that the first test has left for this customer, so the tests depend on their
  // order. Pausing keeps the player open on it while the new download replaces it.
  await user.play('Trois clés pour Odessane')
  await user.window.$eval('video', (video) => video.pause())
  await user.downloadIn('medium', copy)
  await user.sees(copy, 'FINISHED medium')
  const count = async () => (await user.films()).filter((film) => film === copy).length
  // The watched copy has to outlive its replacement as long as it is open.
  expect(await count()).toBe(2)

  await signInAs('basile')
  await becomes(true, () =>
    withStore(
      user.window,
      (store, id) =>
        store.getters['Contents/getOfflineVideos'].some(({ videoId, lent }) => videoId === id && !lent),
      copy,
    ),
  )
  await withStore(user.window, (store) => store.dispatch('Contents/fetchCategories', { offline: false }))
  await becomes(1, count)
})
