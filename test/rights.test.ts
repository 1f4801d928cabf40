/** What the user may watch follows the dates of his rights, also after a wrong clock or a sleep of the machine. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { becomes } from './application'
import { testCustomer, type TestUser } from './user'
import { withStore } from './window-store'

let user: TestUser
beforeAll(async () => {
  user = await testCustomer()
})
afterAll(() => user.leave())

/** Sets the page's clock so many days ahead. Its timers don't notice, as after the machine's sleep. */
const setClock = (days: number) =>
  user.window.evaluate((ahead) => {
    Date.now = () => Math.round(performance.timeOrigin + performance.now() + ahead)
  }, days * 86_400_000)

/** Whether a search would find the video. */
const isListed = (videoId: string) =>
  withStore(
    user.window,
    (store, id) => {
      const customer = store.getters['Authentication/currentUser']
      return store.getters['Contents/getAllVideos'](customer, false).some((video) => video.videoId === id)
    },
    videoId,
  )

const refresh = () =>
  withStore(user.window, (store) => store.dispatch('Contents/fetchCategories', { offline: false }))

test('a clock that was wrong once hides no bought film', async () => {
  await user.download('V3')
  await user.sees('V3', 'FINISHED medium')
  await setClock(500)
  await refresh()
  await becomes(false, () => isListed('V3'))
  await setClock(0)
  await refresh()
  await becomes(true, () => isListed('V3'))
  await user.application.stop()
  await user.start()
  await becomes(true, () => isListed('V3'))
})

test('a rental that has ended while the machine slept is gone when it wakes', async () => {
  // After a start, the platform lists it a moment later than what is on this machine.
  await user.sees('V5', 'UNKNOWN medium')
  await user.download('V5')
  await user.sees('V5', 'FINISHED medium')
  expect(await user.films()).toContain('V5')
  await setClock(2)
  // The message of the main process when the machine wakes up.
  await user.window.evaluate("__shellReceive({ kind: 'message', channel: 'power_resume', args: [] })")
  await becomes(false, async () => (await user.films()).includes('V5'))
})

test('a rental that ends behind the question where to begin closes as one that has ended', async () => {
  await user.download('V1')
  await user.sees('V1', 'FINISHED medium')
  await withStore(user.window, async (store) => {
    const { id } = store.getters['Contents/getVideoFromVideoId']('V1')!
    store.commit('Parameters/setResumingMode', 'ask')
    await store.dispatch('Contents/setCurrentPlaybackPosition', { id, position: 5 })
  })
  await user.press('Mes téléchargements', 'tab')
  await user.press('Lire Sapin d’août')
  await user.window.waitForSelector('::-p-text(Reprise de lecture)')
  await setClock(10)
  await user.press('Oui')
  await user.window.waitForSelector('::-p-text(Sapin d’août a expiré, vous ne pouvez plus la visionner)')
  expect(await user.window.$('::-p-text(introuvable)')).toBeNull()
})
