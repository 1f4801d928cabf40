/*
 * Has the application's download engine fetch films from small local servers and plays them in a
 * real page with dash.js. A test starts a host, hands the manifest to the engine, waits until the
 * engine reports the film as finished, and plays it at the address the engine gave. Closing the
 * host before playing is what proves that the film comes from the machine. The tests share one
 * home folder, application and page, so each download needs an id of its own.
 */
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { answerMedia } from '../operator/media'
import { eventually, startApplication, temporaryHome } from './application'
import { askEngine } from './download-engine'

/** What the page offers once the media engine's script is in it. */
declare const dashjs: { MediaPlayer(): { create(): MediaPlayer } }
interface MediaPlayer {
  initialize(video: HTMLVideoElement, address: string, autoplay: boolean): void
  destroy(): void
}

let home: Awaited<ReturnType<typeof temporaryHome>>
let application: Awaited<ReturnType<typeof startApplication>>
let page: Page
/**
 * A host stays in this list after its test has closed it, so that one left open by a failed test
 * is closed in the end. Closing twice does not throw, as `close` is called without a callback.
 */
const hosts: Server[] = []

beforeAll(async () => {
  home = await temporaryHome()
  application = await startApplication(home.path)
  page = await application.page('/index.html')
  const script = join(import.meta.dirname, '../node_modules/dashjs/dist/modern/umd/dash.all.min.js')
  // Evaluated as plain script text, which leaves `dashjs` behind as a global for the later calls
  // of `play`.
  await page.evaluate(await readFile(script, 'utf8'))
})
afterAll(async () => {
  for (const host of hosts) closeHost(host)
  // Awaited before the home folder is removed, so that the application no longer writes into it.
  await application.stop('SIGKILL')
  await home.remove()
})

const ask = <Result>(method: string, ...args: unknown[]) => askEngine<Result>(page, method, ...args)

/** Serves the files that `find` knows by their paths. */
async function startHost(find: (path: string) => Promise<Uint8Array | undefined>) {
  const host = createServer(async (request, response) => {
    // The leading slash is cut off. A file that cannot be read and one that `find` does not know
    // both end as a 404, so a wrong path shows up in the engine and does not crash the host.
    const found = await find((request.url ?? '').slice(1)).catch(() => undefined)
    if (!found) return void response.writeHead(404).end()
    response.writeHead(200, { 'content-length': found.length }).end(found)
  }).listen(0, '127.0.0.1')
  hosts.push(host)
  await once(host, 'listening')
  return { host, origin: `http://127.0.0.1:${(host.address() as AddressInfo).port}` }
}

function closeHost(host: Server): void {
  // `close` by itself only turns new connections away and would let a running one go on delivering
  // the film.
  host.closeAllConnections()
  host.close()
}

/** Resolves when the download runs, with the address at which the film plays. */
async function startDownload(id: string, address: string): Promise<string> {
  const manifest = await (await fetch(address)).text()
  const known = await ask<Record<'video' | 'audio' | 'text', { id: string }[]>>(
    'create',
    address,
    id,
    manifest,
  )
  const ids = (records: { id: string }[]) => records.map((record) => record.id)
  // Of the picture tracks just the first is taken, but all sounds and texts. The ids must be those
  // that `create` returned for this manifest.
  await ask('start', id, {
    video: ids(known.video).slice(0, 1),
    audio: ids(known.audio),
    text: ids(known.text),
  })
  return (await ask<{ offlineLink: string }>('getOfflineLink', id)).offlineLink
}

const finished = (id: string) =>
  eventually('the film is there', async () => {
    const { status } = await ask<{ status: string }>('info', id, false)
    return status === 'FINISHED' || undefined
  })

/** Plays the film from one moment to another (seconds), and gives the length that the player shows. */
const play = (address: string, from: number, to: number) =>
  page.evaluate(
    async (link, start, end) => {
      const video = document.body.appendChild(document.createElement('video'))
      // Without a user's gesture a browser may refuse to start a video that has sound.
      video.muted = true
      const player = dashjs.MediaPlayer().create()
      player.initialize(video, `${link}#t=${start}`, true)
      await new Promise<void>((resolve, reject) => {
        // Reaching `end` counts as success, not the end of the film. Whichever comes first settles
        // the promise; the timer's later rejection then has no effect.
        video.ontimeupdate = () => video.currentTime > end && resolve()
        video.onerror = () => reject(new Error(video.error?.message))
        setTimeout(() => reject(new Error(`stands at ${video.currentTime}`)), 60_000)
      })
      // Read before the player is destroyed, since the element loses its source with it.
      const { duration } = video
      player.destroy()
      video.remove()
      return duration
    },
    address,
    from,
    to,
  )

test('a film plays while it downloads, and afterwards without a network', async () => {
  const { host, origin } = await startHost(async (path) => {
    const [title = '', ...file] = path.split('/')
    // So slow that the end of the film is not downloaded yet when the player asks for it.
    if (path.endsWith('.m4s')) await delay(500)
    return (await answerMedia(title, file.join('/')))?.body
  })
  const film = await startDownload('film', `${origin}/shapes/manifest.mpd`)
  // The host holds each fragment for half a second, so second 20 is asked for ahead of the
  // download's own progress.
  await play(film, 20, 20.5)

  await finished('film')
  closeHost(host)
  await play(film, 0, 0.5)
  await play(film, 26, 26.5)
  expect(await ask('info', 'film', false)).toMatchObject({ status: 'FINISHED', left: 0 })
})

test('a film in two periods, which have their own names for its tracks, plays to its last second', async () => {
  const packaged = (file: string) => readFile(join(import.meta.dirname, 'packaged-film', file))
  // As `ffmpeg -f dash -seg_duration 2.002 -use_timeline 0` has packaged it, and once more. Only the periods tell how
  // long the film is.
  const manifest = String(await packaged('manifest.mpd'))
    .replace(/mediaPresentationDuration="\S+"/, '')
    .replace(/<Period .*<\/Period>/s, (period) => {
      // The fixed start gives way to a duration, so that the copy follows on the first period:
      // 6.006 s twice makes 12.012 s.
      const first = period.replace('start="PT0.0S"', 'duration="PT6.006S"')
      // The copy's ids get a prefix, for example `id="0"` becomes `id="again-0"`. The host takes
      // the prefix off again, so both periods are served from the same files.
      return first + first.replace(/(<Period|<Representation) id="/g, '$1 id="again-')
    })
  const { host, origin } = await startHost(async (path) =>
    path === 'film.mpd' ? Buffer.from(manifest) : packaged(path.replace('again-', '')),
  )
  const film = await startDownload('packaged', `${origin}/film.mpd`)
  await finished('packaged')
  closeHost(host)
  // Second 11.9 lies in the second period. `toBeCloseTo` allows a difference of less than 0.005 s,
  // so a film cut to one period would fail.
  expect(await play(film, 0, 11.9)).toBeCloseTo(12.012)
})
