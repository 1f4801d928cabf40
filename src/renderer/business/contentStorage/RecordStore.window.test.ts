import { once } from 'node:events'
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import puppeteer, { type Browser, type Page } from 'puppeteer-core'
import { build, type Rollup } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { RecordStore } from './RecordStore'

type Stored = { id: string; image: string }
declare const module: {
  RecordStore: new (...args: ConstructorParameters<typeof RecordStore<Stored>>) => RecordStore<Stored>
}

let script: string
let profile: string
let browser: Browser | undefined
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

afterAll(async () => {
  await browser?.close()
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
    const image = (id: string) => id + Array.from({ length: 30_000 }, () => Math.random()).join('')
    for (const id of ['a', 'b', 'c']) await records.set(id, { id, image: image(id) })
    return (await records.getAll()).length
  })
  await kill()
  expect(written).toBe(3)

  const databases = join(profile, 'Default/IndexedDB')
  const entries = await readdir(databases, { recursive: true, withFileTypes: true })
  const files = entries.filter((entry) => entry.isFile() && entry.parentPath.includes('.blob'))
  await rm(join(files[1]!.parentPath, files[1]!.name))

  const page = await openPage()
  const lines: string[] = []
  page.on('console', (message) => lines.push(message.text()))
  const left = await page.evaluate(async () => {
    const records = new module.RecordStore('testStore', { read: (stored) => stored as Stored })
    return (await records.getAll()).map(({ id, image }) => id + image[0])
  })
  expect(left).toHaveLength(2)
  expect(left.every((pair) => pair[0] === pair[1])).toBe(true)
  expect(lines.join('\n')).toMatch(/\[testStore\] The record [abc] is lost/)
})
