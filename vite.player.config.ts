/*
 * Serves the player's page with Vue and adds two routes to the development server: /media for
 * sample films and /pictures for drawn SVG images. The operator's modules are loaded through that
 * server when it starts, and a build has neither route.
 */
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import type * as Artwork from './operator/artwork'
import type * as Media from './operator/media'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** A page for developers that shows the player by itself, with the operator's sample films beside it. */
export default defineConfig({
  root: at('src/zelplayerui'),
  resolve: { alias: { '@': at('src') } },
  plugins: [
    vue(),
    {
      name: 'sample-films',
      async configureServer(server) {
        const { answerMedia } = (await server.ssrLoadModule(at('operator/media/index.ts'))) as typeof Media
        server.middlewares.use('/media', async (request, response, next) => {
          // The server has already taken /media off the address: "/a/b/c.m4s" gives the title "a"
          // and the path "b/c.m4s".
          const [, title = '', ...path] = request.url!.split('/')
          const found = await answerMedia(title, path.join('/'))
          if (found) response.setHeader('Content-Type', found.contentType).end(found.body)
          else next()
        })

        const { drawBanner, drawCover, palettes } = (await server.ssrLoadModule(
          at('operator/artwork/index.ts'),
        )) as typeof Artwork
        server.middlewares.use('/pictures', (request, response) => {
          const { pathname, searchParams: query } = new URL(request.url!, 'http://localhost')
          // The seed also picks the palette, by its remainder: with five palettes, 7 would take
          // the one at index 2. A missing seed counts as 0.
          const seed = Number(query.get('seed'))
          const draw = pathname === '/cover' ? drawCover : drawBanner
          const picture = draw({
            title: query.get('title')!,
            motif: query.get('motif') as Artwork.Motif,
            palette: palettes[seed % palettes.length]!,
            seed,
          })
          response.setHeader('Content-Type', 'image/svg+xml').end(picture)
        })
      },
    },
  ],
})
