/**
 * Writes and reads JSON in pieces. The state of a long film is megabytes: as one text it would block the process, and
 * take its memory, each time.
 */
import { createReadStream } from 'node:fs'

/** Characters after which a piece is given. */
const PIECE = 100_000
/** Items that are turned into text together. A longer list is written on lines of its own, so many items to a line. */
const ITEMS = 200

/** The JSON text of a record or list. */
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
    const lineBreak = length > ITEMS ? '\n' : ''
    yield `[${lineBreak}`
    for (let start = 0; start < length; start += ITEMS) {
      const items = JSON.stringify(value.slice(start, Math.min(start + ITEMS, length)))
      yield items.slice(1, -1) + (start + ITEMS < length ? ',\n' : lineBreak)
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

/** Bytes that are read at once. */
const CHUNK = 1_000_000

/** Stands for a long list while the text around it is read. */
const LIST = '\0list'

/** The value of a file that was written in pieces. Throws for what is no JSON. */
export async function readPieces(file: string): Promise<unknown> {
  const lists: unknown[][] = []
  let isInList = false
  let frame = ''
  for await (const line of linesOf(file)) {
    if (isInList && !line.startsWith(']')) {
      const items = JSON.parse(`[${line.replace(/,$/, '')}]`) as unknown[]
      for (const item of items) lists.at(-1)?.push(item)
    } else {
      const text: string = isInList ? line.slice(1) : line
      isInList = text.endsWith('[')
      frame += isInList ? `${text.slice(0, -1)}{${JSON.stringify(LIST)}:${lists.push([]) - 1}}` : text
    }
  }
  return JSON.parse(frame, (_key, value: unknown) =>
    typeof value === 'object' && value !== null && LIST in value ? lists[value[LIST] as number] : value,
  )
}

export async function* linesOf(file: string): AsyncGenerator<string> {
  let line = ''
  for await (const chunk of createReadStream(file, {
    encoding: 'utf8',
    highWaterMark: CHUNK,
  }) as AsyncIterable<string>) {
    const [end, ...starts] = chunk.split('\n')
    line += end
    for (const start of starts) {
      yield line
      line = start
    }
  }
  yield line
}
