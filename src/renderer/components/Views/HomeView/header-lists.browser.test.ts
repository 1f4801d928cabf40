/*
 * Checks the two lists that open from buttons in the header, downloads and notifications, against
 * a real store. Both tests change or read that store while the component is mounted, so they cover
 * what a list shows and also when it closes, where the focus goes and what remains of its entries.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { OfflineStatus } from '@/constants'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { Video } from '@/renderer/model/contents/Video'
import { createLibraryStore } from '@/renderer/testing/library-store'
import { show } from '@/renderer/testing/show'
import DownloadIndicator from './DownloadIndicator.vue'
import HeaderNotification from './HeaderNotification.vue'

/**
 * Each call makes a new object with the same id, as a refresh of the library does; only the id
 * links it to the one before.
 */
function film(status: OfflineStatus, downloadProgress: number): Video {
  const video = new Video('A', 'Corbeval')
  Object.assign(video.offline, { status, downloadProgress })
  return video
}

test('the list of downloads follows a film through every refresh of the library', async () => {
  const first = film(OfflineStatus.Started, 33.6)
  const store = createLibraryStore(new ContentStore([first]), {})
  // The heading gives a place to click outside the list, and the link is the next stop for the
  // keyboard after it.
  show(
    () => [h('h1', 'Ciravel'), h(DownloadIndicator, { downloads: [first] }), h('a', { href: '#' }, 'Tout')],
    (app) => app.use(store),
  )
  const chip = page.getByRole('button', { name: '1 téléchargement' })
  await userEvent.click(chip)
  const bar = page.getByRole('progressbar', { name: 'Corbeval' })
  // The progress is shown rounded: 33.6 becomes 34.
  await expect.element(bar).toHaveAttribute('aria-valuenow', '34')

  // The `downloads` property still holds the first object, so the new progress can only come from
  // the store.
  store.commit('Contents/setAllContents', new ContentStore([film(OfflineStatus.Finished, 100)]))
  await expect.element(bar).toHaveAttribute('aria-valuenow', '100')
  await expect.element(page.getByRole('img', { name: 'Téléchargé' })).toBeVisible()

  store.commit('Contents/setAllContents', new ContentStore([film(OfflineStatus.Error, 50)]))
  await expect.element(page.getByRole('button', { name: 'Télécharger Corbeval' })).toBeVisible()
  // The film is now gone from the library altogether, yet its entry stays and can be deleted.
  store.commit('Contents/setAllContents', new ContentStore())
  await expect.element(page.getByRole('button', { name: 'Supprimer Corbeval' })).toBeVisible()

  await userEvent.click(page.getByRole('heading'))
  await expect.element(bar).not.toBeInTheDocument()
  await userEvent.click(chip)
  // Tab moves into the list, so Escape has to close it from there and give the focus back to the
  // button.
  await userEvent.keyboard('{Tab}{Escape}')
  await expect.element(bar).not.toBeInTheDocument()
  await expect.element(chip).toHaveFocus()

  await userEvent.keyboard('{Enter}{Tab}')
  await expect.element(bar).toBeVisible()
  // The second Tab leaves the list. It closes behind the focus without pulling it back to the
  // button.
  await userEvent.keyboard('{Tab}')
  await expect.element(page.getByRole('link')).toHaveFocus()
  await expect.element(bar).not.toBeInTheDocument()
})

test('what the user has been told is read once he closes the list, and gone once he has followed it', async () => {
  const store = createLibraryStore(new ContentStore(), {})
  const callback = vi.fn()
  // The two differ in `keep`: one is to outlast being followed, the other is not.
  store.commit('Notifications/addNotification', { id: 'kept', title: 'Mise à jour', keep: true, callback })
  store.commit('Notifications/addNotification', { id: 'once', title: 'Nouveautés', callback })
  show(
    () => h(HeaderNotification),
    (app) => app.use(store),
  )
  const bell = page.getByRole('button', { name: 'Notifications' })
  const left = () => store.state.Notifications.notifications.map(({ id, isRead }) => `${id} ${isRead}`)

  await userEvent.click(bell)
  // Opening the list marks nothing as read yet.
  expect(left()).toEqual(['kept false', 'once false'])
  await userEvent.click(page.getByRole('button', { name: 'Nouveautés' }))
  // Following "once" removes it and closes the list, and the closing marks the other as read.
  expect(left()).toEqual(['kept true'])
  await userEvent.click(bell)
  await userEvent.click(page.getByRole('button', { name: 'Mise à jour' }))
  // Followed as well, but `keep` holds it in the store.
  expect(left()).toEqual(['kept true'])
  expect(callback).toHaveBeenCalledTimes(2)
})
