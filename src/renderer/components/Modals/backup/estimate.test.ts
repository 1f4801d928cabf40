import { expect, test } from 'vitest'
import type { OfflineStatus, REQUESTED_QUALITY } from '@/constants'
import { Video } from '@/renderer/model/contents/Video'
import { diskOf, sizeOf } from './estimate'

const bitRates = { maximum: 5_100_000, medium: 2_500_000, minimum: 1_500_000 }
const [max, med, min] = Object.values(bitRates).map((rate) => (90 * 60 * rate) / 8) as [
  number,
  number,
  number,
]

test.each<[string, OfflineStatus, progress: number, isOnSameDisk: boolean, Record<string, number[]>]>([
  ['not downloaded', 'UNKNOWN', 0, false, { medium: [med, med], maximum: [max, max] }],
  ['downloaded here', 'FINISHED', 100, true, { medium: [0, 0], minimum: [min - med, min] }],
  ['on another disk', 'FINISHED', 100, false, { medium: [med, med] }],
  ['40 % here', 'STARTED', 40, true, { medium: [0.6 * med, 0.6 * med], minimum: [0.2 * med + min, min] }],
])(
  'a film of medium quality, %s, needs room for what is still to come',
  (_, status, progress, here, sizes) => {
    const film = Object.assign(new Video('film'), { duration: 90 })
    Object.assign(film.offline, { status, downloadProgress: progress })
    for (const [quality, [storage, download]] of Object.entries(sizes)) {
      film.requestedQuality = quality as REQUESTED_QUALITY
      const size = sizeOf(film, bitRates, here)
      expect([quality, Math.round(size.storage), Math.round(size.download)]).toEqual([
        quality,
        Math.round(storage!),
        Math.round(download!),
      ])
    }
  },
)

test('a title without a length counts with a usual one, a digital copy not at all', () => {
  const film = new Video('film')
  expect(sizeOf(film, bitRates, false).download).toBe((120 * 60 * bitRates.medium) / 8)
  Object.assign(film.offline, { status: 'FINISHED', isDigitalCopy: true })
  expect(sizeOf(film, bitRates, false)).toEqual({ storage: 0, download: 0 })
})

test.each([
  ['win32', 'D:\\films\\12', 'D:\\wnx', true],
  ['win32', 'C:\\films\\12', 'D:\\wnx', false],
  ['win32', '\\\\nas\\films\\12', '\\\\nas\\films', true],
  ['win32', '\\\\nas\\films\\12', '\\\\nas\\other', false],
  ['darwin', '/Users/ana/Movies/wnx/12', '/Users/ana/Movies/wnx', true],
  ['darwin', '/Users/ana/Movies/wnx/12', '/Volumes/Disque', false],
] as const)('on %s, %s and %s lie on one disk: %s', (system, one, other, isSame) => {
  const disk = diskOf[system]!
  expect(disk(one) === disk(other)).toBe(isSame)
})
