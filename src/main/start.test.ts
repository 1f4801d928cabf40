/*
 * Runs the whole start against a fake shell and a real temporary folder. `launch` brings the
 * application as far as a main window whose page has not loaded; the tests then play the page, the
 * user and the system by emitting events and sending messages, and look at windows, boxes, files
 * and the log. Windows are found by the order of their opening: the splash window, the main
 * window, then sign-on windows. A new shell over the same folder plays the next start, so what one
 * start leaves on disk is there for the following one.
 */
import { createHash } from 'node:crypto'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { AuthentState } from '@/constants'
import { IPCEvents } from '@/ipcevents'
import { FALLBACK_DELAY } from './HandOver'
import { start } from './start'
import { LONGEST_HIDING } from './SignOnWindow'
import { SHORTEST_STAY } from './SplashScreen'
import { FakeShell, type FakeWindow } from './testing/fake-shell'

/** Bytes that the disk has left. */
const disk = vi.hoisted(() => ({ free: 0 }))
// Vitest lifts this call above the imports, so the factory can use `disk` only because
// `vi.hoisted` is lifted as well. Apart from `statfsSync`, the module stays real, and the tests
// read and write actual files.
vi.mock('node:fs', async (original) => ({
  ...(await original<object>()),
  // A block size of 1 makes the number of free blocks the number of free bytes.
  statfsSync: () => ({ bavail: disk.free, bsize: 1 }),
}))

/**
 * The smallest configuration the tests share. `VOD_LINK` makes localhost:8443 one of the
 * operator's hosts, which the navigation test depends on.
 */
const config = {
  APP: { APPID: 'test.ciravel', SCHEME: 'ciravel' },
  QUORIX: { SDK_URL: 'https://sso.test/page?service=wnx' },
  LINK: { VOD_LINK: 'https://localhost:8443/portal/' },
}

let folder: string
/**
 * `run` and `launch` read this variable when they are called, so a test can put another shell here
 * before it starts again.
 */
let shell: FakeShell
let backEnd: string[]

