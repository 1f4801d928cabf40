/** What is removed leaves nothing on the disk, whatever the platform says. */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { becomes, eventually } from './application'
import { askEngine } from './download-engine'
import { testCustomer, type TestUser } from './user'
import { withStore } from './window-store'

/**
 * One user serves all the tests in turn. Each of the first four leaves no film behind, and the
 * tests after them count on that when they compare the whole list of films.
 */
let user: TestUser
beforeAll(async () => {
  user = await testCustomer()
})
// Runs after a failed test too, so neither a lost network nor the short licence of the rental test
// reaches the next one.
afterEach(async () => {
  await user.regainNetwork()
  await user.operator.control.do({ type: 'scenario', change: { licence: null } })
})
afterAll(() => user.leave())

const releasesAnswer = (status: number, times?: number) => {
  const fault = {
    address: '/videos/PS',
    method: 'DELETE',
    times,
    outcome: { type: 'refuse', status },
  } as const
  return user.operator.control.do({ type: 'fault', fault })
}
const openPlaySessions = async () => (await user.operator.control.state()).openPlaySessions

test('films go though the platform fails to take their play sessions back, which it does later', async () => {
  await user.download('V4')
  await user.sees('V4', 'FINISHED medium')
  // Set only when V4 is whole, so that V10 alone is slowed down and is removed in the middle of
  // its download.
  await user.operator.control.do({ type: 'fault', fault: { address: '.m4s', delay: 10_000 } })
  await user.download('V10')
  await user.sees('V10', 'STARTED medium')

  // Two refusals for two films: the removals must succeed on the disk all the same.
  await releasesAnswer(500, 2)
  await withStore(
    user.window,
    (store, ids) => {
      for (const id of ids!) {
        const video = store.getters['Contents/getVideoFromVideoId'](id)!
        // A rejected removal is swallowed here because the test judges by what is left on the disk
        // and in the engine.
        store.dispatch('Contents/remove', { video }).catch(() => undefined)
      }
    },
    ['V4', 'V10'],
  )
  await becomes([], () => user.films())
  expect(await askEngine(user.window, 'getList')).toEqual([])
  // The network goes and returns to give the application an occasion to release the sessions
  // again, and the operator must end up with none open.
  await user.loseNetwork()
  await user.regainNetwork()
  await becomes({}, openPlaySessions)
})

test('a rental that has ended goes though the platform no longer knows its play session', async () => {
  await releasesAnswer(404)
  await user.operator.control.do({ type: 'scenario', change: { licence: { type: 'lasts', seconds: 2 } } })
  await user.download('V5')
  // Waits until the operator has really answered a release with 404; without this, the film could
  // vanish before the case under test has occurred.
  await eventually('its play session is given back', async () =>
    (await user.operator.control.journal()).some(
      ({ method, status }) => method === 'DELETE' && status === 404,
    )
      ? true
      : undefined,
  )
  await becomes([], () => user.films())
  expect(await user.window.$('.message-overlay')).toBeNull()
})

test('a film that is removed while it becomes a digital copy goes without a message', async () => {
  await user.download('V6')
  await user.sees('V6', 'FINISHED medium')
  await user.operator.control.do({ type: 'fault', fault: { address: '/licence/', delay: 3000 } })
  await withStore(user.window, async (store) => {
    const video = store.getters['Contents/getVideoFromVideoId']('V6')!
    // Not awaited yet, so the removal overtakes a backup whose licence is held up for three
    // seconds. Awaiting it at the end makes a rejected backup fail the test.
    const saved = store.dispatch('Contents/backupVideos', [video])
    await store.dispatch('Contents/remove', { video })
    await saved
  })
  await becomes([], () => user.films())
  expect(await user.window.$('.message-overlay')).toBeNull()
})

test('films that are removed together all go, though their user signs out at once', async () => {
  const videos = ['V4', 'V6', 'V211']
  for (const id of videos) await user.download(id)
  for (const id of videos) await user.sees(id, 'FINISHED medium')
  await withStore(
    user.window,
    (store, ids) => {
      const films = ids!.map((id) => store.getters['Contents/getVideoFromVideoId'](id)!)
      // Neither action is awaited: the sign-out begins while the removals are still under way.
      void store.dispatch('Contents/removeVideos', { videos: films })
      void store.dispatch('Authentication/disconnect')
    },
    videos,
  )
  await becomes([], () => user.films())
  await user.signOnAs('jeanne')
  await user.sees('V4', 'UNKNOWN medium')
  // Checked again after the new sign-on, which must not bring any of the films back.
  expect(await user.films()).toEqual([])
})

test('films of which the browser has lost the records stay until they are downloaded again', async () => {
  for (const film of ['V2', 'V4']) await user.download(film)
  for (const film of ['V2', 'V4']) await user.sees(film, 'FINISHED medium')
  await user.window.evaluate(
    () =>
      new Promise((resolve, reject) => {
        const opened = indexedDB.open('downloadStore')
        opened.onerror = reject
        opened.onsuccess = () => {
          // Empties the records alone and leaves the films' files in place. The promise waits for
          // the transaction to complete, since a successful request does not yet mean that its
          // change is committed.
          const loss = opened.result.transaction('keyvaluepairs', 'readwrite')
          loss.objectStore('keyvaluepairs').clear()
          loss.oncomplete = resolve
        }
      }),
  )
  // Killed rather than stopped, so that the application can't write its records back on its way
  // out.
  await user.application.stop('SIGKILL')
  await user.start()
  await user.sees('V4', 'UNKNOWN medium')
  await user.sees('V2', 'UNKNOWN medium')
  expect(await user.films()).toEqual(['V2', 'V4'])
  await user.download('V4')
  await user.sees('V4', 'FINISHED medium')
  // A film with two versions on the disk would be listed twice, so a single V4 shows that the new
  // download has taken the place of the orphaned one.
  await becomes(['V2', 'V4'], () => user.films())
})
