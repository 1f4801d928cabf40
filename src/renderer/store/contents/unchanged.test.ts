/*
 * Checks that `keepUnchanged` returns the earlier object for a title with equal content, and the
 * listed object for a new or changed one.
 */
import { expect, test } from 'vitest'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { observed } from '@/renderer/model/contents/observed'
import { Video } from '@/renderer/model/contents/Video'
import { keepUnchanged } from './unchanged'

test('of the titles that a refresh brings, only those that have changed are new', async () => {
  const film = (id: string, change: Partial<Video> = {}) => Object.assign(new Video(id), change)
  const earlier = ['same', 'renamed', 'longer list', 'downloaded', 'gone'].map((id) => film(id))
  const state = observed(new ContentStore(earlier))
  // Set on the earlier object alone, so the fresh 'downloaded' differs from it in a nested value
  // and takes its place.
  state.videos[3]!.offline.id = 'download'

  const listed = [
    film('new'),
    film('same'),
    film('renamed', { title: 'Le phare' }),
    film('longer list', { genres: ['Drame'] }),
    film('downloaded'),
  ]
  const kept = await keepUnchanged(listed, state.videos)
  // Each result is told by identity: 'listed' for the new object, else its index among the earlier
  // ones, here 0 for 'same'.
  expect(
    kept.map((video, place) => (video === listed[place] ? 'listed' : state.videos.indexOf(video))),
  ).toEqual(['listed', 0, 'listed', 'listed', 'listed'])
})
