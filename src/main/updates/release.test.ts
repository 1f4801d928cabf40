/*
 * Runs the version comparison and the feed reader on tables of cases; each looped assertion
 * carries its case as message, so a failure names the row.
 */
import { expect, test } from 'vitest'
import { isNewer, readRelease } from './release'

test('a version is newer by its numbers, not by its letters', () => {
  // As text '4.10.0' would sort before '4.9.3'; as numbers 10 beats 9. A missing part counts as 0,
  // so 4.4.0 equals 4.4 and is not newer.
  const cases: [version: string, than: string, newer: boolean][] = [
    ['4.10.0', '4.9.3', true],
    ['4.4.1', '4.4', true],
    ['4.4.0', '4.4', false],
    ['4.4', '4.4.1', false],
    ['3.9.9', '4.4.0', false],
  ]
  for (const [version, than, newer] of cases)
    expect(isNewer(version, than), `${version} > ${than}`).toBe(newer)
})

test('a feed is taken whole or not at all', () => {
  const release = { version: '4.5.0', file: 'ciravel-4.5.0.exe', size: 10, sha512: `${'A'.repeat(86)}==` }
  // The extra field must be dropped, or toEqual fails.
  expect(readRelease(JSON.stringify({ ...release, note: 'new' }))).toEqual(release)
  // Each entry spoils one field of a sound release. JSON.stringify leaves out an undefined
  // version, so that case is a missing field. The array in the last one would match the pattern
  // once turned into text; the typeof check refuses it.
  const forged = [
    { version: 'newest' },
    { version: undefined },
    { file: '../../Startup/run.exe' },
    { file: 'C:\\run.exe' },
    { file: '.release.json' },
    { size: -1 },
    { size: '10' },
    { sha512: '' },
    { sha512: [release.sha512] },
  ]
  for (const change of forged) {
    expect(() => readRelease(JSON.stringify({ ...release, ...change })), JSON.stringify(change)).toThrow(
      'The feed',
    )
  }
  // No message is expected here: the empty and the cut text already fail in JSON.parse, while null
  // and [] get as far as the version check.
  for (const text of ['', 'null', '[]', JSON.stringify(release).slice(0, -9)]) {
    expect(() => readRelease(text), text).toThrow()
  }
})
