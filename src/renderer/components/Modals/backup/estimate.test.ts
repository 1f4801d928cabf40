/*
 * Checks the two halves of the estimate: the bytes a title still needs, and whether two folders
 * lie on one disk.
 */
import { expect, test } from 'vitest'
import type { OfflineStatus, REQUESTED_QUALITY } from '@/constants'
import { Video } from '@/renderer/model/contents/Video'
import { diskOf, sizeOf } from './estimate'

const bitRates = { maximum: 5_100_000, medium: 2_500_000, minimum: 1_500_000 }
/**
 * Bytes of a 90-minute film: 5400 s at 2,500,000 bits per second, divided by 8, are 1,687,500,000
 * in medium, and 3,442,500,000 in maximum.
 */
const [max, med] = [bitRates.maximum, bitRates.medium].map((rate) => (90 * 60 * rate) / 8) as [number, number]

// Progress counts only on the same disk: at 40 % there, 0.6 of the medium size remains,
// 1,012,500,000 bytes, even when the download has failed. On another disk a finished film counts
// in full, since it has to be moved.
test.each<[string, OfflineStatus, REQUESTED_QUALITY, progress: number, isOnSameDisk: boolean, size: number]>([
  ['not downloaded', 'UNKNOWN', 'medium', 0, false, med],
  ['not downloaded', 'UNKNOWN', 'maximum', 0, false, max],
  ['downloaded here', 'FINISHED', 'medium', 100, true, 0],
  ['on another disk', 'FINISHED', 'medium', 100, false, med],
  ['40 % here', 'STARTED', 'medium', 40, true, 0.6 * med],
  ['failed at 40 % here', 'ERROR', 'medium', 40, true, 0.6 * med],
])(
  'a film, %s, needs room for what is still to come (%s, %s)',
  (_, status, requestedQuality, downloadProgress, here, size) => {
    const film = Object.assign(new Video('film'), { duration: 90, requestedQuality })
    Object.assign(film.offline, { status, downloadProgress })
    expect(sizeOf(film, bitRates, here)).toBeCloseTo(size)
  },
)

// Without a duration a film counts as 120 minutes, 2,250,000,000 bytes in medium. The digital copy
// gives 0 even with `isOnSameDisk` false, because that case returns before the disk matters.
test('a title without a length counts with a usual one, a digital copy not at all', () => {
  const film = new Video('film')
  expect(sizeOf(film, bitRates, false)).toBe((120 * 60 * bitRates.medium) / 8)
  Object.assign(film.offline, { status: 'FINISHED', isDigitalCopy: true })
  expect(sizeOf(film, bitRates, false)).toBe(0)
})

// On Windows a network disk is the server with its share, so two shares of one server differ. On
// macOS a path outside `/Volumes` yields '/', the system's disk.
test.each([
  ['win32', 'D:\\films\\12', 'D:\\wnx', true],
  ['win32', 'C:\\films\\12', 'D:\\wnx', false],
  ['win32', '\\\\nas\\films\\12', '\\\\nas\\films', true],
  ['win32', '\\\\nas\\films\\12', '\\\\nas\\other', false],
  ['darwin', '/Users/ana/Movies/wnx/12', '/Users/ana/Movies/wnx', true],
  ['darwin', '/Users/ana/Movies/wnx/12', '/Volumes/Disque', false],
  ['darwin', '/Volumes/Disque/wnx/12', '/Volumes/Disque', true],
  ['darwin', '/Volumes/Disque/wnx/12', '/Volumes/Autre/wnx', false],
] as const)('on %s, %s and %s lie on one disk: %s', (system, one, other, isSame) => {
  const disk = diskOf[system]!
  expect(disk(one) === disk(other)).toBe(isSame)
})
