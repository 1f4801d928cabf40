import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { build, type Rolldown } from 'vite'
import { expect, test } from 'vitest'
import { startApplication, temporaryHome } from './application'
import { startMediaHost } from './media-host'
import type * as Films from './page/films'

declare const films: typeof Films

test('after a restart without a network a bought film plays, and a rented one whose time is over does not', async () => {
  const host = await startMediaHost()
  const licence = (until: number | null) =>
    `${host.address}/licence?policy=${encodeURIComponent(JSON.stringify({ type: 'usable', until }))}`
  const home = await temporaryHome()
  const script = await pageScript()
  let application = await startApplication(home.path)
  try {
    const openPage = async () => {
      const page = await application.page('/index.html')
      await page.evaluate(script)
      return page
    }
    const watch = (page: Page, id: string) => page.evaluate((id) => films.watch(id), id)

    let page = await openPage()
    const rentalEnd = Date.now() + 5000
    for (const [id, until] of [
      ['bought', null],
      ['rented', rentalEnd],
    ] as const) {
      const film = `${host.address}/media/lighthouse/manifest.mpd`
      await page.evaluate((...given) => films.download(...given), id, film, licence(until))
    }
    await host.close()
    await application.stop('SIGKILL')

    application = await startApplication(home.path)
    page = await openPage()
    const requests: string[] = []
    page.on('request', (request) => requests.push(request.url()))
    const { frames, sound } = (await watch(page, 'bought')) as { frames: number; sound: number }
    expect(frames).toBeGreaterThan(20)
    expect(sound).toBeGreaterThan(5000)
    expect(requests.filter((address) => address.includes('licence'))).toEqual([])

    await new Promise((resolve) => setTimeout(resolve, rentalEnd - Date.now()))
    expect(await watch(page, 'rented')).toMatchObject({ code: 6011, message: 'License has expired' })
  } finally {
    await application.stop('SIGKILL')
    await home.remove()
  }
})

/** `page/films.ts` with all that it needs, as one script that defines `films`. */
async function pageScript(): Promise<string> {
  const [built] = (await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: { '@': join(import.meta.dirname, '../src') } },
    build: {
      write: false,
      lib: { entry: join(import.meta.dirname, 'page/films.ts'), formats: ['iife'], name: 'films' },
    },
  })) as Rolldown.RolldownOutput[]
  return `${built!.output[0].code}\nwindow.films = films`
}
