/** What a second of trouble costs the user: nothing. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Outcome } from '../operator/http/faults'
import { answerFirstQuestion, becomes } from './application'
import { testUser, type TestUser } from './user'
import { withStore } from './window-store'

let user: TestUser
beforeAll(async () => {
  user = await testUser()
  await answerFirstQuestion(user.window)
  await user.signOnAs('jeanne')
  await user.sees('V4', 'UNKNOWN medium')
})
afterAll(() => user.leave())

const provoke = (address: string, outcome: Outcome) =>
  user.operator.control.do({ type: 'fault', fault: { address, times: 1, outcome } })

test('ten films come without a press, though each request on their way fails at first', async () => {
  const wishes = ['V2', 'V3', 'V4', 'V5', 'V6', 'V7', 'V8', 'V9', 'V10', 'V12']
  for (const address of ['/articles/', '/movie', '.mpd', '/licence/', '.m4s']) {
    await provoke(address, { type: 'refuse', status: 500 })
    await provoke(address, { type: 'refuse', status: 503 })
    await provoke(address, { type: 'page' })
  }
  await user.downloadIn('medium', ...wishes)
  await becomes(
    wishes.map(() => 'FINISHED'),
    () => statusesOf(wishes),
  )
  expect(await user.window.$('.message-overlay')).toBeNull()
  expect((await user.operator.control.state()).faults).toEqual([])
})

const statusesOf = (videoIds: string[]) =>
  withStore(
    user.window,
    (store, ids) =>
      ids!.map((id) => store.getters['Contents/getVideoFromVideoId'](id)!.offline.status as string),
    videoIds,
  )
