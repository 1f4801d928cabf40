/** What a moment of trouble costs the user: nothing. */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { Fault, Outcome } from '../operator/http/faults'
import { becomes } from './application'
import { askEngine } from './download-engine'
import { testCustomer, type TestUser } from './user'
import { withStore } from './window-store'

/**
 * One customer and one window serve all the tests, which run in order, so films stay on the
 * machine from test to test. V4 and V5, for instance, are downloaded by the first test and used
 * again by the last two.
 */
let user: TestUser
beforeAll(async () => {
  user = await testCustomer()
})
// A fault given without `times` stays in force until it is ended, so without this it would spill
// into the next test.
afterEach(() => user.operator.control.do({ type: 'end-faults' }))
afterAll(() => user.leave())

const provoke = (fault: Fault) => user.operator.control.do({ type: 'fault', fault })

/**
 * The statuses come back in the order of the ids asked for, so tests can compare them with a plain
 * list.
 */
const statusesOf = (...videoIds: string[]) =>
  withStore(
    user.window,
    (store, ids) =>
      ids!.map((id) => store.getters['Contents/getVideoFromVideoId'](id)!.offline.status as string),
    videoIds,
  )

/**
 * The cast lends the type of `pause` to all three actions, as each is dispatched here with the
 * same `{ video }`.
 */
const act = (name: 'pause' | 'resume' | 'remove', videoId: string) =>
  withStore(
    user.window,
    (store, [action, id]) =>
      store.dispatch(`Contents/${action}` as 'Contents/pause', {
        video: store.getters['Contents/getVideoFromVideoId'](id!)!,
      }),
    [name, videoId],
  )

/** One for each open play session. */
const filmsWithSession = async () => {
  // A film with two open sessions appears twice in the sorted list, which is how the tests notice
  // a session too many.
  const { openPlaySessions } = await user.operator.control.state()
  return Object.values(openPlaySessions)
    .map(({ video }) => video)
    .sort()
}

/**
 * Gives null when neither kind of message is on the screen, which the tests read as the user not
 * having been disturbed.
 */
const message = () => user.window.$('.message-overlay, .popin')

test('ten films come without a press, though each request on their way fails at first', async () => {
  const wishes = ['V2', 'V3', 'V4', 'V5', 'V6', 'V7', 'V8', 'V9', 'V10', 'V12']
  const outcomes: Outcome[] = [
    { type: 'refuse', status: 500 },
    { type: 'refuse', status: 503 },
    { type: 'page' },
    { type: 'cut' },
  ]
  // Five addresses with four outcomes each make twenty faults, each good for one request.
  for (const address of ['/articles/', '/movie', '.mpd', '/licence/', '.m4s']) {
    for (const outcome of outcomes) await provoke({ address, times: 1, outcome })
  }
  await user.downloadIn('medium', ...wishes)
  await becomes(
    wishes.map(() => 'FINISHED'),
    () => statusesOf(...wishes),
  )
  expect(await message()).toBeNull()
  // An empty list shows that all twenty faults were met on the way, so the downloads did not
  // finish merely by missing them.
  expect((await user.operator.control.state()).faults).toEqual([])
})

test('a film comes without its description when that is not to be had, and the next refresh finds it', async () => {
  const isDescribed = () =>
    withStore(user.window, (store) => Boolean(store.getters['Contents/getVideoFromVideoId']('V44')!.synopsis))
  // With no `times`, the description stays out of reach for the whole download, however often it
  // is asked for.
  await provoke({ address: '/articles/V44', outcome: { type: 'refuse', status: 503 } })
  await user.download('V44')
  await user.sees('V44', 'FINISHED medium')
  expect([await isDescribed(), await message()]).toEqual([false, null])
  // The refresh below can find the synopsis only once the fault is gone.
  await user.operator.control.do({ type: 'end-faults' })
  await withStore(user.window, (store) => store.dispatch('Contents/fetchCategories', { offline: false }))
  await becomes(true, isDescribed)
})

