/** The update client with the operator's feed over TLS; a stand-in takes the place of the system's installer. */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { tmpdir } from 'node:os'
import { createSecureContext } from 'node:tls'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { createHttpClient } from '@/harbex/transfer/http-client'
import { i18n } from '@/i18n'
import type { SendToWindow } from '@/ipcevents'
import { createLogger } from '@/log'
import { menuTemplate } from '@/main/menu'
import { FakeShell } from '@/main/testing/fake-shell'
import { Updater } from '@/main/updates/Updater'
import type { Command } from '../operator/control-client'
import { testOperator, type TestOperator } from './operator'

/**
 * The operator is shared by all tests; the folder, shell, updater and records below are renewed
 * for each one.
 */
let operator: TestOperator
let folder: string
let shell: FakeShell
let updater: Updater
/** What the window was told, and what was installed. */
let told: unknown[][]
let installed: string[]
let lines: string

beforeAll(async () => {
  operator = await testOperator()
})
afterAll(() => operator.close())
// The reset comes first because the tests count the requests in the operator's journal. The folder
// and the records are renewed here and not in start(), so a test can call start() again and keep
// what was downloaded, told and installed.
beforeEach(async () => {
  await operator.control.do({ type: 'reset' })
  folder = mkdtempSync(join(tmpdir(), 'ciravel-updates-'))
  told = []
  installed = []
  lines = ''
  start()
})
afterEach(() => rmSync(folder, { recursive: true }))

/** A start of the application, as far as updates are concerned. */
function start(): void {
  shell = new FakeShell(folder, 'win32')
  shell.installer = { install: async (path) => void installed.push(readFileSync(path, 'utf8').slice(0, 13)) }
  const send: SendToWindow = (channel, ...args) => void told.push([channel, ...args])
  const log = createLogger(({ text }) => (lines += `${text}\n`))
  const http = createHttpClient(undefined, createSecureContext({ ca: operator.ca }))
  updater = new Updater(shell, operator.config.APP, send, log, async () => http)
  shell.menu.setApplicationMenu(
    menuTemplate('win32', {
      send,
      checkForUpdate: () => updater.check(true),
      enterFullScreen: () => undefined,
    }),
  )
}

const offer = (updateVersion: string) => operator.control.do({ type: 'scenario', change: { updateVersion } })
const disturb = (fault: Extract<Command, { type: 'fault' }>['fault']) =>
  operator.control.do({ type: 'fault', fault })
const item = () => shell.installedMenu!.findItem('update')!
/** Runs a check to its end, with all the boxes that it raises. */
async function check(notify: boolean): Promise<void> {
  if (notify) shell.installedMenu!.choose('update')
  else updater.check(false)
  // The item stays disabled while a check runs, and this must hold at once, without polling.
  // Otherwise the poll below could see the item still enabled and end before the check had begun.
  expect(item().enabled).toBe(false)
  await expect.poll(() => item().enabled).toBe(true)
}
/**
 * Empties the shell's list, so each call gives only the boxes raised since the one before.
 */
const boxes = () => shell.boxes.splice(0).map((box) => (typeof box === 'string' ? box : box.message))
const toldOnce = () => [...new Set(told.splice(0).map(([channel]) => channel))]

test('a silent check downloads a newer version, which the user then installs', async () => {
  await offer('4.5.0')
  await check(false)
  expect(told.splice(0)).toEqual([
    ['update_available', '4.5.0'],
    ['update_downloaded', '4.5.0'],
  ])
  expect(boxes()).toEqual([])
  const requests = await operator.control.journal()
  expect(requests.map(({ address, headers }) => [address, headers['user-agent']])).toEqual([
    ['/updates/latestv2.json', 'Ciravel/4.4.0'],
    ['/updates/ciravel-4.5.0.bin', 'Ciravel/4.4.0'],
  ])

  // The file is already here, so the item leads straight to the question of installing, without
  // the UPDATE-AVAILABLE box. The two requests counted below are still those of the silent check.
  shell.installedMenu!.choose('update')
  await expect.poll(() => installed).toEqual(['Ciravel 4.5.0'])
  expect(boxes()).toEqual([i18n.t('UPDATE-DOWNLOADED')])
  expect(await operator.control.journal(), 'nothing was asked anew').toHaveLength(2)
})

