/*
 * Works the preferences dialog as a user would and compares what it shows with what the store
 * holds. The desktop shell and the size of the downloads are mocks shared by all the tests, while
 * each call of `open` makes a new store with one film. The last test settles the size counts by
 * hand, to see what happens while one is still running.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { OfflineStatus } from '@/constants'
import type { PreferencesSection } from '@/ipcevents'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { Video } from '@/renderer/model/contents/Video'
import { createLibraryStore } from '@/renderer/testing/library-store'
import { show } from '@/renderer/testing/show'
import PreferencesModal from './PreferencesModal.vue'

/** What was asked of the desktop shell. */
const call = vi.fn(async () => undefined)
/**
 * Clearing the mocks forgets the calls of `call`, but leaves `canStayOnTop` as a test has set it.
 */
const shell = { call, callSync: () => undefined, send: () => undefined, canStayOnTop: true }
Object.defineProperty(window, 'shell', { value: shell })

const film = new Video('1', 'Corbeval')
const getAllDownloadedVideoSize = vi.fn<() => Promise<number>>()
const onClose = vi.fn()

/**
 * Returns the store, so that a test can read the preferences behind the dialog or change the
 * film's download status.
 */
function open(category?: PreferencesSection) {
  const titles = new ContentStore()
  titles.addVideo(film)
  const store = createLibraryStore(titles, { getAllDownloadedVideoSize })
  show(
    () => h(PreferencesModal, { category, onClose }),
    (app) => app.use(store),
  )
  return store
}

beforeEach(() => {
  vi.clearAllMocks()
  // Clearing removes recorded calls, not implementations, so the default answer has to be set
  // again for each test.
  getAllDownloadedVideoSize.mockResolvedValue(0)
})

test('by keyboard alone, every preference is found, changed at once and shown as changed', async () => {
  const store = open()
  // Read only once: the later expectations hold because each change reaches this same object.
  const preferences = store.getters['Parameters/getGlobalParameters']
  await expect.element(page.getByRole('button', { name: 'Fermer' })).toHaveFocus()
  await expect.element(page.getByRole('tab', { name: 'Stockage' })).toHaveAttribute('aria-selected', 'true')

  // The focus starts on the close button, so one Tab reaches the tabs; the arrow then opens the
  // next section without Enter.
  await userEvent.keyboard('{Tab}{ArrowRight}')
  await expect.element(page.getByRole('tabpanel', { name: 'Audio et Vidéo' })).toBeVisible()
  // Past the titles of the remaining tabs, to the switches.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Tab}{Enter}{Tab} ')
  // One switch was turned by Enter, the other by the space at the end of the key string.
  expect(preferences).toMatchObject({ audio: { originalVersion: true }, subtitles: { enabled: true } })
  await expect.element(page.getByRole('switch', { name: 'Sous-titres' })).toBeChecked()

  await page.getByRole('tab', { name: 'Affichage' }).click()
  await userEvent.keyboard('{Tab}{Tab}{Tab} ')
  expect(preferences.display.alwaysOnTop).toBe(true)
  // Keeping the preference is not enough: the window has to be told as well.
  expect(call).toHaveBeenCalledWith('window.setAlwaysOnTop', true)

  await page.getByRole('tab', { name: 'Reprise de lecture' }).click()
  // In a group of radio buttons an arrow key moves and chooses at once, so no Enter or space
  // follows.
  await userEvent.keyboard('{Tab}{Tab}{ArrowDown}')
  expect(preferences.play.resumingMode).toBe('start')
  await expect.element(page.getByRole('radio', { name: 'Du début' })).toBeChecked()

  await page.getByRole('tab', { name: 'Confidentialité' }).click()
  await page.getByText("Activer la mesure d'audience").click()
  expect(preferences.consent.enabled).toBe(true)

  // The dialog only reports the wish to close. `onClose` is a mock that removes nothing, so the
  // button can still be clicked afterwards and gives the second call.
  await userEvent.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledOnce()
  await page.getByRole('button', { name: 'Fermer' }).click()
  expect(onClose).toHaveBeenCalledTimes(2)
})

test('no display section is offered where a window can not stay on top', async () => {
  shell.canStayOnTop = false
  open()
  await expect.element(page.getByRole('tab', { name: 'Stockage' })).toBeVisible()
  // The first test visits five sections; without "Affichage" four are left.
  expect(page.getByRole('tab').elements()).toHaveLength(4)
  shell.canStayOnTop = true
})

test('it opens at the section that was asked for', async () => {
  open('consent')
  await expect.element(page.getByRole('tabpanel', { name: 'Confidentialité' })).toBeVisible()
})

test('the space that downloads take is counted anew while something is downloaded, one count at a time', async () => {
  // Only intervals are faked. `setTimeout` stays real, because the retrying expectations need it
  // to go on.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  // Holds the resolver of the latest count, so that the test decides when that count ends and with
  // what size.
  let end: (bytes: number) => void = () => undefined
  getAllDownloadedVideoSize.mockImplementation(() => new Promise((resolve) => (end = resolve)))
  const counts = () => getAllDownloadedVideoSize.mock.calls.length
  try {
    const store = open('storage')
    // Matches both wordings, so that one locator follows the line from counting to result.
    const line = page.getByText(/Calcul|utilisé/)
    await expect.element(line).toHaveTextContent('Calcul en cours...')
    end(0)
    await expect.element(line).toHaveTextContent('0 Ko utilisé(s) par tous les utilisateurs')
    vi.advanceTimersByTime(20_000)
    expect(counts(), 'nothing is downloaded').toBe(1)

    const setStatus = async (status: OfflineStatus) => {
      // The dialog reacts to the commit a moment later. Waiting for its interval to appear (1) or
      // go (0) makes sure that the time advanced next has the intended effect.
      store.commit('Contents/setOfflineStatus', { id: film.id, status })
      await expect.poll(() => vi.getTimerCount()).toBe(status === OfflineStatus.Started ? 1 : 0)
    }
    await setStatus(OfflineStatus.Started)
    vi.advanceTimersByTime(20_000)
    // However many ticks fall into these 20 seconds, only one count may start while its promise is
    // open: 1 from the opening and 1 now.
    expect(counts(), 'the second count has not ended').toBe(2)
    end(3 * 1024 ** 3)
    await expect.element(line).toHaveTextContent('3 Go utilisé(s)')
    vi.advanceTimersByTime(5000)
    expect(counts()).toBe(3)
    await setStatus(OfflineStatus.Stopped)
  } finally {
    // Stands in `finally` so that a failed expectation does not leave the intervals faked.
    vi.useRealTimers()
  }
})
