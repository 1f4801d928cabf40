import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { DownloadInfo } from './storage/records'
import { startEngine } from './testing/engine'
import { bodyOf, startFragmentHost, type FragmentHost } from './testing/fragmentHost'
import { dashManifest } from './testing/manifests'

let host: FragmentHost
let engine: Awaited<ReturnType<typeof startEngine>>

beforeAll(async () => {
  host = await startFragmentHost()
})
beforeEach(async () => {
  engine = await startEngine()
})
afterEach(async () => {
  await engine.end()
  host.heal()
})
afterAll(() => host.stop())

const chosen = { video: ['v2'], audio: ['a-fr', 'a-en'], text: ['t-fr'] }

function finished(id: string, interval = 50): Promise<DownloadInfo> {
  return new Promise((resolve, reject) => {
    void engine.frontEnd.downloads.subscribe(id, interval, undefined, (error, info) => {
      if (error) reject(error as Error)
      else resolve(info)
    })
  })
}

test('a title is created, downloaded and played with its host gone', async () => {
  const { downloads } = engine.frontEnd
  const address = `${host.origin}/film/manifest.mpd?token=1`
  const manifest = await downloads.create(address, 'film_1', dashManifest({ fragments: 20 }))
  expect(manifest.video.map(({ id }) => id)).toEqual(['v1', 'v2', 'v3'])

  await downloads.start('film_1', chosen)
  const info = await finished('film_1')
  expect(info).toMatchObject({ status: 'FINISHED', left: 0, downloaded: 84, manifest: { totalFiles: 84 } })

  await host.stop()
  const { offlineLink } = await vi.waitFor(async () => {
    const link = await downloads.getOfflineLink('film_1')
    await fetch(link.offlineLink)
    return link
  })
  const served = await (await fetch(offlineLink)).text()
  expect(served).toContain('v2')
  expect(served).not.toContain('v1')
  for (const file of ['v2/init.mp4', 'v2/38.m4s', 'a-en/0.m4s']) {
    const answer = await fetch(new URL(file, offlineLink))
    expect(Buffer.from(await answer.arrayBuffer())).toEqual(bodyOf(`/film/${file}`))
  }
  await host.restart()
  expect(await readFile(path.join(engine.downloadsFolder, 'film_1/v2/0.m4s'))).toEqual(
    bodyOf('/film/v2/0.m4s'),
  )
})
