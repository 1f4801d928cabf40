/*
 * Drives a started engine through `HarbexFrontEnd`, so that requests, replies and pushes pass
 * between a page and the back end as messages. A local fragment host serves the addresses, and
 * mocks stand in for the plugin that makes licence sessions. Each test gets a new engine, while
 * the host is shared by them all. The tests cover licences, secrets, refusals, subscriptions and
 * the separation of pages.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { expectLines } from '@/testing/expected-lines'
import { startEngine } from '../testing/engine'
import { startFragmentHost, type FragmentHost } from '../testing/fragment-host'
import { chosen, dashManifest } from '../testing/manifests'
import { HarbexFrontEnd, init } from './HarbexFrontEnd'

let host: FragmentHost
let engine: Awaited<ReturnType<typeof startEngine>>
const persistent = { createPersistentSession: vi.fn(), removePersistentSession: vi.fn() }
/**
 * The same token stands in this header and in the query of `address`, so one search finds a leak
 * of either.
 */
const config = { serverURL: 'https://licence.test', httpRequestHeaders: { authorization: 'secret-token' } }
const address = () => `${host.origin}/film/manifest.mpd?session=secret-token`

beforeAll(async () => {
  host = await startFragmentHost()
})
expectLines('Error occurred', "doesn't exists")
beforeEach(async () => {
  // Counts from zero in each test and gives every session its own id, which lets a test tell a
  // replaced session from its successor.
  let sessions = 0
  persistent.createPersistentSession.mockImplementation(async () => ({
    sessionId: `session-${++sessions}`,
    expirationDate: 1,
  }))
  persistent.removePersistentSession.mockResolvedValue('gone')
  engine = await startEngine({ persistent })
})
afterEach(async () => {
  await engine.end()
  vi.restoreAllMocks()
})
afterAll(() => host.stop())

test('a licence is made before the start, replaced on demand, and dropped with the download', async () => {
  const { downloads } = engine.frontEnd
  await downloads.create(address(), 'film', dashManifest())
  const first = await downloads.createPersistent('film', config)
  // `config` holds no `pssh`: it must have been added on the way to the plugin.
  expect(persistent.createPersistentSession).toHaveBeenCalledWith({ ...config, pssh: 'cHNzaA==' })
  // Without the third argument an existing session is kept, and the refusal quotes it.
  await expect(downloads.createPersistent('film', config)).rejects.toBe(
    `persistent session already exists:${JSON.stringify(first)}`,
  )
  await downloads.start('film', chosen)

  // The old session cannot be removed this once; the replacement must still succeed and be the one
  // stored with the download.
  persistent.removePersistentSession.mockRejectedValueOnce(new Error('not loaded'))
  const second = await downloads.createPersistent('film', config, true)
  expect(persistent.removePersistentSession).toHaveBeenLastCalledWith(first)
  expect(await downloads.getOfflineLink('film')).toMatchObject({ persistent: second })

  // The result of the plugin's removal is handed through to the caller.
  expect(await downloads.remove('film')).toBe('gone')
  expect(persistent.removePersistentSession).toHaveBeenLastCalledWith(second)
  // This front end uses the same engine but was given no plugin, so it refuses before any session
  // is made.
  await expect(new HarbexFrontEnd(engine.openPage()).downloads.createPersistent('film', config)).rejects.toBe(
    'No persistent plugin initialized',
  )
})

test("secrets stay out of the back end's messages and of the console", async () => {
  const { downloads } = engine.frontEnd
  const console = (['log', 'error'] as const).map((method) => vi.spyOn(globalThis.console, method))
  await downloads.create(address(), 'film', dashManifest())
  await downloads.createPersistent('film', config)
  // The error is taken as a value, so that its code and its text can be checked together.
  const refusal: unknown = await downloads.create(address(), 'other', 'no manifest').catch((each) => each)
  expect(refusal).toMatchObject({ code: 19, msg: expect.not.stringContaining('secret-token') })
  const sent = engine.messages.filter((message) => JSON.stringify(message).includes('createPersistent'))
  expect(JSON.stringify(sent)).not.toContain('secret-token')
  const written = console.flatMap(({ mock }) => mock.calls)
  // Shows that the failure was logged at all; otherwise the check for the token below would pass
  // on an empty console.
  expect(written.flat().join(' ')).toContain('Error occurred')
  expect(written.flat().join(' ')).not.toContain('secret-token')
})

