/*
 * Downloads a short DASH film from local servers, most of which misbehave, and checks that what
 * lands on disk is whole. `start` puts a `Host` behind a bad line, and the engine fetches through
 * that line. Each behaviour runs twice, once undisturbed and once while a loop requests fragments
 * through the offline link as a player would. Contents depend only on the path, so the expected
 * bytes can be rebuilt from the stored `remoteUrl`.
 */
import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { brotliCompressSync, deflateRawSync, deflateSync, gzipSync } from 'node:zlib'
import { describe, expect, test } from 'vitest'
import type { DownloadInfo } from './storage/records'
import { startBadLine } from './testing/bad-line'
import { startEngine } from './testing/engine'
import { dashManifest } from './testing/manifests'

/** Answers with a file, or with what it makes of it. `count` says how many requests came before. */
type Host = (request: IncomingMessage, response: ServerResponse, file: Buffer, count: number) => unknown

type Headers = Record<string, string>

function send(response: ServerResponse, body: Buffer, headers: Headers = {}, status = 200): void {
  response.writeHead(status, { 'content-length': body.length, ...headers }).end(body)
}

/**
 * Reads only the start of a range and answers to the end of the file: for 300,000 bytes,
 * `bytes=100-` gives `bytes 100-299999/300000` with status 206. Start 0 still counts as a range,
 * because the matched text "0" is not empty.
 */
const withParts =
  (headers: Headers): Host =>
  (request, response, file) => {
    const [, start] = /^bytes=(\d+)-/.exec(request.headers.range ?? '') ?? []
    const all = { 'accept-ranges': 'bytes', ...headers }
    if (!start) return send(response, file, all)
    const range = `bytes ${start}-${file.length - 1}/${file.length}`
    send(response, file.subarray(Number(start)), { ...all, 'content-range': range }, 206)
  }

const good = withParts({ etag: '"1"' })

/** The versions that a file has in turn. All are equally long. */
const versionsOf = (file: Buffer) => [0, 1, 2].map((shift) => Buffer.alloc(file.length, file.subarray(shift)))

/**
 * Servers send two formats under the name `deflate`, with the zlib wrapper and without.
 */
const packings = [
  ['gzip', gzipSync],
  ['br', brotliCompressSync],
  ['deflate', deflateSync],
  ['deflate', deflateRawSync],
] as const

/**
 * Each key completes a test title. The host with changing files sends no etag, so two requests for
 * one file can meet different versions with nothing in the headers to tell.
 */
const hosts: Record<string, Host> = {
  'gives parts': good,
  'knows no parts': (_request, response, file) => send(response, file),
  'announces parts, but has errors in their place': (request, response, file, count) =>
    request.headers.range
      ? send(response, Buffer.from('Sorry'), {}, 503)
      : good(request, response, file, count),
  'announces parts, but hangs up when asked for one': (request, response, file, count) =>
    request.headers.range ? request.socket.destroy() : good(request, response, file, count),
  'gives parts of files that change unnoticed': (request, response, file, count) =>
    withParts({})(request, response, versionsOf(file)[count % 3] ?? file, count),
  'is slow to begin': (...visit) => setTimeout(() => good(...visit), 300),
  'packs everything': (_request, response, file, count) => {
    // Consecutive requests get different packings under one etag. A range is ignored: the answer
    // is the whole packed file with status 200.
    const [name, pack] = packings[count % packings.length] ?? packings[0]
    send(response, pack(file), { 'accept-ranges': 'bytes', etag: '"1"', 'content-encoding': name })
  },
}

/** Long enough to be under way when the player needs another. */
const fileAt = (path: string) => Buffer.alloc(300_000, `${path} `)

async function start(host: Host) {
  let count = 0
  const server = createServer((request, response) => {
    const path = request.url ?? ''
    // The manifest passes 0 and leaves `count` alone, so even the changing host serves its
    // unaltered text.
    if (path.endsWith('.mpd')) void host(request, response, Buffer.from(dashManifest({ fragments: 11 })), 0)
    else void host(request, response, fileAt(path), count++)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const line = await startBadLine(origin, { bytesPerSecond: 6_000_000 })
  return {
    origin: line.origin,
    stop() {
      line.stop()
      server.closeAllConnections()
      server.close()
    },
  }
}

describe.each(Object.entries(hosts))('a film comes whole from a host that %s', (_what, behaviour) => {
  test.each([
    ['nobody watches', false],
    ['somebody watches it meanwhile', true],
  ])('while %s', async (_who, isWatched) => {
    const host = await start(behaviour)
    const engine = await startEngine({ settings: { times: { RETRY_TIMEOUT: 500 } } })
    const { downloads } = engine.frontEnd
    await downloads.create(`${host.origin}/film/manifest.mpd`, 'film')
    await downloads.start('film', { video: ['v2'], audio: ['a-fr'] })
    // Set on failure too, so the loop below ends either way and `await end` reports the error.
    let isOver = false
    const end = new Promise<DownloadInfo>((resolve, reject) => {
      const onFinish = (error: unknown, info: DownloadInfo) =>
        error ? reject(error as Error) : resolve(info)
      void downloads.subscribe('film', 20, undefined, onFinish)
    }).finally(() => (isOver = true))

    const { offlineLink } = await downloads.getOfflineLink('film')
    const show = async (file: string) => (await fetch(new URL(file, offlineLink))).arrayBuffer()
    // Steps through 0, 10, 20, 8, 18, 6 and so on, reaching all 11 even seconds before it returns
    // to 0, mostly out of playback order.
    for (let second = 0; isWatched && !isOver; second = (second + 10) % 22) {
      await Promise.all([show(`v2/${second}.m4s`), show(`a-fr/${second}.m4s`)])
      await wait(20)
    }

    // That makes 12 files for each of the two chosen tracks, one more than the 11 fragments.
    expect(await end).toMatchObject({ status: 'FINISHED', downloaded: 24 })
    const { downloadedFiles } = (await downloads.info('film', true))!
    for (const { localUrl, remoteUrl } of downloadedFiles!) {
      const file = fileAt(new URL(remoteUrl).pathname)
      const found = await readFile(localUrl)
      // Any one version will do, but a file pieced together from two of them equals none.
      expect(versionsOf(file).some((version) => version.equals(found))).toBe(true)
    }
    await engine.end()
    host.stop()
  })
})
