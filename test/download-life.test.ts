/** The whole life of a download in the running application, against the operator's services. */
import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { eventually, temporaryHome, type Application } from './application'
import { testOperator, type TestOperator } from './operator'
import { withStore } from './window-store'

let operator: TestOperator
let home: Awaited<ReturnType<typeof temporaryHome>>
let application: Application
let window: Page

beforeAll(async () => {
  operator = await testOperator()
  home = await temporaryHome()
  await mkdir(join(home.path, 'Videos'))
  await start()
})
afterAll(async () => {
  await application.stop()
  await operator.close()
  await home.remove()
})

async function start(): Promise<void> {
  application = await operator.startApplication(home.path)
  window = await application.page('/index.html')
}

async function signOnAs(customer: string): Promise<void> {
  await withStore(window, (store) => store.dispatch('Authentication/goLogin'))
  const signOn = await application.page('/sso/page')
  await (await signOn.waitForSelector(`button[value=${customer}]`))!.click()
}

const statusOf = (id: string) =>
  withStore(
    window,
    (store, video) => {
      const { status, downloadProgress } = store.getters['Contents/getVideoFromId'](video)?.offline ?? {}
      return { status, downloadProgress }
    },
    id,
  )

const becomes = (id: string, wanted: string) =>
  eventually(
    `the download is ${wanted}`,
    async () => (await statusOf(id)).status === wanted || undefined,
  ).catch(async (error: Error) => {
    throw new Error(`${error.message}, but ${JSON.stringify(await statusOf(id))}`, { cause: error })
  })

const act = (name: 'pause' | 'resume' | 'remove' | 'download', id: string) =>
  withStore(
    window,
    (store, [action, video]) =>
      store.dispatch(`Contents/${action}` as 'Contents/pause', {
        video: store.getters['Contents/getVideoFromId'](video!)!,
      }),
    [name, id],
  )

test('a film is downloaded, paused, taken up again, finished after a kill, and given back when it is removed', async () => {
  await signOnAs('camille')
  const film = await eventually('the library', () =>
    withStore(window, (store) => {
      const user = store.getters['Authentication/currentUser']
      return store.getters['Contents/getAllVideos'](user, false).find((video) => video.isMovie)?.id
    }),
  )
  await operator.control.do({ type: 'fault', fault: { address: '.m4s', delay: 300 } })
  await act('download', film)
  await eventually('some of it is here', async () => (await statusOf(film)).downloadProgress || undefined)
  await act('pause', film)
  await becomes(film, 'STOPPED')

  await act('resume', film)
  await becomes(film, 'STARTED')
  await application.stop('SIGKILL')
  await operator.control.do({ type: 'end-faults' })
  await start()
  await becomes(film, 'FINISHED')
  const films = join(home.path, 'Videos', 'wnx')
  expect(await readdir(films)).toHaveLength(1)

  await act('remove', film)
  expect(await statusOf(film)).toEqual({ status: 'UNKNOWN', downloadProgress: 0 })
  expect(await readdir(films)).toEqual([])
  const releases = (await operator.control.journal()).filter(({ method }) => method === 'DELETE')
  expect(releases).toHaveLength(1)
})

test('steps are counted once the user agrees, and nothing is asked or sent before', async () => {
  const requests = async () =>
    (await operator.control.journal()).filter(({ address }) => /^\/(gid|analytics)/.test(address))
  expect(await requests()).toEqual([])
  await withStore(window, (store) => store.commit('Parameters/setConsent', true))
  await withStore(window, (store) => store.dispatch('Authentication/goOffline'))
  await withStore(window, (store) => store.dispatch('Authentication/goOnline'))
  await eventually('a hit of the signed-in user', async () =>
    (await requests()).some(({ address }) => address.startsWith('/analytics/')) ? true : undefined,
  )
})