test('a film that the platform refuses ends alone, with a word to the user', async () => {
  // V13 is refused for good with a code, while V14 gets a single plain 500. The first must end as
  // UNKNOWN with a message, the second must recover, and V15 must not suffer from either.
  const outcome = { type: 'refuse', status: 403, code: 2364 } as const
  await provoke({ address: 'V13/movie', outcome })
  await provoke({ address: 'V14/movie', times: 1, outcome: { type: 'refuse', status: 500 } })
  await user.downloadIn('medium', 'V13', 'V14', 'V15')
  await becomes(['UNKNOWN', 'FINISHED', 'FINISHED'], () => statusesOf('V13', 'V14', 'V15'))
  await user.window.waitForSelector('::-p-text(ne sont disponibles que pour les achats)')
  await user.press('Fermer')
  expect(await message()).toBeNull()
})

test('a running download waits for its host, and over a kill, until it can go on', async () => {
  // Nothing is expected to listen on port 1 of this machine, so each fragment is sent to a host
  // that cannot be reached.
  const outcome = { type: 'redirect', to: 'https://127.0.0.1:1/' } as const
  await provoke({ address: '.m4s', outcome })
  await user.download('V18')
  // The order matters: the film waits its turn, starts, and falls back to waiting when its
  // fragments fail.
  await user.sees('V18', 'QUEUED medium')
  await user.sees('V18', 'STARTED medium')
  await user.sees('V18', 'QUEUED medium')
  // SIGKILL leaves no time to save anything on the way out, so the QUEUED after the restart must
  // come from what was already stored.
  await user.application.stop('SIGKILL')
  await user.start()
  await user.sees('V18', 'QUEUED medium')
  await user.operator.control.do({ type: 'end-faults' })
  await user.sees('V18', 'FINISHED medium')
  expect(await message()).toBeNull()
})

test('cancelled downloads make room for the next, and one that the engine has lost begins anew', async () => {
  // Ten minutes of delay for each fragment keep V31 and V32 running, so V33 has to wait behind
  // them.
  await provoke({ address: '.m4s', delay: 600_000 })
  await user.downloadIn('medium', 'V31', 'V32', 'V33')
  await becomes(['STARTED', 'STARTED', 'QUEUED'], () => statusesOf('V31', 'V32', 'V33'))
  // Pausing and resuming a waiting film must put it back in the queue, not start it beside the two
  // that run.
  await act('pause', 'V33')
  await act('resume', 'V33')
  expect(await statusesOf('V33')).toEqual(['QUEUED'])
  // The first DELETE is refused, yet the play session of V31 is still expected to close in the
  // end.
  await provoke({ address: '/', method: 'DELETE', times: 1, outcome: { type: 'refuse', status: 503 } })
  await act('remove', 'V31')
  await user.sees('V33', 'STARTED medium')
  await becomes(false, async () => (await filmsWithSession()).includes('V31'))

  // The engine is asked directly to remove the paused film, past the store, which therefore still
  // holds an id that the engine no longer knows when V33 is resumed.
  await act('pause', 'V33')
  const id = await withStore(
    user.window,
    (store) => store.getters['Contents/getVideoFromVideoId']('V33')!.offline.id,
  )
  await askEngine(user.window, 'remove', id)
  await user.operator.control.do({ type: 'end-faults' })
  await act('resume', 'V33')
  await becomes(['UNKNOWN', 'FINISHED', 'FINISHED'], () => statusesOf('V31', 'V32', 'V33'))
})

