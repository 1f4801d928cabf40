/** Unpacks what some hosts pack although nobody asked for that: texts above all, such as manifests and subtitles. */
import { pipeline, type Transform } from 'node:stream'
import { createBrotliDecompress, createGunzip, createInflate, createInflateRaw } from 'node:zlib'
import type { HttpAnswer, HttpBody } from '../platform'
import { NetworkFailure } from './NetworkFailure'
import { lengthOf } from './write-piece'

/** Bytes of the packed body that are read at once. */
const BLOCK_SIZE = 64 * 1024
/** A body that has grown beyond this size, and this many times, was made to fill the memory or the disk. */
const BOMB = { size: 32 * 1024 * 1024, growth: 100 }

/** By `content-encoding`. They get the body's beginning. What is missing here was not packed, but only named oddly. */
const unpackers = new Map<string, (beginning: Buffer) => Transform>([
  ['gzip', () => createGunzip()],
  ['x-gzip', () => createGunzip()],
  ['br', () => createBrotliDecompress()],
  // Some hosts leave out the header of this format.
  ['deflate', ([first = 0]) => ((first & 0x0f) === 8 ? createInflate() : createInflateRaw())],
  ['zstd', refuse],
  ['compress', refuse],
])

/** The answer as it was before its host packed it. What its headers said of lengths and ranges holds no more. */
export function unpacked(answer: HttpAnswer): HttpAnswer {
  const packings = answer.headers['content-encoding']
  if (!packings) return answer
  const names = String(packings).toLowerCase().split(',')
  const [unpacker, ...others] = names.flatMap((name) => unpackers.get(name.trim()) ?? [])
  if (!unpacker) return answer
  // A part of a packed file can't be put together with others.
  const isReadable = answer.status !== 206 && others.length === 0
  return {
    ...answer,
    headers: { ...answer.headers, 'content-length': undefined, 'accept-ranges': undefined },
    body: new UnpackedBody(answer.body, isReadable ? unpacker : refuse),
    wasPacked: true,
  }
}

class UnpackedBody implements HttpBody {
  hasEnded = false
  private readonly blocks = this.unpack()

  constructor(
    private readonly packed: HttpBody,
    private readonly unpacker: (beginning: Buffer) => Transform,
  ) {}

  get silentSince(): number {
    return this.packed.silentSince
  }

  async read(size: number): Promise<Buffer[]> {
    const blocks: Buffer[] = []
    for (let length = 0; length < size && !this.hasEnded;) {
      const { value, done } = await this.blocks.next()
      if (value) length += value.length
      if (value) blocks.push(value)
      this.hasEnded = done === true
    }
    return blocks
  }

  pause(): void {
    this.packed.pause()
  }

  resume(): void {
    this.packed.resume()
  }

  drop(): void {
    this.packed.drop()
    void this.blocks.return()
  }

  private async *unpack(): AsyncGenerator<Buffer, void> {
    const { packed } = this
    const beginning = await packed.read(1)
    // Nobody packs nothing, but some hosts say so.
    if (!beginning[0]) return
    let received = 0
    let length = 0
    async function* blocks() {
      for (let read = beginning; read.length > 0; read = await packed.read(BLOCK_SIZE)) {
        received += lengthOf(read)
        yield* read
      }
    }
    try {
      const stream = pipeline(blocks, this.unpacker(beginning[0]), () => undefined)
      for await (const block of stream as AsyncIterable<Buffer>) {
        length += block.length
        if (length > BOMB.size && length > received * BOMB.growth)
          throw new Error(`${received} bytes hold too much`)
        yield block
      }
    } catch (cause) {
      throw cause instanceof NetworkFailure ? cause : new NetworkFailure('ERR_CONTENT_DECODING_FAILED', cause)
    }
  }
}

function refuse(): never {
  throw new Error('Nobody here can unpack this')
}
