/** The whole life of a download in the running application, against the operator's services. */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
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
  await user.operator.control.do({ type: 'fault', fault: { address: '.m4s', delay: 300 } })
  await act('download', film)
  await eventually('some of it is here', async () => (await statusOf(film)).downloadProgress || undefined)
  await act('pause', film)
  await becomes('STOPPED', status)

  await act('resume', film)
  await becomes('STARTED', status)
  await user.application.stop('SIGKILL')
  await user.operator.control.do({ type: 'end-faults' })
  await user.start()
  await becomes('FINISHED', status)
  const films = join(user.home, 'Videos', 'wnx')
  expect(await readdir(films)).toHaveLength(1)

  await act('remove', film)
  expect(await statusOf(film)).toEqual({ status: 'UNKNOWN', downloadProgress: 0 })
  expect(await readdir(films)).toEqual([])
  const releases = (await user.operator.control.journal()).filter(({ method }) => method === 'DELETE')
  expect(releases).toHaveLength(1)
})

test.each([
  ['is asked for', '/movie'],
  ['is created', '.mpd'],
  ['gets its licence', '/licence/'],
])('a sign-out while a download %s is no failure, and it comes when its user is back', async (_, address) => {
  const film = await user.findFilm()
  await user.operator.control.do({ type: 'clear-journal' })
  await user.operator.control.do({ type: 'fault', fault: { address, delay: 1000, times: 1 } })
  // Its own end is not waited for.
  await withStore(
    user.window,
    (store, id) =>
      void store.dispatch('Contents/download', { video: store.getters['Contents/getVideoFromId'](id)! }),
    film,
  )
  await eventually(
    'the platform is asked',
    async () =>
      (await user.operator.control.journal()).some((request) => request.address.includes(address)) ||
      undefined,
  )
  const told = user.application.output().length
  await withStore(user.window, (store) => store.dispatch('Authentication/disconnect'))
  await eventually('the download is given up', () =>
    user.application.output().includes(`${film} was left before it started`, told) ? true : undefined,
  )
  await user.signOnAs('camille')
  await becomes('FINISHED', async () => (await statusOf(film)).status)
  expect(await user.window.$('.message-overlay')).toBeNull()
  await act('remove', film)
  await becomes({}, async () => (await user.operator.control.state()).openPlaySessions)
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
