/** Film grain: a small tile of specks that repeats over a whole picture. Far quicker to draw than a noise filter. */
import { crc32, deflateSync } from 'node:zlib'

const size = 128

/** A PNG picture with four tones: black and white specks, each in a weak and a stronger form. */
function drawTile(): Buffer {
  const rows = Buffer.alloc(size * (1 + size / 4))
  let state = 1
  for (let at = 0; at < rows.length; at++) {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    // A row begins with its filter: none.
    rows[at] = at % (1 + size / 4) === 0 ? 0 : state >>> 24
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(size, 0)
  header.writeUInt32BE(size, 4)
  header.set([2, 3, 0, 0, 0], 8)
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from('000000000000ffffffffffff', 'hex')),
    chunk('tRNS', Buffer.from([26, 8, 7, 20])),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

const tile = drawTile().toString('base64')

export const grain = (width: number, height: number) =>
  `<pattern id="grain" width="${size}" height="${size}" patternUnits="userSpaceOnUse">` +
  `<image width="${size}" height="${size}" href="data:image/png;base64,${tile}"/></pattern>` +
  `<rect width="${width}" height="${height}" fill="url(#grain)"/>`
