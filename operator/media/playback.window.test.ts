/*
 * Plays every sample title to its end in a real browser, with the dash.js player. A local server
 * hands out the page, the player and the media, and rewrites manifests so that the browser's
 * built-in key system can decrypt them. The server must listen before a tab opens; each title then
 * gets its own tab, whose state is kept in page globals that the test polls.
 */
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import puppeteer from 'puppeteer-core'
import type { Browser } from 'puppeteer-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { answerMedia, sampleTitles } from './index'
import { keyOf } from './keys'

const page = '<video width="1280" height="720"></video><div></div><script src="/dash.js"></script>'
const engine = 'node_modules/dashjs/dist/modern/umd/dash.all.min.js'

const clearKey = 'e2719d58-a985-b3c9-781a-b030af78d30e'

/**
 * The first part of an address is the title and the rest the path inside it:
 * `/orbits/video-720/0.m4s` asks `orbits` for `video-720/0.m4s`. A null becomes a 404.
 */
async function answer(address: string) {
  if (address === '/page') return { contentType: 'text/html', body: page }
  if (address === '/dash.js') return { contentType: 'text/javascript', body: await readFile(engine) }
  const [, title = '', ...path] = address.split('/')
  const found = await answerMedia(title, path.join('/'))
  if (!found || !address.endsWith('.mpd')) return found
  // The browser's own Clear Key system stands for Widevine.
  const manifest = Buffer.from(found.body).toString().replaceAll('edef8ba9-79d6-4ace-a3c8-27dcd51d21ed', clearKey)
  // The box is addressed to Widevine; Clear Key takes its keys from the page's protection data
  // instead.
  return { ...found, body: manifest.replace(/<cenc:pssh>.*<\/cenc:pssh>/g, '') }
}

const server = createServer((request, response) => {
  void answer(request.url!).then((found) => {
    if (found) response.writeHead(200, { 'Content-Type': found.contentType }).end(found.body)
    else response.writeHead(404).end()
  })
})
let browser: Browser

beforeAll(async () => {
  // Port 0 lets the system choose a free one, which the test reads back from the server.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  browser = await puppeteer.launch({
    executablePath: process.env['CIRAVEL_BROWSER'],
    pipe: true,
    args: ['--no-sandbox', '--mute-audio', '--autoplay-policy=no-user-gesture-required'],
  })
})
afterAll(async () => {
  // The browser is undefined if its launch failed. Open connections are then cut, since `close`
  // alone would wait for them.
  await browser?.close()
  server.closeAllConnections()
  server.close()
})

/**
 * Clear Key expects ids and keys in the URL alphabet of base64 without padding, while the titles
 * give them in hex.
 */
const base64 = (hex: string) => Buffer.from(hex, 'hex').toString('base64url')

it.each(sampleTitles)('$name plays to its end, with sound and subtitles', async ({ name, keyId, duration }) => {
  const tab = await browser.newPage()
  await tab.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/page`)
  const keys = keyId ? { [base64(keyId)]: keyOf(keyId).toString('base64url') } : {}
  await tab.evaluate(`{
    window.video = document.querySelector('video')
    window.errors = []
    window.player = dashjs.MediaPlayer().create()
    player.initialize(video, null, true)
    player.setProtectionData({ 'org.w3.clearkey': { clearkeys: ${JSON.stringify(keys)} } })
    player.attachTTMLRenderingDiv(document.querySelector('div'))
    player.on('error', ({ error }) => errors.push(error.message))
    // The player can see the end before the media element does, which then never reports it.
    player.on('playbackEnded', () => (window.isOver = true))
    player.on('streamInitialized', () => player.setTextTrack(0))
    player.attachSource('/${name}/manifest.mpd')
  }`)
  // Also stops waiting at the first player error, so each wait is followed by a check that
  // `errors` is empty; that reports the message rather than a timeout.
  const until = (condition: string) => tab.waitForFunction(`errors.length || (${condition})`, { timeout: 60_000 })

  // An empty subtitle text counts as false, so this waits for both the picture to move and a
  // subtitle to show.
  await until('video.currentTime > 1.5 && document.querySelector("div").innerText')
  expect(await tab.evaluate('errors')).toEqual([])
  expect(await tab.evaluate('player.getTracksFor("audio").length')).toBe(2)
  // Muting silences the output only; the count of decoded bytes still shows that sound was
  // decoded.
  expect(await tab.evaluate('video.webkitAudioDecodedByteCount')).toBeGreaterThan(0)
  // At this rate 32 seconds pass in about two, well within the limit of the wait.
  await tab.evaluate('video.playbackRate = 16')
  await until('window.isOver || video.ended')
  expect(await tab.evaluate('errors')).toEqual([])
  expect(await tab.evaluate('video.duration')).toBe(duration)
})
