import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { answerMedia } from '../operator/media'
import { eventually, startApplication, temporaryHome } from './application'
import { askEngine } from './download-engine'

/** What the page offers once the media engine's script is in it. */
declare const dashjs: { MediaPlayer(): { create(): MediaPlayer } }
interface MediaPlayer {
  initialize(video: HTMLVideoElement, address: string, autoplay: boolean): void
  destroy(): void
}

test('a film plays while it downloads, and afterwards without a network', async () => {
  const host = createServer(async (request, response) => {
    const [, title = '', ...file] = (request.url ?? '').split('/')
    const found = await answerMedia(title, file.join('/'))
    // So slow that the end of the film is not downloaded yet when the player asks for it.
    if (request.url?.endsWith('.m4s')) await delay(500)
    if (!found) return void response.writeHead(404).end()
    response.writeHead(200, { 'content-length': found.body.length }).end(found.body)
  }).listen(0, '127.0.0.1')
  await once(host, 'listening')
  const origin = `http://127.0.0.1:${(host.address() as AddressInfo).port}`

  const home = await temporaryHome()
  const application = await startApplication(home.path)
  try {
    const page = await application.page('/index.html')
    await page.evaluate(
      await readFile(
        join(import.meta.dirname, '../node_modules/dashjs/dist/modern/umd/dash.all.min.js'),
        'utf8',
      ),
    )
    const ask = <Result>(method: string, ...args: unknown[]) => askEngine<Result>(page, method, ...args)

    /** Starts the film at a moment (seconds) and resolves when the picture moves. */
    const play = (address: string, from: number) =>
      page.evaluate(
        async (link, start) => {
          const video = document.body.appendChild(document.createElement('video'))
          video.muted = true
          const player = dashjs.MediaPlayer().create()
          player.initialize(video, `${link}#t=${start}`, true)
          await new Promise<void>((resolve, reject) => {
            video.ontimeupdate = () => video.currentTime > start + 0.5 && resolve()
            video.onerror = () => reject(new Error(video.error?.message))
            setTimeout(() => reject(new Error(`stands at ${video.currentTime}`)), 60_000)
          })
          player.destroy()
          video.remove()
        },
        address,
        from,
      )

    const address = `${origin}/shapes/manifest.mpd`
    const manifest = await (await fetch(address)).text()
    const { video, audio, text } = await ask<Record<'video' | 'audio' | 'text', { id: string }[]>>(
      'create',
      address,
      'film',
      manifest,
    )
    const ids = (records: { id: string }[]) => records.map(({ id }) => id)
    await ask('start', 'film', { video: ids(video).slice(0, 1), audio: ids(audio), text: ids(text) })
    const { offlineLink } = await ask<{ offlineLink: string }>('getOfflineLink', 'film')
    await play(offlineLink, 20)

    await eventually('the film is there', async () => {
      const { status } = await ask<{ status: string }>('info', 'film', false)
      return status === 'FINISHED' || undefined
    })
    host.closeAllConnections()
    host.close()
    await play(offlineLink, 0)
    await play(offlineLink, 26)
    expect(await ask('info', 'film', false)).toMatchObject({ status: 'FINISHED', left: 0 })
  } finally {
    await application.stop('SIGKILL')
    await home.remove()
    host.close()
  }
})