test('films that are wished for in a maintenance come after it, though nobody has read yet that it is over', async () => {
  const during = (maintenance: 'ALL_SERVICE' | null) =>
    user.operator.control.do({ type: 'scenario', change: { maintenance } })
  await during('ALL_SERVICE')
  // The press may fail while the maintenance takes over the window, so its error is dropped and
  // the statuses below decide.
  await user.downloadIn('medium', 'V34', 'V45').catch(() => undefined)
  await user.window.waitForSelector('.maintenance')
  await becomes(['QUEUED', 'QUEUED'], () => statusesOf('V34', 'V45'))
  await during(null)
  await becomes(['FINISHED', 'FINISHED'], () => statusesOf('V34', 'V45'))
  const open = await filmsWithSession()
  // A second session for either film would add a third entry here, so this also shows that waiting
  // opened just one for each.
  expect(open.filter((video) => ['V34', 'V45'].includes(video))).toEqual(['V34', 'V45'])
  // Leaves the maintenance screen, as the next test works in the same window.
  await user.press("Accéder à l'accueil")
})

test('films that are wished for abroad come when their user is home again', async () => {
  const at = (inAllowedCountry: boolean) =>
    user.operator.control.do({
      type: 'scenario',
      change: { accounts: { jeanne: { inAllowedCountry } } },
    })
  await at(false)
  await user.downloadIn('medium', 'V35', 'V42', 'V41')
  // Nobody closes the message before the second refusal has come, too.
  await becomes(2, async () => {
    const requests = await user.operator.control.journal()
    return requests.filter(({ address }) => /V(35|42|41)\/movie/.test(address)).length
  })
  // The refusal leaves the films waiting instead of ending them, unlike the refusal with code 2364
  // above.
  await becomes(['QUEUED', 'QUEUED', 'QUEUED'], () => statusesOf('V35', 'V42', 'V41'))
  await user.press('Fermer')
  expect(await message()).toBeNull()
  // The application is stopped before the account is home again, so it can learn of the change
  // only after its next start.
  await user.application.stop()
  await at(true)
  await user.start()
  await becomes(['FINISHED', 'FINISHED', 'FINISHED'], () => statusesOf('V35', 'V42', 'V41'))
})

test('a film holds one play session, though its licence fails on the way to a digital copy, or is renewed', async () => {
  // Taken before any licence fails, as the list that must be reached again at the end.
  const sessions = await filmsWithSession()
  await provoke({ address: '/licence/', times: 2, outcome: { type: 'refuse', status: 503 } })
  await withStore(user.window, async (store) => {
    const find = store.getters['Contents/getVideoFromVideoId']
    await store.dispatch('Contents/turnInDigitalCopy', find('V4')!)
    for (const id of ['V4', 'V5']) await store.dispatch('Contents/renewLicense', { video: find(id)! })
  })
  await becomes(sessions, filmsWithSession)
  expect(await message()).toBeNull()
})

test('an update of the decryption module is forgotten only when every licence has been renewed', async () => {
  const licences = () =>
    withStore(user.window, (store) =>
      store.getters['Contents/getOfflineVideos'].map(({ offline }) => offline.licenseSessionId),
    )
  const note = () => user.window.evaluate(() => localStorage.getItem('widevineUpdated'))
  const refresh = () =>
    withStore(user.window, (store) => store.dispatch('Contents/fetchCategories', { offline: false }))
  // The licence sessions as they were before the update, to tell renewed ones from old ones by
  // their ids.
  const before = await licences()
  await user.window.evaluate(() => localStorage.setItem('widevineUpdated', '2'))
  // Abroad, as the platform finds out only now.
  await provoke({ address: '/movie', outcome: { type: 'refuse', status: 403, code: 2308 } })
  await refresh()
  // With every `/movie` refused, no licence may change and the note must stay for a later attempt.
  expect([await note(), await licences()]).toEqual(['2', before])
  await user.operator.control.do({ type: 'end-faults' })

  // One passing failure for V4 must not leave its licence behind: the note may go only after V4 is
  // renewed, too.
  await provoke({ address: 'V4/movie', times: 1, outcome: { type: 'refuse', status: 503 } })
  await refresh()
  await becomes(null, note)
  const after = await licences()
  // Not one of the earlier ids may be left, which would mean a licence that was skipped.
  expect(after.filter((id) => before.includes(id))).toEqual([])
  expect(await message()).toBeNull()
})
