/** The whole life of a download in the running application, against the operator's services. */
import { readdir } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Fault } from '../operator/http/faults'
import { becomes, eventually } from './application'
import { testUser, type TestUser } from './user'
import { withStore } from './window-store'

let user: TestUser
beforeAll(async () => {
  user = await testUser()
})
afterAll(() => user.leave())

const statusOf = (id: string) =>
  withStore(
    user.window,
    (store, video) => {
      const { status, downloadProgress } = store.getters['Contents/getVideoFromId'](video)?.offline ?? {}
      return { status, downloadProgress }
    },
    id,
  )

/**
 * Looks the video up in the store at the moment of the call, so the action gets its present state.
 * One cast serves the four actions, since they are dispatched with the same payload.
 */
const act = (name: 'pause' | 'resume' | 'remove' | 'download', id: string) =>
  withStore(
    user.window,
    (store, [action, video]) =>
      store.dispatch(`Contents/${action}` as 'Contents/pause', {
        video: store.getters['Contents/getVideoFromId'](video!)!,
      }),
    [name, id],
  )

test('a film is downloaded, paused, taken up again, finished after a kill, and given back when it is removed', async () => {
  await user.signOnAs('camille')
  const film = await user.findFilm()
  const status = async () => (await statusOf(film)).status
  // Slow fragments keep the film unfinished long enough to be paused, resumed and killed on the
  // way.
  await user.operator.control.do({ type: 'fault', fault: { address: '.m4s', delay: 2000 } })
  await act('download', film)
  // A progress of 0 becomes undefined, which means not yet, so the pause comes after some data has
  // arrived.
  await eventually('some of it is here', async () => (await statusOf(film)).downloadProgress || undefined)
  await act('pause', film)
  await becomes('STOPPED', status)

  await act('resume', film)
  await becomes('STARTED', status)
  // The kill leaves no time to save anything. After the restart nobody dispatches resume, so
  // FINISHED shows that the application went on by itself from what was on the disk.
  await user.application.stop('SIGKILL')
  await user.operator.control.do({ type: 'end-faults' })
  await user.start()
  await becomes('FINISHED', status)
  expect(await readdir(user.videos)).toHaveLength(1)

  await act('remove', film)
  expect(await statusOf(film)).toEqual({ status: 'UNKNOWN', downloadProgress: 0 })
  expect(await readdir(user.videos)).toEqual([])
  // Giving back is a DELETE request to the operator, expected once for the one film in spite of
  // pause and kill.
  const releases = (await user.operator.control.journal()).filter(({ method }) => method === 'DELETE')
  expect(releases).toHaveLength(1)
})

/**
 * Each row has the words for the test's title and a part of the address that marks the step. The
 * same part picks the request to disturb and finds it in the journal.
 */
const steps = [
  ['is asked for', '/movie'],
  ['is created', '.mpd'],
  ['gets its licence', '/licence/'],
] as const

/** Resolves when the request that the fault delays is under way. */
async function downloadUpTo(fault: Fault, film: string): Promise<void> {
  // An older request to the same address would otherwise end the wait below at once.
  await user.operator.control.do({ type: 'clear-journal' })
  await user.operator.control.do({ type: 'fault', fault })
  // Does not wait for the end of the download.
  await withStore(
    user.window,
    (store, id) =>
      void store.dispatch('Contents/download', { video: store.getters['Contents/getVideoFromId'](id)! }),
    film,
  )
  await eventually('the platform is asked', async () =>
    (await user.operator.control.journal()).find(({ address }) => address.includes(fault.address)),
  )
}

