/*
 * Pins down the arithmetic of progress, size texts and speed. The first two tests call pure
 * functions with handmade fragments. The last drives the ticking class through a storage that it
 * fills itself, under fake timers, so its steps depend on their order and on the clock.
 */
import { expect, test, vi } from 'vitest'
import { appSettings } from '../appSettings'
import { DownloadsStorageController } from '../storage/DownloadsStorageController'
import type { LinkSave, TransferStats } from '../storage/records'
import type { Download } from '../transfer/Download'
import { DownloadStats, progressOf, sizeText, type Fragment } from './DownloadStats'

const fragments = (
  count: number,
  stats: Partial<TransferStats> = {},
  id = 'v1',
  bandwidth = 100,
): Fragment[] =>
  Array.from({ length: count }, () => ({
    id,
    bandwidth,
    stats: { available: 0, downloaded: 0, file_size: 0, writeProgress: 0, ...stats },
  }))
const whole = { available: 1000, downloaded: 1000, file_size: 1000, writeProgress: 1 }
const none = { left: [], inTransfer: [], downloaded: [], errors: [] }

test('progress weighs finished, running and waiting fragments', () => {
  const halfway = { file_size: 1000, available: 500, downloaded: 500 }
  const some = {
    ...none,
    left: fragments(4),
    inTransfer: fragments(2, halfway),
    downloaded: fragments(4, whole),
  }
  // Equal weights give (4 + 2 × 0.5) / 10 = 0.5, times 0.9 for receiving. Writing adds 0.1 × 4000
  // / 6000. By id, only whole fragments count: 4 / 10.
  expect(progressOf(some)).toMatchObject({
    progress: expect.closeTo(0.51667, 5) as number,
    progressById: { v1: 0.4 },
  })
  expect(progressOf({ ...none, left: fragments(99), downloaded: fragments(1, whole) }).progress).toBeCloseTo(
    0.109,
  )
  expect(progressOf({ ...none, downloaded: fragments(3, whole) }).progress).toBe(1)
  expect(progressOf(none)).toMatchObject({ progress: 0, progressById: {} })
  // A bandwidth that is not a number weighs 1, against 100 for the waiting fragment.
  const unweighted = fragments(1, whole, 'a1', Number.NaN)
  expect(progressOf({ ...none, left: fragments(1), downloaded: unweighted }).progress).toBeCloseTo(
    0.9 / 101 + 0.1,
  )
})

// The unit changes at 100,000 bytes, so that size is 0.095 megabytes, rounded to 0.1.
test.each([
  [0, '0kB'],
  [512, '0.5kB'],
  [99_999, '97.655kB'],
  [100_000, '0.1MB'],
  [123_456_789, '117.74MB'],
  [3 * 1024 ** 3, '3GB'],
])('%i bytes are written %s', (bytes, text) => {
  expect(sizeText(bytes, 3, 2, 3)).toBe(text)
})

test('speed counts what has come since the last second, without earlier runs, and ends with the download', () => {
  vi.useFakeTimers()
  appSettings.load({ appDir: '/nowhere' })
  const storage = new DownloadsStorageController<Download>()
  const stats = new DownloadStats(storage)
  stats.start()
  vi.advanceTimersByTime(500)
  const downloaded = fragments(3, whole) as LinkSave[]
  // Not awaited: the fragments must be in memory at once, whatever becomes of the write to disk.
  void storage.create('film', { downloaded, status: { status: 'STARTED', left: 5 } }).catch(() => undefined)
  stats.start()
  expect(stats.getStats('film')).toMatchObject({ speed: 0, downloaded: 3 })
  storage.getItem('film')?.downloaded.concat(fragments(2, whole) as LinkSave[])
  // Must leave the baseline at 3000 bytes, or the tick at 1000 ms would miss the 2000 new ones.
  stats.refresh()
  vi.advanceTimersByTime(500)
  expect(stats.getStats('film')).toMatchObject({
    speed: 2000,
    speedBytes: '1.953kB',
    downloaded: 5,
    status: 'STARTED',
  })
  const coming = { ...fragments(1)[0], onDisk: 700 } as unknown as Download
  storage.getItem('film')?.downloading.setItem('6', coming)
  expect(stats.getSize('film'), 'with what has come of a fragment').toBe(5700)
  // Removed before `stop`, whose last pass sets the speed to zero only for downloads no longer
  // stored.
  storage.removeItem('film')
  stats.stop()
  expect(stats.getStats(['film', 'unknown'])).toMatchObject([{ speed: 0, speedBytes: '0kB', downloaded: 5 }])
  vi.useRealTimers()
})
