/*
 * Checks how stored records are joined with the videos in the state, and when a backup counts as
 * lost. Videos are built with just the fields that a case needs, and lists are compared as text of
 * ids and titles, so order matters as well as content.
 */
import { expect, test } from 'vitest'
import type { DigitalCopyBackupStatus, OfflineStatus } from '@/constants'
import { Pack } from '@/renderer/model/contents/Pack'
import { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import { Video } from '@/renderer/model/contents/Video'
import { hasLostBackup, takeOrders, withCopies, withoutStaleRecords } from './local-videos'

const video = (id: string, videoId = id, title = 'record') => new Video(id, title, '', '', videoId)
const shown = (videos: Video[]) => videos.map(({ id, title }) => `${id} ${title}`).join(', ')

test('of the copies that others left, each film counts once', () => {
  // `other` shares F with the user's own film, and `b` shares G with `a`, which came first; both
  // are dropped.
  const copies = [video('own', 'F'), video('other', 'F'), video('a', 'G'), video('b', 'G'), video('c', '')]
  expect(shown(withCopies([video('own', 'F')], [...copies, video('d', '')]))).toBe(
    'own record, a record, c record, d record',
  )
})

test('a series or pack is whose its films are, and bought when one of them is', () => {
  const of = (parentId: string, householdId: string, usage: 'SELL' | 'RENT', lent?: 'freely') =>
    Object.assign(video(''), { parentId, householdId, commercializationUsage: usage, lent })
  // The series is reached through the season: its episodes name S as parent, and S names SE.
  const season = Object.assign(new Season('S'), { parentId: 'SE' })
  const [serie, pack] = [new Serie('SE'), new Pack('P')]
  const videos = [
    of('S', 'H2', 'SELL', 'freely'),
    of('S', 'H1', 'RENT'),
    of('P', 'H1', 'RENT'),
    of('P', 'H1', 'SELL'),
  ]
  // Changes the collections in place. The lent episode is bought and listed first, yet the rented
  // one of H1 outranks it.
  takeOrders(videos, { seasons: [season], series: [serie], packs: [pack] })
  const orders = [season, serie, pack].map((each) => `${each.householdId} ${each.commercializationUsage}`)
  expect(orders).toEqual(['H1 RENT', 'H1 RENT', 'H1 SELL'])
})

test('what happened to a download while its record was read is not undone', () => {
  const read = ['kept', 'removed', 'new to the state'].map((id) => video(id))
  // The title tells which side won. `removed` was there before the reading and is gone now, so its
  // record is dropped.
  const now = [video('kept', '', 'state'), video('just queued', '', 'state')]
  expect(shown(withoutStaleRecords(read, new Set(['kept', 'removed']), now))).toBe(
    'kept state, new to the state record, just queued state',
  )
})

// A conversion with a finished download goes on in this run, but a record of it means that it was
// interrupted.
test.each<[DigitalCopyBackupStatus, OfflineStatus, inThisRun: boolean, afterRestart: boolean]>([
  ['TURNING', 'FINISHED', false, true],
  ['TURNING', 'STOPPED', false, false],
  ['TURNING', 'ERROR', true, true],
  ['ERROR', 'FINISHED', true, false],
  ['DOWNLOADING', 'QUEUED', false, false],
])('a backup that is %s with its download %s is over: %s, in a record: %s', (backup, status, ...over) => {
  const film = video('film')
  Object.assign(film.offline, { backupStatus: backup, status })
  expect([hasLostBackup(film, false), hasLostBackup(film, true)]).toEqual(over)
})
