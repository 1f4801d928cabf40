/*
 * Checks that a record with only an id and a title becomes a complete video, because `new Video`
 * supplies the defaults first.
 */
import { expect, test } from 'vitest'
import { videoOfRecord } from './video-record'

test('a video from an old record has all that the record lacks', () => {
  const video = videoOfRecord({ id: '1', title: 'Titre' })
  expect([video.isDownloaded, video.isDigitalCopy, video.hasBeenPlayed]).toEqual([false, false, false])
  expect([video.downloadProgress, video.playbackProgress]).toEqual([0, 0])
  expect(video.searchTags).toEqual(['Titre', 'Titre'])
})