beforeEach(() => {
  // Just these two functions are faked. `performance.now`, file access and promises go on in real
  // time, which is why many tests poll for a result instead of advancing the clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.spyOn(process.stdout, 'write').mockReturnValue(true)
  folder = mkdtempSync(join(tmpdir(), 'ciravel-main-'))
  file('app/config.json', JSON.stringify(config))
  shell = new FakeShell(folder)
  backEnd = []
  disk.free = 1e12
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

/**
 * Creates missing folders on the way and replaces an existing file, so a test can overwrite what
 * `beforeEach` has written. It has to be called before the start that is to read the file.
 */
function file(path: string, text: string): void {
  mkdirSync(dirname(join(folder, path)), { recursive: true })
  writeFileSync(join(folder, path), text)
}
/**
 * Without names it gives the folder itself; a platform's folder is this path with a suffix.
 */
const userData = (...names: string[]) => join(folder, 'data/Roaming/Ciravel', ...names)
const logText = () => readFileSync(userData('log.txt'), 'utf8')

/**
 * The start time of 1000 milliseconds comes back as the argument of "app_ready".
 */
const run = () =>
  start(shell, {
    startedAt: new Date(1000),
    pages: { main: '/index.html', splash: '/splash.html' },
    // `backEnd` becomes a record in order of time: the folder at the start, "stopped" at the end,
    // and nothing when the engine was never started.
    loadDownloadBackEnd: async () => ({
      start: ({ appDir }) => backEnd.push(appDir),
      stop: () => backEnd.push('stopped'),
    }),
    onUncaught: () => undefined,
  })

/** Starts up to the main window, whose page has not loaded yet. */
async function launch(): Promise<{ splash: FakeWindow; main: FakeWindow }> {
  await run()
  // The window exists before it has an address, since clearing the cache and looking up the proxy
  // come before the load.
  await expect.poll(() => shell.opened[1]?.address).toContain('/index.html')
  const [splash, main] = shell.opened as [FakeWindow, FakeWindow]
  return { splash, main }
}

/** The page reports its first screen, and the splash window has been seen. */
async function pageReady(): Promise<void> {
  shell.fromPage(IPCEvents.APP_READY)
  // The splash window may have part of its stay behind it already, so advancing by the full length
  // is always enough.
  await vi.advanceTimersByTimeAsync(SHORTEST_STAY)
}

test('the main window appears when its page is ready, and takes over from the splash window', async () => {
  const { splash, main } = await launch()
  splash.emit('page-loaded')
  expect(main.visible).toBe(false)

  shell.fromPage(IPCEvents.LAUNCH_PROGRESS, 50)
  shell.fromPage(IPCEvents.APP_READY)
  expect(main.visible, 'a quick start lets the splash window be seen').toBe(false)
  // Holds back the drawing of the main window until the test calls `draw`, so that the moment with
  // both windows open can be looked at.
  let draw = () => {}
  main.whenDrawn = () => new Promise((resolve) => (draw = resolve))
  await vi.advanceTimersByTimeAsync(SHORTEST_STAY)
  expect([main.visible, splash.isDestroyed], 'there is always something to see').toEqual([true, false])
  draw()
  await expect.poll(() => splash.isDestroyed).toBe(true)
  const show = vi.spyOn(main, 'show')
  // The ready report, the load of the splash page and the fallback delay all come once more; none
  // of them may start a second takeover.
  await pageReady()
  splash.emit('page-loaded')
  vi.advanceTimersByTime(FALLBACK_DELAY)

  // The 10 comes from the load of the splash page and the 50 from the page's report. The second
  // load adds no other 10, since the splash screen has let go of its closed window.
  expect(splash.sent.map(([, percent]) => percent)).toEqual([10, 50, 100])
  expect(show, 'the user may have minimised it').not.toHaveBeenCalled()
  expect(main.received('app_ready'), 'once in a run').toEqual([[1000]])
  expect(shell.app.ended).toBeUndefined()
})

test('a page that never reports ready is shown after a while, and misses nothing once it has loaded', async () => {
  // The flag in front shows that the link is searched for among the arguments, not taken from a
  // fixed place.
  shell.app.argv = ['--flag', 'ciravel://play:1']
  const { splash, main } = await launch()
  splash.emit('page-loaded')
  vi.advanceTimersByTime(FALLBACK_DELAY)
  expect(main.visible).toBe(true)
  expect(main.sent, 'nobody listens there yet').toEqual([])

  main.emit('page-loaded')
  // The order counts as well: the page hears that the application is ready before it gets the
  // link.
  expect(main.sent).toEqual([
    ['app_ready', 1000],
    ['deep_link', 'ciravel://play:1'],
  ])
})

test('slow decryption components outlast the splash fallback', async () => {
  let ready = () => {}
  // This promise stays open until the test calls `ready`, which keeps the start waiting with just
  // the splash window open.
  shell.componentsReady = new Promise((resolve) => (ready = resolve))
  const started = run()
  await expect.poll(() => shell.opened).toHaveLength(1)
  const [splash] = shell.opened
  splash?.emit('page-loaded')
  vi.advanceTimersByTime(3 * FALLBACK_DELAY)
  expect(splash?.isDestroyed).toBe(false)

  ready()
  await started
  // The asynchronous form also lets promises settle between timers; the takeover waits for one,
  // the drawing of the main window.
  await vi.advanceTimersByTimeAsync(FALLBACK_DELAY)
  expect(splash?.isDestroyed).toBe(true)
  expect(shell.opened[1]?.visible).toBe(true)
})

describe('links', () => {
  // The two ways a link can reach a running application: among the arguments of a second start,
  // after the program's path, or as an event whose default action has to be prevented.
  const open: [string, (link: string) => void][] = [
    ['a second start', (link) => shell.app.emit('second-start', ['/opt/ciravel', link])],
    ['the system', (link) => expect(shell.app.refuses('open-url', link)).toBe(true)],
  ]
  test.each(open)('of %s wait for the page, and then go there at once', async (_name, openLink) => {
    const { main } = await launch()
    // A loaded page is not enough: links wait until the page itself reports that it is ready.
    main.emit('page-loaded')
    openLink('ciravel://download:1')
    openLink('ciravel://play:1')
    expect(main.sent).toEqual([])

    await pageReady()
    expect(main.received('deep_link'), 'the newest one only').toEqual([['ciravel://play:1']])
    openLink('ciravel://refresh')
    // Once the page is ready, a link goes out without a wait and is no longer replaced by a later
    // one.
    expect(main.received('deep_link')[1]).toEqual(['ciravel://refresh'])
  })

  test('a second start brings the minimised window back, and does not hide an open sign-on window', async () => {
    const { main } = await launch()
    await pageReady()
    main.minimize()
    shell.app.emit('second-start', [])
    expect(main.isMinimized()).toBe(false)
    expect(shell.focused).toBe(main)

    shell.fromPage(IPCEvents.APP_AUTHENT)
    shell.app.emit('second-start', [])
    // Index 2 is the sign-on window, which lies over the main one and so has to get the focus in
    // its place.
    expect(shell.focused).toBe(shell.opened[2])
  })
})

test('a start beside a running one ends without a trace', async () => {
  shell.app.lock = false
  const say = vi.spyOn(console, 'log').mockReturnValue()
  await run()
  // The message goes to the console, because a log file would create the very folder that must not
  // appear.
  expect(say).toHaveBeenCalledWith(expect.stringContaining('runs already'))
  // `ended` holds the exit code, here 0 for an orderly end; failed starts give 1, an ordinary quit
  // gives "quit", and undefined means that the application still runs.
  expect(shell.app.ended).toBe(0)
  expect(shell.app.scheme).toBe('')
  expect(existsSync(userData())).toBe(false)
})

test('a user who may not write into his folder is told so', async () => {
  shell.app.lock = 'refused'
  vi.spyOn(console, 'error').mockReturnValue()
  await run()
  // The box has to name the folder, so that the user knows where the permission is lacking.
  expect(shell.boxes).toEqual([expect.stringContaining(userData())])
  expect(shell.app.ended).toBe(1)
})

test("a platform's data has a folder of its own, but for the log and the preferences", async () => {
  const platform = { ...config, APP: { ...config.APP, PLATFORM: 'qualif' } }
  file('home/wnx/config.json', JSON.stringify(platform))
  const { main } = await launch()
  main.emit('page-loaded')
  expect(main.title).toBe('Ciravel - qualif')
  expect(backEnd).toEqual([join(`${userData()}-qualif`, 'harbex')])
  // The engine's folder is missing here because the fake back end records its path without
  // creating it.
  expect(readdirSync(`${userData()}-qualif`)).toEqual(['jexid'])
  expect(readdirSync(userData()).sort()).toEqual(['log.txt', 'reserve', 'wnx-prefs.json'])
})

test('a full disk gets room for the start, and the user is told', async () => {
  await launch()
  // The first start has room and puts a file of 4,000,000 bytes aside.
  expect(statSync(userData('reserve')).size).toBe(4_000_000)

  // Less is free now than the reserve takes up, so the next start over the same folder deletes the
  // reserve to gain room.
  disk.free = 100_000
  shell = new FakeShell(folder)
  const { main } = await launch()
  expect(existsSync(userData('reserve'))).toBe(false)
  // The fallback shows the window although its page has not loaded; the box still waits for the
  // page.
  await vi.advanceTimersByTimeAsync(FALLBACK_DELAY)
  expect([main.visible, shell.boxes], 'without its page the window can show nothing').toEqual([true, []])
  main.emit('page-loaded')
  expect(shell.boxes).toEqual([expect.objectContaining({ message: 'Le disque est plein' })])
})

test('a configuration counts as an editor has saved it, but for what makes no sense', async () => {
  const own = { ...config, HARBEX: { USE_HEAD: true, NUMBER_OF_MANIFESTS_IN_PARALLEL: -1 }, QUORYX: {} }
  // A byte order mark stands in front, as some editors write it; `JSON.parse` does not accept one,
  // so it has to be removed first.
  file('home/wnx/config.json', `\uFEFF${JSON.stringify(own)}`)
  await launch()
  // The negative number is dropped while its neighbour `USE_HEAD` stays. The unknown section is
  // kept and merely mentioned in the log.
  expect(shell.fromPage(IPCEvents.GET_CONFIG)).toEqual({ ...config, HARBEX: { USE_HEAD: true }, QUORYX: {} })
  expect(logText()).toContain('HARBEX.NUMBER_OF_MANIFESTS_IN_PARALLEL is not of the kind')
  expect(logText()).toContain('QUORYX is no known key')
})

describe('damaged files', () => {
  test('cost neither the start nor what they held', async () => {
    // The preferences break off in the middle of a text, the id file holds no id, and the user's
    // configuration is valid JSON without the required `APP.APPID`.
    file('data/Roaming/Ciravel/wnx-prefs.json', '{"lastBootWvVersion":"4.')
    file('data/Roaming/Ciravel/jexid', '\0\0\0\0')
    file('home/wnx/config.json', '{"APP":{}}')
    await launch()

    // The user's file is passed over as a whole, and the one that comes with the application is
    // used.
    expect(shell.fromPage(IPCEvents.GET_CONFIG)).toEqual(config)
    const id = readFileSync(userData('jexid'), 'utf8')
    expect(id).toMatch(/^[\da-f-]{36}$/)
    // The page must get the id that was saved, or the next start would give it another one.
    expect(shell.fromPage(IPCEvents.GET_JEXID)).toBe(id)
    // Damaged files are kept under a new name with their old contents, so nothing in them is lost.
    const kept = readdirSync(userData()).filter((name) => name.includes('.damaged-'))
    expect(kept.map((name) => readFileSync(userData(name), 'utf8')).sort()).toEqual([
      '\0\0\0\0',
      '{"lastBootWvVersion":"4.',
    ])
    // The user's own configuration, in contrast, stays where it is and unchanged, so that it can
    // be corrected.
    expect(readFileSync(join(folder, 'home/wnx/config.json'), 'utf8')).toBe('{"APP":{}}')
    expect(logText()).toContain('the configuration lacks APP.APPID')
  })

  test('the user is told when no configuration is left', async () => {
    // This test has no file in the user's home folder, so with the application's own file
    // unreadable there is nothing to fall back on.
    file('app/config.json', 'no JSON')
    await run()
    expect(shell.boxes).toEqual([expect.stringContaining('configuration')])
    expect(shell.app.ended).toBe(1)
  })
})

test('the decryption module counts as updated for one run', async () => {
  // Each row is one start over the same folder. The first has no earlier version to compare with
  // and so counts as no update; going from "1" to "2" counts once, and the next start with "2"
  // finds its own version saved.
  const versions: [version: string, updated: boolean][] = [
    ['1', false],
    ['1', false],
    ['2', true],
    ['2', false],
  ]
  for (const [version, updated] of versions) {
    shell = new FakeShell(folder)
    shell.widevine = { name: 'Widevine', status: 'ready', version }
    await launch()
    expect(shell.fromPage(IPCEvents.GET_WIDEVINEUPDATED)).toBe(updated)
    expect(shell.fromPage(IPCEvents.GET_WIDEVINEVERSION)).toBe(version)
  }
})

test('frozen mode keeps updates off from the next start on', async () => {
  await launch()
  // Undefined, not false: nothing has been saved yet.
  expect(shell.fromPage(IPCEvents.GET_FREEZE_WNX)).toBeUndefined()
  shell.fromPage(IPCEvents.FREEZE_WNX, true)
  expect(shell.fromPage(IPCEvents.GET_FREEZE_WNX)).toBe(true)

  shell = new FakeShell(folder)
  await launch()
  // The page asks for updates to be allowed, but the saved frozen mode outweighs that.
  shell.fromPage(IPCEvents.DISABLE_UPDATE, false)
  expect(shell.componentUpdates).toBe(false)
})

test('a start installs the update that waits, unless updates are frozen or a link is to be opened', async () => {
  const cases: [argv: string[], preferences: string, installs: boolean][] = [
    [[], '{"isWNXFreezed":true}', false],
    [['ciravel://play:1'], '{}', false],
    [[], '{}', true],
  ]
  // Hash and size have to belong to the text "new", which is written below as the installer: three
  // bytes.
  const sha512 = createHash('sha512').update('new').digest('base64')
  const release = { version: '4.5.0', file: 'ciravel.exe', size: 3, sha512 }
  for (const [argv, preferences, installs] of cases) {
    // The files are written anew for each case, so that every start finds an update waiting,
    // whatever the one before did with it.
    file('data/Roaming/Ciravel/updates/ciravel.exe', 'new')
    file('data/Roaming/Ciravel/updates/.release.json', JSON.stringify(release))
    file('data/Roaming/Ciravel/wnx-prefs.json', preferences)
    shell = new FakeShell(folder, 'win32')
    shell.app.argv = argv
    const install = vi.fn(async () => undefined)
    shell.installer = { install }
    // `launch` would not do here: it waits for a main window, which a start that installs never
    // opens.
    await run()
    expect(install.mock.calls).toEqual(installs ? [[userData('updates/ciravel.exe')]] : [])
    expect(shell.opened.length, 'only the splash window comes before').toBe(installs ? 1 : 2)
  }
})

test('the library can be refreshed while the platform is within reach', async () => {
  await launch()
  const item = shell.installedMenu?.findItem('refreshcontent')
  // The rows build on each other, since the follower remembers what was reported before. An
  // unknown state such as "a text" leaves the item as it was. Losing the network does not matter
  // while connected, but it does once the state is offline: the item goes off, and the network's
  // return alone brings it back.
  const steps: [channel: string, value: unknown, enabled: boolean][] = [
    ['connection_state', AuthentState.Connected, true],
    ['maintenance_enter', AuthentState.Connected, false],
    ['maintenance_exit', AuthentState.Connected, true],
    ['connection_state', 'a text', true],
    ['network_connection_state', false, true],
    ['connection_state', AuthentState.Offline, false],
    ['network_connection_state', true, true],
    ['connection_state', AuthentState.Disconnected, false],
  ]
  for (const [channel, value, enabled] of steps) {
    shell.fromPage(channel, value)
    expect(item?.enabled, `${channel} ${value}`).toBe(enabled)
  }
})

test('the page stays on its own pages, and the web opens in the browser', async () => {
  const { main } = await launch()
  // localhost:3000 is a page of this machine, but localhost:8443 is in the configuration and
  // counts as the operator's. The host name is compared as a whole, so one that merely begins with
  // "localhost" gains nothing.
  const addresses: [address: string, stays: boolean][] = [
    ['https://app.test/other.html', true],
    ['http://localhost:3000/', true],
    ['https://localhost:8443/help', false],
    ['http://localhost.evil.example/', false],
    ['https://vod.test/film', false],
    ['file:///etc/passwd', false],
    ['nonsense', false],
  ]
  for (const [address, stays] of addresses) {
    expect(main.refuses('will-navigate', address), address).toBe(!stays)
  }
  // The file address and the nonsense are missing from this list: they are refused in the window
  // and not handed to the browser either.
  expect(shell.browserAddresses).toEqual([
    'https://localhost:8443/help',
    'http://localhost.evil.example/',
    'https://vod.test/film',
  ])

  // When the browser cannot be opened, the page gets the address back and can tell the user.
  shell.openExternal = () => Promise.reject(new Error('There is no browser'))
  main.refuses('will-navigate', 'https://vod.test/film')
  await expect.poll(() => main.received('link_not_opened')).toEqual([['https://vod.test/film']])
})

test('an unresponsive window is closed only when the user says so', async () => {
  const { main } = await launch()
  // Button 1 keeps waiting and comes first, because button 0 destroys the window that both rounds
  // need.
  for (const [button, closed] of [
    [1, false],
    [0, true],
  ] as const) {
    shell.chosenButton = button
    // Both events come before the answer to the first box, so the second one must be ignored.
    main.emit('unresponsive')
    main.emit('unresponsive')
    await expect.poll(() => main.isDestroyed).toBe(closed)
    // In the first round the poll can succeed at once, as the window was never destroyed. The
    // extra turn lets the handler finish, so that the next event is not taken for a repeated one.
    await Promise.resolve()
  }
  expect(shell.boxes, 'one box at a time').toHaveLength(2)
})

test('the sign-on window gives way to a newer one, whatever becomes of its load', async () => {
  await launch()
  shell.fromPage(IPCEvents.APP_AUTHENT)
  shell.fromPage(IPCEvents.CHANGE_ACCOUNT)
  const [first, second] = shell.opened.slice(2)
  // The first window reports its end after the second has taken its place. That must not clear the
  // reference to the second, or the request to close it further down would find no window.
  first?.emit('closed')
  await expect.poll(() => second?.address).toBe('https://sso.test/page?service=wnx&redirect=false')
  expect([first?.isDestroyed, second?.isDestroyed]).toEqual([true, false])
  // The splash and main windows set this option; a sign-on page belongs to someone else and has to
  // do without.
  expect(second?.options.pageShell).toBeUndefined()

  shell.fromPage(IPCEvents.CLOSE_AUTH_WINDOW)
  expect(second?.isDestroyed).toBe(true)
})

test('a sign-on service that gives no page leaves no unseen window over the main one', async () => {
  await launch()
  shell.loadFailures[config.QUORIX.SDK_URL] = Object.assign(new Error('a file'), { code: 'ERR_ABORTED' })
  shell.fromPage(IPCEvents.APP_AUTHENT)
  await expect.poll(() => shell.opened[2]?.isDestroyed).toBe(true)
})

test('a sign-on service that does not answer leaves a window that can be closed', async () => {
  await launch()
  shell.fromPage(IPCEvents.APP_AUTHENT)
  expect(shell.opened[2]?.visible).toBe(false)
  vi.advanceTimersByTime(LONGEST_HIDING)
  expect(shell.opened[2]?.visible).toBe(true)
})

test('a sign-on page that does not load is told to the user, who has pressed a button', async () => {
  await launch()
  shell.loadFailures[config.QUORIX.SDK_URL] = Object.assign(new Error('refused'), {
    code: 'ERR_CONNECTION_REFUSED',
  })
  shell.fromPage(IPCEvents.APP_AUTHENT)
  await expect.poll(() => shell.boxes).toEqual([expect.objectContaining({ type: 'warning' })])
  expect(shell.opened[2]?.isDestroyed).toBe(true)
})

test('a page whose process is lost ends the application', async () => {
  const { main } = await launch()
  shell.app.emit('page-process-gone', { id: main.id, address: main.address, killed: false })
  expect(shell.app.ended).toBe(1)
  expect(logText()).toContain('[error] webContents 2 crashed: https://app.test/index.html (killed=false)')
})

test('an application that ends during its start opens no main window', async () => {
  let ready = () => {}
  shell.componentsReady = new Promise((resolve) => (ready = resolve))
  const started = run()
  // The splash window alone shows that the start is waiting for the components; quitting now falls
  // exactly into that gap.
  await expect.poll(() => shell.opened).toHaveLength(1)
  shell.app.quit()
  ready()
  await started
  expect(shell.opened).toHaveLength(1)
  // The download engine must not be started either, since the application has already ended.
  expect(backEnd).toEqual([])
})

test('the log says what the shell could not do', async () => {
  await launch()
  shell.app.emit('failure', 'A window stays open:', new Error('refused'))
  expect(logText()).toContain('[warn] A window stays open: Error: refused')
})

test('quitting stops the download engine', async () => {
  const { main } = await launch()
  await pageReady()
  // Closing the main window is enough to quit; the splash window has gone by then.
  main.close()
  expect(shell.app.ended).toBe('quit')
  expect(backEnd.at(-1)).toBe('stopped')
})