test('a check that the user asked for asks him at each step, and shows how far it is', async () => {
  await check(true)
  expect(boxes()).toEqual([i18n.t('UPDATE-NOT-AVAILABLE')])

  // The running version is 4.4.0. Compared as text, 4.10.0 would come before it, so the parts must
  // be compared as numbers: 10 against 4.
  await offer('4.10.0')
  // Button 1 declines, so no progress is told. Button 0, further down, accepts both the download
  // and the installation.
  shell.chosenButton = 1
  await check(true)
  expect(boxes()).toEqual([i18n.t('UPDATE-AVAILABLE')])
  expect(toldOnce()).toEqual(['update_available'])

  shell.chosenButton = 0
  await check(true)
  await expect.poll(() => installed).toEqual(['Ciravel 4.10.'])
  expect(boxes()).toEqual([i18n.t('UPDATE-AVAILABLE'), i18n.t('UPDATE-DOWNLOADED')])
  const percents = told.filter(([channel]) => channel === 'update_progress').map(([, , percent]) => percent)
  expect(percents).toEqual([...percents].sort((a, b) => Number(a) - Number(b)))
  expect(percents.at(-1)).toBe(100)
})

test('what is cut, forged, older or out of reach changes nothing, and the user is told', async () => {
  const [feed, file] = ['latestv2.json', 'ciravel-']
  const cases: [address: string, outcome: NonNullable<Parameters<typeof disturb>[0]['outcome']>][] = [
    [feed, { type: 'refuse', status: 503 }],
    [feed, { type: 'refuse', status: 200 }],
    [feed, { type: 'cut' }],
    [feed, { type: 'redirect', to: 'http://localhost:1/latestv2.json' }],
    [file, { type: 'refuse', status: 404 }],
    [file, { type: 'cut' }],
    [file, { type: 'forge' }],
    [file, { type: 'length', value: 1000 }],
  ]
  await offer('4.5.0')
  for (const [address, outcome] of cases) {
    // Each fault holds for one request, so the next round finds the operator answering again. The
    // first four cases spoil the feed, the last four the file, which is asked for only once the
    // feed has been read.
    await disturb({ address, outcome, times: 1 })
    await check(true)
    const what = `${address} ${JSON.stringify(outcome)}`
    expect(boxes().at(-1), what).toBe(i18n.t('UPDATE-ERROR'))
    expect(told.at(-1)?.[0], what).toBe('update_error')
    const bar = told.splice(0).filter(([channel]) => channel === 'update_progress')
    // The first argument after the channel says whether the bar is shown. A fault in the feed ends
    // the check before there is any progress to tell, and `?? false` then counts as no bar.
    expect(bar.at(-1)?.[1] ?? false, `${what}: the bar is gone`).toBe(false)
  }
  expect(lines, 'the feed is not followed to an open line').toContain('net::ERR_INSECURE_RESPONSE')
  // 4.3.9 is older than the running 4.4.0, so it is no update. The failed downloads of 4.5.0 must
  // not have left anything to install either.
  await offer('4.3.9')
  await check(true)
  expect(boxes()).toEqual([i18n.t('UPDATE-NOT-AVAILABLE')])
  expect(await updater.installWaiting()).toBe(false)
  expect(installed).toEqual([])
})

