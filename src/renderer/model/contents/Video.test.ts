/*
 * Tests what a video derives from its fields: the state of its download, the time left to watch
 * it, its quality and its search texts, and how it takes over another video's data. The clock
 * stands still during each test, so that durations can be compared exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { OfflineStatus, QUALITY, REQUESTED_QUALITY } from '@/constants'
import { Video } from './Video'

const hour = 3_600_000

beforeEach(() => void vi.useFakeTimers({ now: 1_700_000_000_000 }))
afterEach(() => void vi.useRealTimers())

test('a new video has an empty record, no ticket and no download', () => {
  const video = new Video('T1_HH', 'Été')
  expect(video).toMatchObject({
    type: 'VIDEO',
    coverUrl: '',
    playId: '',
    videoId: '',
    isTicket: false,
    isDownloaded: false,
    isHD: false,
    offline: { status: 'UNKNOWN', licenseExpirationDate: -1 },
  })
})

// Each row names all the getters that are true for the status. A failed download counts as paused
// but not as downloaded, while a broken one counts as both.
test.each<[OfflineStatus, string]>([
  [OfflineStatus.Unknown, ''],
  [OfflineStatus.Creating, 'isDownloaded isDownloading isCreating'],
  [OfflineStatus.Started, 'isDownloaded isDownloading isStarted'],
  [OfflineStatus.Stopped, 'isDownloaded isDownloading downloadPaused'],
  [OfflineStatus.Broken, 'isDownloaded isDownloading downloadPaused'],
  [OfflineStatus.Queued, 'isDownloaded isDownloading downloadWaiting'],
  [OfflineStatus.Finished, 'isDownloaded isFinished'],
  [OfflineStatus.Error, 'isInError downloadError downloadPaused'],
  [OfflineStatus.Removed, ''],
])('a video whose download is %s: %s', (status, expected) => {
  const video = new Video('1')
  video.offline.status = status
  const values = [
    'isDownloaded',
    'isDownloading',
    'isCreating',
    'isStarted',
    'isFinished',
    'isInError',
    'downloadError',
    'downloadPaused',
    'downloadWaiting',
  ] as const
  expect(values.filter((value) => video[value]).join(' ')).toBe(expected)
})

// Without a licence, marked by -1, the ticket's hour counts. A licence that ended an hour ago
// gives 0, not a negative time, and one whose end is not a number never ends.
test.each([
  { license: -1, ticket: hour, left: hour },
  { license: -hour, ticket: hour, left: 0 },
  { license: 2 * hour, ticket: 0, left: 2 * hour },
  { license: Number.NaN, ticket: hour, left: Infinity },
])('with a licence until $license and a ticket until $ticket, $left ms are left', (end) => {
  const video = new Video('1')
  // A 0 must stay 0, which means that the ticket sets no end.
  video.maxWatchingDate = end.ticket && Date.now() + end.ticket
  // Here -1 is the mark for no licence and not an offset, so it is passed on as it is.
  video.offline.licenseExpirationDate = end.license === -1 ? -1 : Date.now() + end.license
  expect(video.getLicenseValidityDuration()).toBe(end.left)
  expect(video.getTicketValidityDuration()).toBe(end.ticket)
})

test('a download counts as HD by its own quality, and before it by what the ticket allows', () => {
  const video = new Video('1')
  video.availableQuality = QUALITY.UHD
  expect(video.isHD).toBe(true)
  video.offline.status = OfflineStatus.Finished
  // Once a download exists its own quality decides too, and that is still the default, `MEDIUM`.
  expect(video.isHD).toBe(false)
  video.downloadQuality = REQUESTED_QUALITY.MAXIMUM
  expect(video.isHD).toBe(true)
})

test('the search finds a video by title with and without accents, genre, people and roles', () => {
  const video = new Video('1', 'Été à Noël')
  video.superGenres = ['Cinéma']
  video.actors = [{ firstName: 'Ana', lastName: 'Roc', character: 'Lou' }, { lastName: 'Vey' }]
  // A full name is found in both orders; a person with only a last name gives one tag.
  expect(video.searchTags).toEqual(['Été à Noël', 'Ete a Noel', 'Cinéma', 'Ana Roc', 'Roc Ana', 'Lou', 'Vey'])
})

test('a new ticket for a downloaded video takes over its description and its download', () => {
  const local = new Video('T1_HH', 'Titre', 'local.jpg', 'P1', 'V1')
  local.synopsis = 'Une histoire'
  local.coverData = 'data:image/jpeg;base64,AA=='
  local.offline.status = OfflineStatus.Finished
  local.playParameters.currentPlaybackPosition = 30
  local.playParameters.playbackDuration = 120

  const renewed = new Video('T2_HH', '', 'new.jpg', 'P2', 'V1')
  // The title and synopsis come with this call, the cover data, download and playback position
  // with the next. Neither touches the identifiers or `coverUrl`.
  renewed.copyMetadata(local)
  renewed.copyOfflineParameters(local)
  // The progress is 30 of 120 seconds, hence 0.25.
  expect(renewed).toMatchObject({
    id: 'T2_HH',
    playId: 'P2',
    coverUrl: 'new.jpg',
    title: 'Titre',
    hasDetailedInfo: true,
    isFinished: true,
    playbackProgress: 0.25,
    coverData: local.coverData,
  })
})
