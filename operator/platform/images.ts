/** Posters and banners, drawn for each title and sent as JPEG pictures, which the window shows far sooner. */
import sharp from 'sharp'
import { drawBanner, drawCover } from '../artwork'
import { findWork } from '../catalogue/find-work'
import { artOf } from '../catalogue/works'
import { bytes } from '../http/answer'
import type { Route } from '../http/router'
import { route } from '../http/router'
import { refusal } from './refusals'

/**
 * Dots per inch; 72 would keep the drawing's own size. Covers of 450 by 600 and banners of 1200 by 675 are sharp on
 * every card.
 */
const density = 54

// Several pictures are asked for at once: each gets one thread.
sharp.concurrency(1)

const drawings: Readonly<Record<string, typeof drawCover>> = { covers: drawCover, banners: drawBanner }

export function images(): Route[] {
  return [
    route('GET', '/images/:kind/:file', async (_call, { kind, file }) => {
      const id = file.replace(/\.jpg$/, '')
      const found = findWork(id)
      const draw = drawings[kind]
      if (!found || !draw) throw refusal('notFound', `no image ${kind}/${file}`)
      const seed = [...id].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 100_003, 7)
      const drawing = Buffer.from(draw(artOf(found.work, seed, found.tagline)))
      const picture = await sharp(drawing, { density }).jpeg({ quality: 75 }).toBuffer()
      return bytes(picture, 'image/jpeg', { 'Cache-Control': 'max-age=600' })
    }),
  ]
}
