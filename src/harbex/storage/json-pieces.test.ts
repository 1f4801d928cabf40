/*
 * Checks that values survive being written in pieces and read back, and that a long list is not
 * one huge piece.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { jsonPieces, readPieces } from './json-pieces'

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'harbex-json-'))
})
afterAll(() => rm(folder, { recursive: true }))

/**
 * Each text has brackets, commas and a line break, which must not pass for the list's own. 1201
 * items make over 300,000 characters, so a single piece would break the limit below.
 */
const items = (length: number) => Array.from({ length }, (_, i) => ({ i, text: ']\n[ \u2028é,'.repeat(30) }))

test.each([
  ['a long list', items(1201)],
  [
    'long lists in a record',
    { files: items(400), none: [], few: items(2), more: { files: items(201) }, ts: 1 },
  ],
  ['what JSON leaves out', { a: undefined, b: [undefined, Number.NaN], c: null, d: [] }],
  ['no value', undefined],
  ['a text', 'é"'],
])('%s is written and read in pieces', async (_what, value) => {
  const pieces = [...jsonPieces(value)]
  expect(Math.max(...pieces.map(({ length }) => length))).toBeLessThan(200_000)
  // `JSON.stringify(undefined)` gives no text; the file then holds `null`.
  const text = JSON.stringify(value) ?? 'null'
  expect(JSON.stringify(JSON.parse(pieces.join('')))).toBe(text)

  const file = path.join(folder, 'value.json')
  await writeFile(file, pieces)
  expect(JSON.stringify(await readPieces(file))).toBe(text)
})
