/*
 * Runs replacement, restoring and removal on one in-memory `Video`, with no engine or platform.
 * `film` gives a finished download `old`, `starts` plays the part of a download that begins, and
 * `toGo` lists the ids that may be removed now. Each test goes through these in the order of a
 * real replacement, as every step reads the state that the one before left on the video.
 */
import { expect, test } from 'vitest'
import { DigitalCopyBackupStatus, OfflineStatus } from '@/constants'
import { replaceDownload, restoreKeptFilm, superseded } from './replaced-downloads'
import { Video } from './Video'

function film(offline: Partial<Video['offline']> = {}): Video {
  const video = Object.assign(new Video('v'), { playSessionId: 'PS1', downloadDate: 1 })
  Object.assign(video.offline, { id: 'old', status: OfflineStatus.Finished, ...offline })
  return video
}

/**
 * Must follow `replaceDownload`, which has emptied the id and session; called earlier, it would
 * overwrite the film that is to be set aside.
 */
const starts = (video: Video, id: string) => {
  Object.assign(video.offline, { id, status: OfflineStatus.Started })
  Object.assign(video, { playSessionId: `PS of ${id}`, downloadQuality: 'maximum', downloadDate: 2 })
}
const toGo = (video: Video) => superseded(video).map(({ id }) => id)

test('a film is watched until its new download is whole, and longer by who is just watching it', () => {
  const video = film({ backupStatus: DigitalCopyBackupStatus.Turning })
  replaceDownload(video, 'kept')
  starts(video, 'new')
  expect([video.film.id, toGo(video)]).toEqual(['old', []])

  // `old` still has the status `Finished`, so only the end of playback releases it.
  video.offline.status = OfflineStatus.Finished
  video.playParameters.isPlaying = true
  expect([video.film.id, toGo(video)]).toEqual(['new', []])
  video.playParameters.isPlaying = false
  expect(toGo(video)).toEqual(['old'])
})

test('a film whose licence has ended is watched in its new version while that comes', () => {
  const video = film({ licenseExpirationDate: Date.now() - 1 })
  replaceDownload(video)
  starts(video, 'new')
  expect([video.film.id, video.keptFilm?.id, toGo(video)]).toEqual(['new', 'old', []])
})

test('a film comes back when its new download is given up, also after a second try, and its backup has failed', () => {
  const video = film({ backupStatus: DigitalCopyBackupStatus.Turning, licenseExpirationDate: Infinity })
  replaceDownload(video, 'kept')
  starts(video, 'new')
  // `new` is unfinished, so it is marked `Removed` while `old` keeps its status: `lost` concerns
  // only a finished film.
  replaceDownload(video, 'lost')
  expect([video.film.id, toGo(video)]).toEqual(['old', ['new']])
  expect(video.downloadDate, 'its place in the queue').toBe(2)
  starts(video, 'newer')

  restoreKeptFilm(video)
  expect(video).toMatchObject({
    isFinished: true,
    playSessionId: 'PS1',
    downloadQuality: 'medium',
    downloadDate: 1,
  })
  expect(video.offline).toMatchObject({ id: 'old', licenseExpirationDate: Infinity, backupStatus: 'ERROR' })
  // `old` is current again and has left the list; both attempts stay in it as `Removed`.
  expect(toGo(video)).toEqual(['new', 'newer'])
})

test('a film that makes room is not watched any more, nor what it had replaced itself', () => {
  const video = film({ isDigitalCopy: true })
  replaceDownload(video, 'kept')
  starts(video, 'new')
  video.offline.status = OfflineStatus.Finished
  // Now `new` is finished, so `old` is marked `Removed` too and can't be restored in its place.
  replaceDownload(video, 'lost')
  expect(video).toMatchObject({ keptFilm: undefined, downloadWaiting: true, isDigitalCopy: true })
  expect(toGo(video)).toEqual(['old', 'new'])
})
