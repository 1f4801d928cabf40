/*
 * Checks the choice of tracks, the size estimated from that choice and the progress figures, on
 * one small manifest and on made-up lists of fragments.
 */
import { expect, test } from 'vitest'
import type { ManifestObject } from '@/harbex/parser/records'
import { computeProgression, computeProgressionById } from './progress'
import { estimatedSize, selectRepresentations } from './representations'

const picture = (id: string, bandwidth: number) => ({ id, bandwidth: String(bandwidth), durationInS: 80 })
/**
 * `twin` has the bit rate of `mid`: the sort is stable, so of two equals the one listed first is
 * chosen.
 */
const manifest = {
  id: 'd1',
  video: [
    picture('low', 1_500_000),
    picture('mid', 2_500_000),
    picture('twin', 2_500_000),
    picture('top', 5e6),
  ],
  audio: [
    { id: 'fr', lang: 'fra', bandwidth: '64000', durationInS: 80 },
    { id: 'fr-better', lang: 'fra', bandwidth: '128000', durationInS: 80 },
    { id: 'en', lang: 'eng', bandwidth: '64000', durationInS: 80 },
    { id: 'unnamed', bandwidth: '64000', durationInS: 80 },
  ],
  text: [{ id: 'st', bandwidth: '1000', durationInS: 80 }],
} as unknown as ManifestObject

test('one picture under the cap, each language once, every subtitle', () => {
  // `fr-better` is dropped because `fra` has been seen by then, whatever its bit rate; `unnamed`
  // has no language to compare and stays.
  const chosen = selectRepresentations(manifest, 2_500_000)
  expect(chosen).toEqual({ video: ['mid'], audio: ['fr', 'en', 'unnamed'], text: ['st'] })
  expect(selectRepresentations(manifest, 2_500_000, 'lowest').video).toEqual(['low'])
  expect(() => selectRepresentations(manifest, 1_000_000)).toThrow('1000000')
  expect(() => selectRepresentations({ ...manifest, video: [], audio: [] }, 2_500_000)).toThrow('neither')
  // 80 seconds over 8 bits a byte leave a factor of 10: 2,693,000 bits per second make 26,930,000
  // bytes.
  const size = (2_500_000 + 3 * 64_000 + 1000) * 10
  expect(estimatedSize(manifest, chosen)).toBe(size)
  // Both entries of `mid` share one id, so they are counted once and the size does not double.
  const inTwoPeriods = { ...manifest, video: [...manifest.video, ...manifest.video] }
  expect(estimatedSize(inTwoPeriods, chosen)).toBe(size)
})

test('progress counts what is on disk, for the whole and for each representation', () => {
  expect(computeProgression({ downloaded: 30, left: 70 })).toBe(30)
  expect(computeProgression({ downloaded: 0, left: 0 })).toBeUndefined()
  const fragments = (counts: Record<string, number>) =>
    Object.entries(counts).flatMap(([id, count]) => Array.from({ length: count }, () => ({ id })))
  const info = {
    downloadedFiles: fragments({ a: 5, b: 10 }),
    manifest: { files: fragments({ a: 10, b: 10, c: 3 }) },
  }
  // The ids come from the manifest's files, so `c` is listed with 0 although none of it is on
  // disk.
  expect(computeProgressionById(info as never)).toEqual({ a: 50, b: 100, c: 0 })
})
