/*
 * Checks how overlong fields are split for the platform's log, and how the offline films are
 * counted in the summary that goes with a record.
 */
import { expect, test } from 'vitest'
import { OfflineStatus } from '@/constants'
import { User } from '@/renderer/model/authentication/User'
import { Video } from '@/renderer/model/contents/Video'
import { libraryContext } from './library-context'
import { splitPropertyIfNeeded } from './VykLogRecord'

// Five units still fit, six do not. The line break counts towards the length but ends a piece, so
// `12` stays short. Six line breaks leave no piece, and the field vanishes. A number is never
// split.
test.each([
  ['12345', { detail: '12345' }],
  ['123456', { detail0: '12345', detail1: '6' }],
  ['12\n3456789', { detail0: '12', detail1: '34567', detail2: '89' }],
  ['\n\n\n\n\n\n', {}],
  [1234567, { detail: 1234567 }],
])('the field %j goes as %j when five units fit', (detail, expected) => {
  const record = { detail }
  splitPropertyIfNeeded(record, 'detail', 5)
  expect(record).toEqual(expected)
})

test('a record sums up the library, as far as the store knows it', () => {
  const video = (status: OfflineStatus, change: object = {}) => {
    const made = Object.assign(new Video('V'), change)
    made.offline.status = status
    return made
  }
  const bought = { commercializationUsage: 'SELL' }
  const copy = video(OfflineStatus.Finished, bought)
  copy.offline.isDigitalCopy = true
  const offline = [
    copy,
    video(OfflineStatus.Stopped, bought),
    video(OfflineStatus.Queued),
    video(OfflineStatus.Error),
  ]
  const user = new User('Ana', '', 'H1', 'PC')
  // Only the offline list is supplied, so the library's own totals stay 0. The four films divide
  // into 2 rented, 1 sold and 1 digital copy: the copy is not counted as sold again.
  const { contents, offlineMode } = libraryContext({ 'Contents/getOfflineVideos': offline }, user)
  expect(contents).toEqual({
    total: 0,
    rent: 0,
    sell: 0,
    offline: {
      total: 4,
      rent: 2,
      sell: 1,
      digitalCopies: 1,
      downloaded: 1,
      downloading: 2,
      paused: 2,
      waiting: 1,
    },
  })
  expect(offlineMode).toBe(false)
})
