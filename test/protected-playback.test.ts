/*
 * Evaluates a page module inside the application's window to download and watch films there, and
 * checks that their licences outlive a killed process and the loss of the operator. The module is
 * built into a single script on the spot and evaluated a second time after the restart, because
 * the new page has lost its globals. The bought film has to play first, within or beyond the five
 * seconds of the rental, and then the rented one has to be refused.
 */
import { join } from 'node:path'
import { build, type Rolldown } from 'vite'
import { expect, test } from 'vitest'
import type * as Films from './page/films'
import { testUser } from './user'

declare const films: typeof Films

test('after a restart without a network a bought film plays, and a rented one whose time is over does not', async () => {
  const script = await pageScript()
  const user = await testUser()
  try {
    await user.signOnAs('camille')
    await user.window.waitForSelector('::-p-text(Camille Tressange)')

    await user.window.evaluate(script)
    const download = (film: string) => user.window.evaluate((film) => films.download(film, 'HH1'), film)
    await download('V1')
    await user.operator.control.do({ type: 'scenario', change: { licence: { type: 'lasts', seconds: 5 } } })
    await download('V2')
    // Taken once the download has returned, so a licence granted during it has run out by then.
    const rentalEnd = Date.now() + 5000
    await user.operator.close()
    await user.application.stop('SIGKILL')

    await user.start()
    const page = user.window
    await page.evaluate(script)
    expect(await page.evaluate(() => navigator.storage.persisted())).toBe(true)
    const watch = (film: string) => page.evaluate((film) => films.watch(film), film)
    const requests: string[] = []
    page.on('request', (request) => requests.push(request.url()))
    const { frames, sound } = (await watch('V1')) as { frames: number; sound: number }
    expect(frames).toBeGreaterThan(20)
    expect(sound).toBeGreaterThan(5000)
    expect(requests.filter((address) => address.includes('licence'))).toEqual([])

    // If the first film took longer than the five seconds, the delay is negative and the timer
    // fires at once.
    await new Promise((resolve) => setTimeout(resolve, rentalEnd - Date.now()))
    expect(await watch('V2')).toMatchObject({ code: 6011, message: 'License has expired' })
  } finally {
    await user.leave()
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
