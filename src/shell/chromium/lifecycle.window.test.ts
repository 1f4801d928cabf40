import { fork, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { copyFile, mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { createInterface } from 'node:readline'
import { build } from 'vite'
import { afterEach, beforeAll, beforeEach, expect, test as anywhere } from 'vitest'
import { homeVariables } from './testing/home-variables.mjs'

/** Elsewhere there is no /proc, which shows what is left running. */
const test = anywhere.runIf(process.platform === 'linux')

const built = resolve('build/shell-test')
let home: string
let folder: string
let children: ChildProcess[]

beforeAll(async () => {
  await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: { '@': resolve('src') } },
    build: { ssr: resolve('src/shell/chromium/testing/child.ts'), outDir: built, target: 'node20' },
  })
})

beforeEach(async () => {
  children = []
  home = await mkdtemp(join(tmpdir(), 'shell-life-'))
  folder = join(home, 'application')
  await mkdir(folder)
  await copyFile(resolve('build/app/shell-page.js'), join(folder, 'shell-page.js'))
  await writeFile(join(folder, 'package.json'), '{ "productName": "Fixture", "version": "1.2.3" }')
  await writeFile(join(folder, 'index.html'), '<!doctype html><title>Page</title>')
})

afterEach(async () => {
  for (const child of children) child.kill('SIGKILL')
  await expect.poll(processesLeft).toEqual([])
  await rm(home, { recursive: true, force: true, maxRetries: 5 })
})

function start(...args: string[]) {
  const child = fork(join(built, 'child.js'), ['--headless', ...args], {
    env: { ...process.env, ...homeVariables(home), TEST_FOLDER: folder },
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  })
  children.push(child)
  const told: unknown[][] = []
  if (child.stdout)
    createInterface(child.stdout).on('line', (line) => told.push(JSON.parse(line) as unknown[]))
  return { child, told, ended: once(child, 'exit') }
}

/** Everything that runs with this test's home folder in its command line, or as its child. */
async function processesLeft(): Promise<string[]> {
  const lines = await Promise.all(
    (await readdir('/proc'))
      .filter((name) => /^\d+$/.test(name))
      .map((id) => readFile(`/proc/${id}/cmdline`, 'utf8').catch(() => '')),
  )
  return lines.filter((line) => line.includes(home))
}

test('one instance runs, and hears of every other start', async () => {
  const rivals = ['one', 'two', 'three', 'four'].map((name) => start(name))
  await expect.poll(() => rivals.filter(({ told }) => told.length > 0).length).toBe(4)
  const holders = rivals.filter(({ told }) => !told.some(([word]) => word === 'refused'))
  expect(holders).toHaveLength(1)
  const heard = () => holders[0]?.told.filter(([word]) => word === 'second-start').length
  await expect.poll(heard).toBe(3)
})

test('a killed instance leaves no browser and no lock behind, and the next finds its data', async () => {
  const first = start()
  await expect.poll(() => first.told).toEqual([['ready', null]])
  first.child.kill('SIGKILL')
  await first.ended
  const next = start()
  await expect.poll(() => next.told).toEqual([['ready', 'kept']])
})

test('it starts on a full disk', async () => {
  const profile = join(home, '.config/Fixture/browser/Default')
  await mkdir(profile, { recursive: true })
  // Every write to this device finds it full.
  await symlink('/dev/full', join(profile, 'Preferences.tmp'))
  const run = start()
  await expect.poll(() => run.told).toEqual([['ready', null]])
})

test.each([
  ['a signal', (child: ChildProcess) => child.kill('SIGTERM'), [['will-quit']], 0],
  ['its last window closed', (child: ChildProcess) => child.send('close'), [['will-quit']], 0],
  ['a crashed page', (child: ChildProcess) => child.send('crash'), [['page-process-gone', false]], 1],
])('%s ends it with nothing left', async (_, act, told, status) => {
  const run = start()
  await expect.poll(() => run.told).toEqual([['ready', null]])
  act(run.child)
  expect(await run.ended).toEqual([status, null])
  expect(run.told.slice(1)).toEqual(told)
  await expect.poll(processesLeft).toEqual([])
})

test('a relaunch ends the application and starts it again with its arguments', async () => {
  const run = start()
  await expect.poll(() => run.told).toEqual([['ready', null]])
  run.child.send('relaunch')
  await run.ended
  await expect.poll(() => run.told.slice(1)).toEqual([['ready', 'kept']])
  const next = Number(await readFile(join(home, 'process-id'), 'utf8'))
  expect(next).not.toBe(run.child.pid)
  process.kill(next, 'SIGTERM')
  await expect.poll(() => run.told.slice(2)).toEqual([['will-quit']])
})
