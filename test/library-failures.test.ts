/** What is known of the user's library stays in sight when the platform is silent, or answers what makes no sense. */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { becomes } from './application'
import { testCustomer, type TestUser } from './user'
import { withStore } from './window-store'

let user: TestUser
/**
 * The headings as they stand online with one film downloaded. The tests below compare the library
 * with this after each disturbance, so it has to be read before the first of them.
 */
let all: (string | null)[]
beforeAll(async () => {
  user = await testCustomer()
  await user.download('V4')
  await user.sees('V4', 'FINISHED medium')
  all = await categories()
  // Offline there is a single heading. Were the full list as short, a library that never came back
  // could pass for a complete one.
  expect(all.length).toBeGreaterThan(2)
})
afterEach(() => user.regainNetwork())
afterAll(() => user.leave())

/** The names of the categories in sight, with the numbers of their titles. */
const categories = () =>
  user.window.$$eval('.view__container h2', (names) => names.map(({ textContent }) => textContent))

const go = (where: 'Offline' | 'Online') =>
  withStore(
    user.window,
    (store, side) => store.dispatch(`Authentication/go${side!}` as 'Authentication/goOnline'),
    where,
  )

test('all titles come by themselves though the first request for them failed with the network', async () => {
  await go('Offline')
  // Offline, the one downloaded film is all that is left, hence the 1. Waiting for it makes sure
  // that the full list seen later has come anew.
  await becomes(['Films (1)'], categories)
  await user.operator.control.do({
    type: 'fault',
    fault: { address: 'my-videos', outcome: { type: 'drop' } },
  })
  // Listens before going online, because the request may fail before `go` has returned.
  const failure = new Promise<void>((resolve) => {
    user.window.on('requestfailed', (request) => request.url().includes('my-videos') && resolve())
  })
  await go('Online')
  await failure
  await user.loseNetwork()
  await user.regainNetwork()
  await becomes(all, categories)
})

test('a platform that stumbles for a moment costs nobody his library, nor a word', async () => {
  for (const [address, outcome] of [
    ['/catalogs/C1', { type: 'refuse', status: 500 }],
    ['/categories/K1', { type: 'refuse', status: 503 }],
    ['/categories/K2', { type: 'page' }],
    ['/articles', { type: 'drop' }],
  ] as const) {
    await user.operator.control.do({ type: 'fault', fault: { address, times: 2, outcome } })
  }
  await withStore(user.window, (store) => store.dispatch('Contents/fetchCategories', { offline: false }))
  // An empty list means that each fault was met twice and used up. Without this check the test
  // would also pass if the requests had never been made.
  expect((await user.operator.control.state()).faults).toEqual([])
  expect(await categories()).toEqual(all)
  expect(await user.window.$('.message-overlay')).toBeNull()
})

test.each([
  ['the catalogue', '/catalogs/C1'],
  ['a category', '/categories/K1'],
])('an answer that is not %s is told, and the library stays behind the message', async (_, address) => {
  const outcome = { type: 'refuse', status: 200, message: 'x' } as const
  // One failure more than the two that the test above gets over without a word.
  await user.operator.control.do({ type: 'fault', fault: { address, times: 3, outcome } })
  await withStore(user.window, async (store) => {
    // Caught inside the window, as the rejection would otherwise end the test before it has looked
    // at the library and the message.
    await store.dispatch('Contents/fetchCategories', { offline: false }).catch(() => undefined)
  })
  await becomes(all, categories)
  await user.window.waitForSelector('.message-overlay')
})

test('the films on this machine are there while the platform is silent, in offline mode, too', async () => {
  await user.application.stop()
  await user.operator.control.do({ type: 'fault', fault: { address: 'my-videos', delay: 100_000 } })
  await user.start()
  await user.press('Mes téléchargements', 'tab')
  await user.window.waitForSelector('#V4')
  await go('Offline')
  // The disabled tab is the sign that offline mode has been reached. Only then does a second look
  // for the film say something new.
  await user.window.waitForSelector('::-p-aria([name="Mes vidéos"][role="tab"]):disabled')
  await user.window.waitForSelector('#V4')
})
