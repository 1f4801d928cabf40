/*
 * Checks in a real browser what `RecordStore` leaves on the disk when the process is killed.
 * `RecordStore.ts` is bundled once into a script that defines the global `module`, and a local
 * server supplies an empty page for it. Each `openPage` starts a new browser on the same profile,
 * so it finds what the killed one had stored. Functions passed to `evaluate` run in the page and
 * see only its globals and their arguments.
 */
import { once } from 'node:events'
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import puppeteer, { type Browser, type Page } from 'puppeteer-core'
import { build, type Rollup } from 'vite'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { RecordStore } from './RecordStore'

type Stored = { id: string; image: string }
declare const module: {
  RecordStore: new (...args: ConstructorParameters<typeof RecordStore<Stored>>) => RecordStore<Stored>
}

let script: string
let profile: string
let browser: Browser | undefined
/**
 * One server lasts for all tests: IndexedDB belongs to an origin, port included, so another port
 * would show an empty database.
 */
const server = createServer((_request, response) => {
  response.writeHead(200, { 'Content-Type': 'text/html' }).end('<!doctype html><title>Page</title>')
})

beforeAll(async () => {
  const [built] = (await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: { '@': resolve('src') } },
    build: {
      write: false,
      lib: { entry: resolve(import.meta.dirname, 'RecordStore.ts'), formats: ['iife'], name: 'module' },
    },
  })) as Rollup.RollupOutput[]
  script = built!.output[0].code
  profile = await mkdtemp(join(tmpdir(), 'records-'))
  await once(server.listen(0, '127.0.0.1'), 'listening')
})

afterEach(() => browser?.close())

afterAll(async () => {
  server.close()
  await rm(profile, { recursive: true, force: true, maxRetries: 10 })
})

async function openPage(): Promise<Page> {
  browser = await puppeteer.launch({
    executablePath: process.env['CIRAVEL_BROWSER'],
    userDataDir: profile,
    args: ['--no-sandbox'],
  })
  const page = await browser.newPage()
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`)
  await page.addScriptTag({ content: script })
  return page
}

/**
 * SIGKILL leaves the browser no time to finish its writes. The exit is awaited because the next
 * browser needs the same profile.
 */
async function kill(): Promise<void> {
  const process = browser!.process()!
  const ended = once(process, 'exit')
  process.kill('SIGKILL')
  await ended
}

test('what is stored outlives a killed browser, and a lost file costs one record', async () => {
  const written = await (
    await openPage()
  ).evaluate(async () => {
    const records = new module.RecordStore('testStore', { read: (stored) => stored as Stored })
    // Makes about half a million characters, enough for a file of its own, which is what gets
    // deleted below. The text starts with the id, so that a record can be matched with its image
    // later.
    const image = (id: string) => id + Array.from({ length: 30_000 }, () => Math.random()).join('')
    for (const id of ['a', 'b', 'c']) await records.set(id, { id, image: image(id) })
    return (await records.getAll()).length
  })
  await kill()
  expect(written).toBe(3)

  const databases = join(profile, 'Default/IndexedDB')
  const entries = await readdir(databases, { recursive: true, withFileTypes: true })
  const files = entries.filter((entry) => entry.isFile() && entry.parentPath.includes('.blob'))
  // Which record this file belongs to is unknown, so the message below may name any of the three.
  await rm(join(files[1]!.parentPath, files[1]!.name))

  const page = await openPage()
  const lines: string[] = []
  page.on('console', (message) => lines.push(message.text()))
  const left = await page.evaluate(async () => {
    const records = new module.RecordStore('testStore', { read: (stored) => stored as Stored })
    return (await records.getAll()).map(({ id, image }) => id + image[0])
  })
  expect(left).toHaveLength(2)
  // A pair such as `aa` shows that id and image still belong together.
  expect(left.every((pair) => pair[0] === pair[1])).toBe(true)
  expect(lines.join('\n')).toMatch(/\[testStore\] The record [abc] is lost/)
})

test('the images of earlier records move out of them, and none is lost when that is interrupted', async () => {
  const ids = Array.from({ length: 100 }, (_, place) => `title ${place}`)
  const begun = await openPage()
  await begun.evaluate(async (ids) => {
    const request = indexedDB.open('earlierStore')
    request.onupgradeneeded = () => {
      const records = request.result.createObjectStore('keyvaluepairs')
      for (const id of ids) records.put({ id, coverData: id.repeat(20_000) }, id)
    }
    await new Promise((resolve) => (request.onsuccess = resolve))
    // An open connection would block the upgrade that adds the tables for the images.
    request.result.close()
    const records = new module.RecordStore('earlierStore', { read: (stored) => stored as Stored })
    await records.getAll()
    // `getKeysWith` waits for the rewriting, so the title changes only after the last image has
    // moved. That it is still `Page` below proves that the kill interrupts the move.
    void records.getKeysWith('coverData').then(() => (document.title = 'All have moved'))
    // Writing a record that still holds its image must keep that image.
    await records.set(ids.at(-1)!, { id: ids.at(-1)!, image: '' })
  }, ids)
  expect(await begun.title()).toBe('Page')
  await kill()

  const read = await (
    await openPage()
  ).evaluate(async (ids) => {
    const records = new module.RecordStore('earlierStore', { read: (stored) => stored as Stored })
    // Reading all records resumes the move. `getImage` finds a cover in either place, and
    // `getKeysWith` waits until the rest have moved, hence 100 three times.
    const found = (await records.getAll()).length
    const covers = await Promise.all(ids.map((id) => records.getImage(id, 'coverData')))
    const whole = covers.filter((cover, place) => cover === ids[place]!.repeat(20_000)).length
    return { found, whole, moved: (await records.getKeysWith('coverData')).size }
  }, ids)
  expect(read).toEqual({ found: 100, whole: 100, moved: 100 })
})