// Each row gives a name, the call and the fields that its error must have; other fields of the
// error are not compared.
test.each<[string, (downloads: HarbexFrontEnd['downloads']) => Promise<unknown>, object]>([
  ['an invalid id', (downloads) => downloads.create(address(), 'a/b', dashManifest()), { code: 11 }],
  ['a manifest that is none', (downloads) => downloads.create(address(), 'film', '<a'), { code: 19 }],
  ['a download that was never created', (downloads) => downloads.start('film', chosen), { code: 100 }],
  [
    'information on nothing',
    (downloads) => downloads.info('film'),
    { code: 21, details: { message: 'wrong parameter' } },
  ],
  [
    'a folder above',
    (downloads) => downloads.remove('..'),
    { code: 1, details: { message: 'manifestId is missing' } },
  ],
  ['a link to nothing', (downloads) => downloads.getOfflineLink('film'), { code: 1 }],
  ['data for nothing', (downloads) => downloads.saveData('film', 1), { code: 100 }],
  ['a stop of nothing', (downloads) => downloads.stop('film'), { code: 14, keys: [{ manifestId: 'film' }] }],
  ['a stop of all', (downloads) => downloads.stopAll(), { code: 14 }],
  ['a removal of all', (downloads) => downloads.removeAllUnfinished(), { code: 20 }],
  ['a subscription to nothing', (downloads) => downloads.subscribe('film', 10), { code: 100 }],
])('%s is refused', async (_what, call, error) => {
  await expect(call(engine.frontEnd.downloads)).rejects.toMatchObject({
    ...error,
    errorId: expect.stringMatching(/^\d+$/) as string,
  })
})

test('each page gets its own pushes, until it is left', async () => {
  const other = engine.openPage()
  const { downloads } = new HarbexFrontEnd(other)
  await engine.frontEnd.downloads.create(address(), 'film', dashManifest())
  const [mine, theirs] = [vi.fn(), vi.fn()]
  await downloads.subscribe(['film'], 500, undefined, theirs)
  // Leaving must end the subscription in the back end, although nobody unsubscribed.
  other.leave()
  await engine.frontEnd.downloads.subscribe('film', 1000, undefined, mine)
  // The other page's subscription had the shorter interval: its push would have come first.
  await expect.poll(() => mine).toHaveBeenCalledTimes(1)
  expect(mine).toHaveBeenCalledWith(null, expect.objectContaining({ status: 'BROKEN', left: 0 }))
  expect(theirs).not.toHaveBeenCalled()
})

test('a last message ends only the subscription that it is for', async () => {
  const { downloads } = engine.frontEnd
  await downloads.create(address(), 'film', dashManifest())
  const [early, late] = [vi.fn(), vi.fn()]
  // Both follow the same download, and each is to get a single, last push. If the one after 10 ms
  // ended both subscriptions, `late` would never be called.
  await downloads.subscribe('film', 500, undefined, late)
  await downloads.subscribe('film', 10, undefined, early)
  await expect.poll(() => late).toHaveBeenCalledTimes(1)
  // Checked only after the push at 500 ms: an `early` subscription that was still running would
  // have been called many times by then.
  expect(early).toHaveBeenCalledTimes(1)
})

test('a page cannot speak for another, and hears when there is no such operation', async () => {
  const [page, other] = [engine.openPage(), engine.openPage()]
  const heard = vi.fn()
  const heardByOther = vi.fn()
  page.on('', heard)
  other.on('', heardByOther)
  // `constructor` is inherited by every object, so a plain property lookup would find it; it must
  // count as unknown. The unreadable `args` must not prevent the reply.
  const request = { promiseId: '1', method: 'downloads.constructor', args: 'no JSON' }
  // The sender and the named window differ, so neither page may get a reply to this request.
  page.send('', { ...request, windowId: other.windowId })
  // The same request under the page's own id is answered, which shows that the silence above comes
  // from the wrong id.
  page.send('', { ...request, windowId: page.windowId })
  await expect.poll(() => heard).toHaveBeenCalled()
  expect(heard).toHaveBeenCalledWith({
    promiseId: '1',
    status: 'ERROR',
    error: "Provided method 'downloads.constructor' doesn't exists",
  })
  expect(heardByOther).not.toHaveBeenCalled()
})

test('a page has one front end', () => {
  const first = init(engine.openPage())
  // The later call gets the existing front end; its own page and plugin are not used.
  expect(init(engine.openPage(), persistent)).toBe(first)
})
