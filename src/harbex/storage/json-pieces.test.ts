import { expect, test } from 'vitest'
import { jsonPieces } from './json-pieces'

test.each([
  ['a long list', { files: Array.from({ length: 1201 }, (_, i) => ({ i, text: 'x'.repeat(300) })), ts: 1 }],
  ['what JSON leaves out', { a: undefined, b: [undefined, Number.NaN], c: null, d: [] }],
  ['no value', undefined],
  ['a text', 'é"'],
])('the pieces of %s make up its JSON text', (_what, value) => {
  const pieces = [...jsonPieces(value)]
  expect(pieces.join('')).toBe(JSON.stringify(value) ?? 'null')
  expect(Math.max(...pieces.map(({ length }) => length))).toBeLessThan(200_000)
})
