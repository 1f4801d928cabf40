/*
 * Checks the two lists that live as long as the run, news and downloads, for duplicates and order.
 * The stores are wrapped in `reactive`, so what the tests read back are Vue's proxies and not the
 * plain objects they passed in.
 */
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { Video } from './contents/Video'
import { HistoryStore } from './history/HistoryStore'
import { NotificationStore } from './notifications/NotificationStore'

test('news is listed once, and unread until the list was seen', () => {
  const store = reactive(new NotificationStore())
  const news = (id: string, title = id) => ({ id, title, callback: () => undefined })
  const [first, second] = [news('update'), news('notes')]
  store.addNotification(first)
  store.setAllRead()
  // Same `id`, other title: the first entry stays as it is, and stays read.
  store.addNotification(news('update', 'again'))
  expect([store.notifications.map(({ title }) => title), store.hasUnread]).toEqual([['update'], false])
  store.addNotification(second)
  expect(store.hasUnread).toBe(true)

  // A spread copy has the same `id` but another identity, so nothing is removed and both entries
  // remain.
  store.removeNotification({ ...store.notifications[0]! })
  expect(store.notifications).toHaveLength(2)
  store.removeNotification(store.notifications[0]!)
  expect(store.notifications.map(({ id }) => id)).toEqual(['notes'])
})

test('a video that is queued and resumed is in the history once', () => {
  const history = reactive(new HistoryStore())
  // The second 'a' is a new object; it is recognised by its `id`, and the first one keeps its
  // place.
  for (const id of ['a', 'b', 'a']) history.addDownload(new Video(id))
  expect(history.downloads.map(({ id }) => id)).toEqual(['a', 'b'])
  expect(history.findDownload(new Video('b'))).toBe(history.downloads[1])
  expect(history.findDownload(undefined)).toBeUndefined()
})
