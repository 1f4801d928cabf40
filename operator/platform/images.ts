/** Posters and banners, drawn for each title. */
import { drawBanner, drawCover } from '../artwork'
import { findWork } from '../catalogue/find-work'
import { artOf } from '../catalogue/works'
import { bytes } from '../http/answer'
import type { Route } from '../http/router'
import { route } from '../http/router'
import { refusal } from './refusals'

const drawings: Readonly<Record<string, typeof drawCover>> = { covers: drawCover, banners: drawBanner }

export function images(): Route[] {
  return [
    route('GET', '/images/:kind/:file', (_call, { kind, file }) => {
      const id = file.replace(/\.svg$/, '')
      const found = findWork(id)
      const draw = drawings[kind]
      if (!found || !draw) throw refusal('notFound', `no image ${kind}/${file}`)
      const seed = [...id].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 100_003, 7)
      const picture = draw(artOf(found.work, seed, found.tagline))
      return bytes(Buffer.from(picture), 'image/svg+xml', { 'Cache-Control': 'max-age=600' })
    }),
  ]
}
