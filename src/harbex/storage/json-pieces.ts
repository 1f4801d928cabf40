/** Characters after which a piece is given. */
const PIECE = 100_000
/** Items of a list that are turned into text together. */
const ITEMS = 200

/**
 * The JSON text of a record or list in pieces. The state of a long film is megabytes: as one text it would hold up the
 * process, and take its memory, each time that it is written.
 */
export function* jsonPieces(value: unknown): Generator<string> {
  let piece = ''
  for (const part of parts(value)) {
    piece += part
    if (piece.length < PIECE) continue
    yield piece
    piece = ''
  }
  yield piece
}

function* parts(value: unknown): Generator<string> {
  if (Array.isArray(value)) {
    // What is added to a list while it is written comes with the next write.
    const { length } = value
    yield '['
    for (let start = 0; start < length; start += ITEMS) {
      const items = JSON.stringify(value.slice(start, Math.min(start + ITEMS, length)))
      yield (start > 0 ? ',' : '') + items.slice(1, -1)
    }
    yield ']'
  } else if (typeof value === 'object' && value !== null) {
    const entries = Object.entries(value).filter(([, item]) => item !== undefined)
    yield '{'
    for (const [i, [key, item]] of entries.entries()) {
      yield `${i > 0 ? ',' : ''}${JSON.stringify(key)}:`
      yield* parts(item)
    }
    yield '}'
  } else {
    yield JSON.stringify(value) ?? 'null'
  }
}
