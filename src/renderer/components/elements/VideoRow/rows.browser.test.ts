/*
 * Mounts the rows for episodes and for the films of a pack, and checks what they offer according
 * to the rights of the user and the state of the download. The first test replaces the global
 * `shell`, so opening an address is only recorded, first with success, then with a failure, then
 * offline. The second walks through a row with the Tab key.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { CommercializationUsage, OfflineStatus } from '@/constants'
import { IPCEvents } from '@/ipcevents'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { Video } from '@/renderer/model/contents/Video'
import { expectLines } from '@/testing/expected-lines'
import { createLibraryStore } from '@/renderer/testing/library-store'
import { show } from '@/renderer/testing/show'
import { subscribe } from '@/renderer/utils/subscriptions'
import EpisodeRow from './EpisodeRow.vue'
import PackVideoRow from './PackVideoRow.vue'

/**
 * The title doubles as the id, which is how "E2" gets into the address of the portal. The download
 * counts as finished until a test changes it.
 */
function video(title: string, commercializationUsage: CommercializationUsage): Video {
  const made = Object.assign(new Video(title, title), {
    parentId: 'S1',
    duration: 52,
    commercializationUsage,
  })
  Object.assign(made.offline, { status: OfflineStatus.Finished, downloadProgress: 100 })
  return made
}

test('an episode that the user has not bought leads to the portal, while he is online', async () => {
  const store = createLibraryStore(new ContentStore(), {})
  const call = vi.fn(() => Promise.resolve())
  // Gives the same answer to every message; its link is the base of the address expected below.
  const sendSync = () => ({ LINK: { VOD_LINK: 'https://portal/' } })
  vi.stubGlobal('shell', { call, sendSync, send: () => undefined })
  onTestFinished(() => void vi.unstubAllGlobals())
  const { Sell, Unknwon } = CommercializationUsage
  show(
    () =>
      h('table', [
        h(EpisodeRow, { video: video('E1', Sell) }),
        h(EpisodeRow, { video: video('E2', Unknwon) }),
      ]),
    (app) => app.use(store),
  )
  const [bought, offered] = page
    .getByRole('row')
    .elements()
    .map((row) => (row as HTMLTableRowElement).cells)
  expect([...bought!].map((cell) => cell.innerText.trim())).toEqual([
    'E1',
    '52 min',
    '',
    'Visionnage à volonté',
    '',
  ])
  // The row of an episode that was not bought has two cells, and the second spans four columns: 1
  // + 4 fills the five of the other row.
  expect([...offered!].map((cell) => cell.colSpan)).toEqual([1, 4])

  await userEvent.click(page.getByRole('link', { name: 'E2' }))
  const address = 'https://portal/serie/S1/titre/episode/E2/episode'
  expect(call.mock.calls).toEqual([['app.openExternal', address]])
  expectLines('The browser did not open')
  // From here on opening fails, and the address is expected in an event so that it can still be
  // shown to the user.
  call.mockRejectedValue(new Error('There is no browser'))
  const failed = vi.fn()
  // `subscribe` returns the function that ends the subscription, which is run when the test is
  // over.
  onTestFinished(subscribe(IPCEvents.LINK_NOT_OPENED, failed))
  await userEvent.click(page.getByRole('link', { name: 'E2' }))
  expect(failed).toHaveBeenCalledWith(address)
  store.commit('Authentication/setOffline' as never, true as never)
  await userEvent.click(page.getByRole('link', { name: 'E2' }))
  // The two calls are the success and the failure; the offline click adds none.
  expect(call).toHaveBeenCalledTimes(2)
})

test('every control of a row is a stop of its own for the keyboard', async () => {
  const film = video('Corbeval', CommercializationUsage.Sell)
  // A running download gives the row a pause button besides the menu and the play button.
  film.offline.status = OfflineStatus.Started
  show(
    () => h('ol', h(PackVideoRow, { video: film })),
    (app) => app.use(createLibraryStore(new ContentStore(), {})),
  )
  const names: (string | null)[] = []
  for (let stop = 0; stop < 3; stop++) {
    await userEvent.keyboard('{Tab}')
    names.push(document.activeElement!.getAttribute('aria-label'))
  }
  expect(names).toEqual(["Plus d'actions", 'Mettre en pause le téléchargement Corbeval', 'Lire Corbeval'])
})