test('an update that was declined is installed at the next start, once; a changed file never', async () => {
  await offer('4.5.0')
  await check(false)
  // A new shell and updater get the same folder, so only what lies on the disk carries over.
  start()
  expect([await updater.installWaiting(), installed]).toEqual([true, ['Ciravel 4.5.0']])

  // The installer ran, but the old version still runs: the file is not downloaded again, and the user decides.
  start()
  expect(await updater.installWaiting()).toBe(false)
  await check(false)
  // The first check asked for the feed and the file, the second for the feed alone: three
  // requests.
  expect(await operator.control.journal()).toHaveLength(3)

  const path = join(shell.app.getPath('userData'), 'updates/ciravel-4.5.0.bin')
  // Both words have seven letters, so the file keeps its size and only its content gives the
  // change away.
  writeFileSync(path, readFileSync(path, 'utf8').replace('Ciravel', 'Malware'))
  updater.askToInstall()
  await expect.poll(() => shell.boxes).toHaveLength(2)
  expect(boxes()).toEqual([i18n.t('UPDATE-DOWNLOADED'), i18n.t('UPDATE-ERROR')])
  expect(installed).toHaveLength(1)

  await check(false)
  updater.askToInstall()
  await expect.poll(() => installed).toHaveLength(2)
})

test('a version that is ready stays until the next one is whole, and is known without its note', async () => {
  const updates = join(shell.app.getPath('userData'), 'updates')
  await offer('4.5.0')
  await check(false)
  await offer('4.6.0')
  // 4.6.0 fails at its first download, and 4.5.0 must still be there for the next start. Only the
  // later check, without a fault, replaces it.
  await disturb({ address: 'ciravel-', outcome: { type: 'forge' }, times: 1 })
  await check(false)
  start()
  expect([await updater.installWaiting(), installed]).toEqual([true, ['Ciravel 4.5.0']])

  await check(false)
  expect(readdirSync(updates).sort()).toEqual(['.release.json', 'ciravel-4.6.0.bin'])
  writeFileSync(join(updates, '.release.json'), '')
  await check(false)
  start()
  expect([await updater.installWaiting(), installed[1]]).toEqual([true, 'Ciravel 4.6.0'])
})

test('whatever has taken the place of an update makes way for it, and nothing behind a link goes', async () => {
  const updates = join(shell.app.getPath('userData'), 'updates')
  const own = join(folder, 'own')
  mkdirSync(own)
  writeFileSync(join(own, 'letter'), '')
  // Only the parent is made, because the first obstacle is a link at `updates` itself, and
  // symlinkSync fails where something exists. The later obstacles need the real folder that the
  // check before them left, so their order matters.
  mkdirSync(dirname(updates), { recursive: true })
  const obstacles: [version: string, obstruct: () => void][] = [
    ['4.5.0', () => symlinkSync(own, updates)],
    ['4.6.0', () => mkdirSync(join(updates, 'ciravel-4.6.0.bin/full'), { recursive: true })],
    ['4.7.0', () => symlinkSync(own, join(updates, 'ciravel-4.7.0.bin.part'))],
  ]
  for (const [version, obstruct] of obstacles) {
    await offer(version)
    obstruct()
    await check(false)
    expect(told.splice(0).at(-1)).toEqual(['update_downloaded', version])
    expect(readdirSync(updates).sort()).toEqual(['.release.json', `ciravel-${version}.bin`])
  }
  // Following a link instead of removing it would have deleted the letter or put other files
  // beside it.
  expect(readdirSync(own)).toEqual(['letter'])
})

test('an update whose file was damaged is fetched again, and installed at the next start', async () => {
  await offer('4.5.0')
  await check(false)
  // The file keeps its name but only ten bytes of its content, so a start must not take it for a
  // waiting update.
  truncateSync(join(shell.app.getPath('userData'), 'updates/ciravel-4.5.0.bin'), 10)
  start()
  expect(await updater.installWaiting()).toBe(false)
  await check(false)
  start()
  expect([await updater.installWaiting(), installed]).toEqual([true, ['Ciravel 4.5.0']])
})

test('disabled updates refuse every check, in the log alone', async () => {
  updater.disableUpdate()
  expect(item().enabled).toBe(false)
  // The updater is called directly, since the helper check() waits for the item to be enabled
  // again, which here happens only after enableUpdate().
  updater.check(true)
  updater.check(false)
  expect(lines.match(/update is disabled/g)).toHaveLength(2)
  expect([boxes(), told, await operator.control.journal()]).toEqual([[], [], []])
  updater.enableUpdate()
  expect(item().enabled).toBe(true)
})