test.each(steps)(
  'a sign-out while a download %s is no failure, and it comes when its user is back',
  async (_, address) => {
    const film = await user.findFilm()
    // One second leaves room for the sign-out while the request is open, and times: 1 spares the
    // later attempt.
    await downloadUpTo({ address, delay: 1000, times: 1 }, film)
    // The search starts at this offset, so a line about the film from an earlier step is not
    // mistaken for this one.
    const told = user.application.output().length
    await withStore(user.window, (store) => store.dispatch('Authentication/disconnect'))
    await eventually('the download is given up', () =>
      user.application.output().includes(`${film} was left before it started`, told) ? true : undefined,
    )
    // No new download is dispatched: signing on must be enough to take it up.
    await user.signOnAs('camille')
    await becomes('FINISHED', async () => (await statusOf(film)).status)
    expect(await user.window.$('.message-overlay')).toBeNull()
    await act('remove', film)
    // No play session may stay open at the platform once the film is removed; an empty object
    // means that none is left.
    await becomes({}, async () => (await user.operator.control.state()).openPlaySessions)
  },
)

test.each(steps)(
  'a download that %s (%s) is cancelled at once, though nobody answers',
  async (_, address) => {
    const film = await user.findFilm()
    // Ten minutes, so the removal has to succeed while the request hangs. The status is then read
    // once, without a wait, which is what proves the cancelling immediate.
    await downloadUpTo({ address, delay: 600_000 }, film)
    await act('remove', film)
    expect((await statusOf(film)).status).toBe('UNKNOWN')
    // Now the held request can end, and a play session that opens this late must be closed as
    // well.
    await user.operator.control.do({ type: 'end-faults' })
    await becomes({}, async () => (await user.operator.control.state()).openPlaySessions)
  },
)

test.each([
  ...steps.map((step) => [...step, 'goes'] as const),
  ['is asked for', '/movie', 'fails unnoticed'] as const,
])(
  'a download that %s (%s) when the network %s comes by itself once that is back',
  async (_, address, end) => {
    const film = await user.findFilm()
    const failure = new Promise<void>((resolve) => {
      user.window.on('requestfailed', (request) => request.url().includes(address) && resolve())
    })
    await downloadUpTo({ address, delay: 1000, outcome: { type: 'drop' } }, film)
    // The last row passes false, the others true. Either way the request must have failed before
    // the network returns, or there would be nothing to recover from.
    await user.loseNetwork(end === 'goes')
    await failure
    await user.regainNetwork()
    await becomes('FINISHED', async () => (await statusOf(film)).status)
    expect(await user.window.$('.message-overlay')).toBeNull()
    await act('remove', film)
  },
)

test('a download that the user leaves for offline mode before it is asked for waits until he is back', async () => {
  const film = await user.findFilm()
  await withStore(
    user.window,
    async (store, id) => {
      const video = () => store.getters['Contents/getVideoFromId'](id!)!
      void store.dispatch('Contents/download', { video: video() })
      // The poll runs inside the page and yields to the event loop at each turn, so goOffline
      // follows as soon as CREATING shows; from outside, the request might already be under way.
      while (video().offline.status !== 'CREATING') await new Promise((again) => setTimeout(again))
      await store.dispatch('Authentication/goOffline')
    },
    film,
  )
  await becomes('QUEUED', async () => (await statusOf(film)).status)
  await withStore(user.window, (store) => store.dispatch('Authentication/goOnline'))
  await becomes('FINISHED', async () => (await statusOf(film)).status)
  // It would say that his session has ended.
  expect(await user.window.$('.message-overlay')).toBeNull()
  await act('remove', film)
})

test('steps are counted once the user agrees, and nothing is asked or sent before', async () => {
  const requests = async () =>
    (await user.operator.control.journal()).filter(({ address }) => /^\/(gid|analytics)/.test(address))
  expect(await requests()).toEqual([])
  await withStore(user.window, (store) => store.commit('Parameters/setConsent', true))
  await withStore(user.window, (store) => store.dispatch('Authentication/goOffline'))
  await withStore(user.window, (store) => store.dispatch('Authentication/goOnline'))
  await eventually('a hit of the signed-in user', async () =>
    (await requests()).some(({ address }) => address.startsWith('/analytics/')) ? true : undefined,
  )
})
