/*
 * Drives the shell with a running browser and checks the outcome from outside: in the page, in the
 * browser's own protocol, on the disk and at a local HTTP server. The application, the server and
 * the first window are started once and shared by the tests. The server notes each request in
 * `requests`, which shows what the browser really sent or held back. Menus, cookies and listeners
 * outlast the test that set them, so the order of the tests matters. Windows opened by a test must
 * be gone at its end, since others compare the whole list of windows.
 */
import { existsSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ShellWindow } from '../types'
import type { ChromiumShell } from './ChromiumShell'
import type { ChromiumWindow } from './window/ChromiumWindow'
import { press, runInPage, startTestApplication, type TestApplication } from './testing'

/**
 * The inline script in `index.html` would change the title if it ran, which is how a test can tell
 * that it did not.
 */
const pages = {
  'index.html': '<!doctype html><title>Page</title><body><script>document.title = "inline"</script>',
  'other.html': '<!doctype html><title>Other</title>',
  'icon.svg': '<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1" />',
}

let application: TestApplication
let window: ShellWindow
let server: Server
/**
 * The server's origin. It differs from that of the application's pages, so the browser treats what
 * comes from there as foreign.
 */
let stranger: string
let requests: IncomingMessage[]

beforeAll(async () => {
  requests = []
  server = createServer((request, response) => {
    requests.push(request)
    // Cutting the connection without a byte makes the browser report an empty response, which a
    // later test expects as the error code.
    if (request.url === '/gone') return response.destroy()
    if (request.url === '/to-mail') return response.writeHead(302, { location: 'mailto:redirected' }).end()
    if (request.url?.startsWith('/sign-off')) {
      const ends = ['session=; max-age=0', 'page=; path=/page; max-age=0']
      // An age of 0 deletes a cookie, but only where the path matches too, so the one for `/page`
      // names its path. `/sign-off-later` sets an unrelated cookie instead and so ends neither by
      // its own headers.
      response.setHeader('set-cookie', request.url === '/sign-off-later' ? ['route=1'] : ends)
      response.setHeader('access-control-allow-credentials', 'true')
      // With credentials the browser does not accept "*" here, so the asking origin is sent back
      // to it.
      response.setHeader('access-control-allow-origin', request.headers.origin ?? '')
      // `/sign-off` answers 200, where the location has no effect. The other two paths that begin
      // like it redirect.
      return response.writeHead(request.url === '/sign-off' ? 200 : 302, { location: '/next' }).end()
    }
    if (request.url === '/to-link') return response.writeHead(302, { location: 'fixture://redirected' }).end()
    response.setHeader('access-control-allow-origin', request.headers.origin ?? '')
    // Without this the browser would stop a cross-origin request with the header `x-special` at
    // its preflight.
    response.setHeader('access-control-allow-headers', 'x-special')
    if (request.url === '/sign-on') response.setHeader('set-cookie', 'session=1')
    response.setHeader('content-type', 'text/html')
    // The disposition turns the answer into a download instead of a page.
    if (request.url === '/file') response.setHeader('content-disposition', 'attachment; filename=saved.txt')
    response.end('<!doctype html><title>Stranger</title>')
  })
  // Port 0 lets the system pick a free one, so the address can be read only after the server
  // listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  stranger = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  // An empty desktop name matches none of the desktops that `desktopSettings` knows, so on Linux
  // the proxy comes from `https_proxy` here and not from the settings of whoever runs the tests.
  const environment = {
    https_proxy: 'http://proxy.test:3128',
    XDG_CURRENT_DESKTOP: '',
    DBUS_SESSION_BUS_ADDRESS: 'none',
  }
  application = await startTestApplication(pages, { environment })
  window = await open('/index.html')
})

afterAll(async () => {
  server.close()
  await application.end()
})

/**
 * Resolves once the page has loaded. The caller has to destroy the window.
 */
async function open(address: string): Promise<ShellWindow> {
  const opened = application.shell.createWindow({ width: 800, height: 600, pageShell: true })
  await opened.load(address)
  return opened
}

test('a window opens above its parent, also where that stays on top', () => {
  const { shell } = application
  const parent = shell.createWindow({ show: false })
  parent.setAlwaysOnTop(true)
  const child = shell.createWindow({ parent, modal: true, show: false }) as ChromiumWindow
  // Nothing has put the child on top by itself: it takes this over from its parent.
  expect(child.frame.isOnTop).toBe(true)
  // The child goes with its parent, so it needs no clean-up of its own.
  parent.destroy()
  expect(child.isDestroyed).toBe(true)
})

test('messages travel both ways, and the page can stand still for an answer', async () => {
  const { messages } = application.shell
  messages.handleSync('sum', (_, one, other) => Number(one) + Number(other))
  // The listener is in place before the question is sent, or a quick answer could be missed.
  const answer = new Promise((resolve) =>
    messages.on('answer', (sender, ...args) => resolve([sender.id, ...args])),
  )
  // No handler is registered for `nobody`. The page must get `undefined` for it rather than wait
  // for ever, which is the last entry of the expected list.
  await runInPage(
    window,
    `shell.on('question', (...args) => shell.send('answer', ...args, shell.sendSync('sum', 1, 2), shell.sendSync('nobody')))`,
  )
  window.send('question', 'text', undefined, { deep: [1, null] })
  expect(await answer).toEqual([window.id, 'text', undefined, { deep: [1, null] }, 3, undefined])
})

test('a request for an answer never overtakes the messages before it', async () => {
  const { messages } = application.shell
  const heard: unknown[] = []
  messages.on('note', (_, note) => heard.push(note))
  messages.handleSync('heard', () => heard.length)
  // Each round sends a note and then asks how many have arrived. For n = 5 six notes are out, so 6
  // - 5 - 1 gives 0. Had the question overtaken its note, 5 - 5 - 1 would give -1. The zeros are
  // filtered out, so an empty list means that no round was off.
  const late = `Array.from({ length: 300 }, (_, n) => (shell.send('note', n), shell.sendSync('heard') - n - 1)).filter(Boolean)`
  expect(await runInPage(window, late)).toEqual([])
})

test('the window keeps its title, the page its own', async () => {
  const { targetId, devTools } = (window as ChromiumWindow).page ?? {}
  // Preventing the default keeps the page's new title from becoming that of the window.
  const off = window.on('title-updated', (event) => event.preventDefault())
  window.setTitle('The window')
  expect(await runInPage(window, `document.title = 'The page'; document.title`)).toBe('The page')
  // Asks the browser which title it shows for the page, as the page itself would report its own.
  // It is polled because the change arrives later than the call.
  const shown = async () => (await devTools?.send('Target.getTargetInfo', { targetId }))?.targetInfo.title
  await expect.poll(shown).toBe('The window')
  off()
})

test('operations answer either way, check what they are given, and fail with the reason', async () => {
  const { home } = application
  // The async wrapper turns an error thrown by `callSync` and a rejection from `call` into the
  // same thing, so one `catch` serves both. The error is reduced to a list of plain values that
  // can be carried out of the page.
  const ask = (call: string) =>
    runInPage(window, `(async () => ${call})().catch((error) => [error.name, error.message, error.code])`)
  expect(await ask(`shell.call('app.path', 'home')`)).toBe(home)
  expect(await ask(`shell.callSync('disk.exists', ${JSON.stringify(home)})`)).toBe(true)
  // The number 12 is no path, so the arguments are turned down before the disk is asked. This
  // error has no code, which arrives as null.
  expect(await ask(`shell.callSync('disk.exists', 12)`)).toEqual([
    'Error',
    '"disk.exists" does not take these arguments',
    null,
  ])
  // `index.html` is a file, so no folder can be made inside it. The key 2 picks the third entry of
  // the list, the system's error code.
  expect(
    await ask(`shell.call('disk.createFolder', '${application.folder}/index.html/folder')`),
  ).toMatchObject({
    2: 'ENOTDIR',
  })
  // Plain objects inherit a property of this name, so a careless lookup by name would find
  // something to call.
  expect(await ask(`shell.call('constructor')`)).toMatchObject({ 1: 'There is no operation "constructor"' })
  expect(await ask(`shell.callSync('dialog.chooseFolder')`)).toMatchObject({ 0: 'Error' })
})

test('a page of another origin has no way into the machine', async () => {
  const other = await open(stranger)
  // `typeof` gives "undefined", and an empty list adds nothing to that text. The name of a global
  // containing "shell" would be appended and break the comparison.
  expect(
    await runInPage(other, 'typeof shell + Object.keys(window).filter((name) => /shell/i.test(name))'),
  ).toBe('undefined')
  // In `no-cors` mode the browser sends this without a preflight and hides the answer from the
  // page, so the proof has to be sought on the disk.
  const request = `fetch('https://app.ciravel.localhost/.shell/request', { method: 'POST', mode: 'no-cors',
    body: JSON.stringify({ kind: 'call', name: 'disk.createFolder', args: [{ v: '${application.home}/stolen' }] }) })`
  // Success and failure both end in 0, because whether the request itself goes through is not what
  // is being checked.
  await runInPage(other, `${request}.then(() => 0, () => 0)`)
  expect(existsSync(join(application.home, 'stolen'))).toBe(false)

  // A download replaces no page, so the load counts as aborted. That nothing was saved is checked
  // further down.
  await expect(other.load(`${stranger}/file`)).rejects.toMatchObject({ code: 'ERR_ABORTED' })
  // The browser counts a "data:" page among those of the internet.
  await other.load('data:text/html;charset=utf-8,<title>Elsewhere</title>')
  // The server lets in whatever origin asks, even the "null" of a `data:` page. A refusal
  // therefore comes from the browser's limits on reaching the local machine, not from the
  // cross-origin headers.
  const reach = `fetch('${stranger}').then(() => 'reached', () => 'refused')`
  expect([await runInPage(other, reach), await runInPage(window, reach)]).toEqual(['refused', 'reached'])
  expect(existsSync(join(application.home, 'Downloads', 'saved.txt'))).toBe(false)
  other.destroy()
})

test('no page has the browser ask the user for anything', async () => {
  const other = await open(stranger)
  const denied = [
    'geolocation',
    'camera',
    'microphone',
    'midi',
    'clipboard-read',
    'local-fonts',
    'display-capture',
  ]
  // What the application's own pages are granted without a question. A stranger's page must be
  // denied these as well.
  const needed = ['persistent-storage', 'notifications', 'loopback-network', 'local-network']
  // The set folds equal states into one, so a single entry in the result means that all the names
  // have that state.
  const states = (names: string[]) => `Promise.all(${JSON.stringify(names)}.map((name) =>
    navigator.permissions.query({ name }).then(({ state }) => state))).then((states) => [...new Set(states)])`
  expect(await runInPage(other, states([...denied, ...needed]))).toEqual(['denied'])
  expect(await runInPage(window, states(denied))).toEqual(['denied'])
  expect(await runInPage(window, states(needed))).toEqual(['granted'])
  // These calls would wait for the user if the page were allowed to ask for devices or for what is on the screen.
  await runInPage(other, 'navigator.usb.requestDevice({ filters: [] }).catch(() => undefined)')
  await runInPage(other, 'navigator.mediaDevices.getDisplayMedia().catch(() => undefined)')
  other.destroy()
})

test('pages come from the built folder alone, and run no inline script', async () => {
  expect(await runInPage(window, 'document.title')).not.toBe('inline')
  const status = (path: string) => runInPage(window, `fetch('${path}').then((answer) => answer.status)`)
  expect(await status('/other.html')).toBe(200)
  expect(await status('/missing.html')).toBe(404)
  // The browser resolves a plain `../` before it sends a request but leaves `..%2f` as it is. The
  // shell thus gets the path unchanged and must not follow it out of the built folder.
  expect(await status('/..%2f.config/Fixture/browser/Local State')).toBe(404)
})

// On Debian the languages come in a package of their own.
test.skipIf(!existsSync('/usr/lib/chromium/locales/fr.pak'))(
  'the browser’s own hints are French',
  async () => {
    // The text comes from the browser and not from the page, so it shows the language the browser
    // runs in.
    const hint = `Object.assign(document.createElement('input'), { required: true }).validationMessage`
    expect(await runInPage(window, hint)).toBe('Veuillez renseigner ce champ.')
  },
)

test('the page goes nowhere that is refused, and opens no windows', async () => {
  const { shell } = application
  const asked: string[] = []
  // Both listeners write to the same list, which therefore also shows the order in which the page
  // asked.
  const off = window.on('will-navigate', (event, address) => {
    asked.push(address)
    event.preventDefault()
  })
  window.on('window-requested', (address) => asked.push(address))
  // The trailing 0 gives the call a plain value to return.
  await runInPage(window, `location.href = '${stranger}/refused'; 0`)
  await expect.poll(() => asked).toEqual([`${stranger}/refused`])
  await runInPage(window, `window.open('${stranger}/opened'); 0`)
  await runInPage(
    window,
    `{ const a = document.createElement('a'); a.href = '${stranger}/clicked'; a.target = '_blank';
    document.body.append(a); a.click() }`,
  )
  // The first entry is the refused navigation from above. A script's `window.open` and a click on
  // a link with a target must both end up as requests to the shell.
  await expect.poll(() => asked.slice(1)).toEqual([`${stranger}/opened`, `${stranger}/clicked`])
  // The refusal has to come before the browser contacts the server, not after the answer.
  expect(requests.map(({ url }) => url)).not.toContain('/refused')
  expect(window.address).toBe('https://app.ciravel.localhost/index.html')
  expect(shell.windows()).toEqual([window])
  off()
})

test.each([
  ['the application', () => '/other.html'],
  ['a stranger', () => stranger],
])('a page of %s opens no browser, whatever is clicked', async (_, address) => {
  const page = await open(address())
  const { devTools } = (page as ChromiumWindow).page ?? {}
  // The link fills the whole page, so a click at 100, 100 is sure to hit it.
  const link = `<a href="${stranger}/link" style="position: fixed; inset: 0">Link</a>`
  await runInPage(page, `document.body.innerHTML = '${link}'`)
  // In the browser's protocol the modifier 2 is Ctrl and 8 is Shift. These clicks would normally
  // open a link in a new tab or a new window.
  const clicks = [
    { button: 'middle', modifiers: 0 },
    { button: 'left', modifiers: 2 },
    { button: 'left', modifiers: 8 },
  ] as const
  for (const click of clicks) {
    for (const type of ['mousePressed', 'mouseReleased'] as const)
      await devTools?.send('Input.dispatchMouseEvent', { type, x: 100, y: 100, clickCount: 1, ...click })
  }
  // What a page can't prevent, such as a command of the browser's own, is closed again.
  await devTools?.send('Target.createTarget', { url: 'about:blank#unasked' })
  // Counts what the browser has open, which may differ from the windows the shell knows of.
  // Comparing the two reveals a page that nobody manages.
  const openPages = async () => {
    const { targetInfos = [] } = (await devTools?.send('Target.getTargets')) ?? {}
    return targetInfos.filter(({ type }) => type === 'page').map(({ url }) => url)
  }
  // The page does come into being and is closed a moment later, hence the polling.
  await expect.poll(openPages).not.toContain('about:blank#unasked')
  expect(await openPages()).toHaveLength(application.shell.windows().length)
  expect(requests.map(({ url }) => url)).not.toContain('/link')
  page.destroy()
})

test('links of the registered scheme arrive like those of other applications', async () => {
  const { shell } = application
  await shell.app.setAsDefaultProtocolClient('fixture')
  const links: string[] = []
  // A link arrives the way a second start of the application would bring it, as an argument.
  shell.app.on('second-start', (argv) => links.push(...argv))
  const signOn = shell.createWindow({ width: 400, height: 300 })
  await signOn.load(`${stranger}/sign-on`)
  await runInPage(signOn, `location.href = 'fixture://login'; 0`)
  await expect.poll(() => links).toEqual(['fixture://login'])
  // Nobody has registered this scheme. The exact list two steps below shows that it added nothing,
  // since the later link has arrived by then.
  await runInPage(signOn, `location.href = 'unknown://login'; 0`)
  // The redirect leaves the web, so the load itself fails although its link is delivered.
  await expect(signOn.load(`${stranger}/to-link`)).rejects.toMatchObject({ code: 'ERR_ABORTED' })
  await expect.poll(() => links).toEqual(['fixture://login', 'fixture://redirected'])
  signOn.destroy()
})

test('no frame starts the mail program, which the browser would not ask about', async () => {
  const signOn = await open(stranger)
  // One frame gets to the mail address by a redirect from the server, the other directly.
  await runInPage(
    signOn,
    `document.body.innerHTML = '<iframe src="/to-mail"></iframe><iframe src="mailto:x"></iframe>'`,
  )
  // What is refused leaves a page of the browser's own, which the page around it can't read.
  const refused = `document.querySelectorAll('iframe')[1].contentDocument === null`
  // The frames load after the call that wrote them has returned.
  await expect.poll(() => runInPage(signOn, refused)).toBe(true)
  signOn.destroy()
})

test('a window whose page did not come closes when it is told to', async () => {
  const signOn = application.shell.createWindow({ width: 400, height: 300 })
  const closed = new Promise((resolve) => signOn.once('closed', () => resolve(true)))
  await expect(signOn.load(`${stranger}/gone`)).rejects.toMatchObject({ code: 'ERR_EMPTY_RESPONSE' })
  // The first load failed, so there is no page of the server's that could take part in closing.
  signOn.close()
  expect(await closed).toBe(true)
})

test('headers are rewritten for the given addresses alone, unseen by the cross-origin checks', async () => {
  const { session } = application.shell
  // The function returns the complete set of headers, so those it received have to be spread into
  // the result or they would be lost.
  session.onBeforeSendHeaders([`${stranger}/api/*`], ({ headers }) => ({
    ...headers,
    Origin: 'https://operator.example',
  }))
  // The header `x-special` makes the browser send a preflight first, and so brings the
  // cross-origin checks into play.
  const get = (path: string) =>
    runInPage(
      window,
      `fetch('${stranger}${path}', { headers: { 'x-special': '1' } }).then((answer) => answer.status)`,
    )
  expect(await get('/api/user')).toBe(200)
  expect(await get('/other')).toBe(200)
  const signOn = await open(`${stranger}/api/sign-on`)
  await runInPage(signOn, `location.href = '/api/next'; 0`)
  // The same server under another host name is another origin to the browser.
  const other = await open(stranger.replace('127.0.0.1', 'localhost'))
  // A POST without special headers needs no preflight, but it does carry an Origin.
  await runInPage(other, `fetch('${stranger}/api/forged', { method: 'POST' }).then(() => 0)`)
  // A preflight has the same address as the request it precedes, so it is skipped here.
  const originOf = (path: string) =>
    requests.find(({ url, method }) => url === path && method !== 'OPTIONS')?.headers.origin
  // The navigation was started without waiting for it, so its request may still be on the way.
  await expect.poll(() => requests.map(({ url }) => url)).toContain('/api/next')
  // The rule holds for what the application asks for: the fetch of its page and the load of a
  // window. Requests that a stranger's page starts stay as they are, so `/api/next` has no Origin
  // and `/api/forged` has the true one. The slice drops the final slash of the address, which an
  // Origin lacks.
  expect(['/api/user', '/other', '/api/sign-on', '/api/next', '/api/forged'].map(originOf)).toEqual([
    'https://operator.example',
    'https://app.ciravel.localhost',
    'https://operator.example',
    undefined,
    other.address.slice(0, -1),
  ])
  signOn.destroy()
  other.destroy()
  // The shell answers preflight requests for rewritten addresses, so the server gets only the others.
  expect(requests.filter(({ method }) => method === 'OPTIONS').map(({ url }) => url)).toEqual(['/other'])
})

test('the application’s pages find the decryption module, whose version the main process knows', async () => {
  const { components } = application.shell
  await components.whenReady()
  expect(components.status().widevine?.version).toMatch(/^\d+\.\d+/)
  // The browser grants access only if it can meet the whole configuration, including licences that
  // are kept. Otherwise the promise is rejected and the test fails.
  const access = `navigator.requestMediaKeySystemAccess('com.widevine.alpha', [{ initDataTypes: ['cenc'],
    sessionTypes: ['persistent-license'], persistentState: 'required',
    videoCapabilities: [{ contentType: 'video/mp4;codecs="avc1.640015"' }] }]).then((access) => access.keySystem)`
  expect(await runInPage(window, access)).toBe('com.widevine.alpha')
})

test('a menu item is chosen by its accelerator, and what is written to it shows at once', async () => {
  const { shell } = application
  const chosen: string[] = []
  const menu = shell.menu.setApplicationMenu([
    {
      id: 'player',
      label: '&Player',
      submenu: [
        { id: 'play', label: 'Play', accelerator: 'CmdOrCtrl+P', click: () => chosen.push('play') },
        { separator: true },
        {
          id: 'loud',
          label: 'Loud',
          accelerator: 'CmdOrCtrl+L',
          checked: false,
          click: () => chosen.push('loud'),
        },
      ],
    },
  ])
  await press(window, 'P', 'ctrl')
  await expect.poll(() => chosen).toEqual(['play'])
  // The page learns the height of the menu bar from this property. Anything but 0px means that it
  // makes room for one.
  expect(
    await runInPage(
      window,
      `getComputedStyle(document.documentElement).getPropertyValue('--shell-menu-bar-height')`,
    ),
  ).not.toBe('0px')

  // The page changes the item by its id, and the menu object held on this side must show the
  // change without being fetched again.
  await runInPage(window, `shell.call('menu.setEnabled', 'play', false)`)
  expect(menu.findItem('play')?.enabled).toBe(false)
  // The lists must be of equal length to match, so this also shows that the separator is left out
  // of what the page gets.
  expect(await runInPage(window, `shell.call('menu.item', 'player')`)).toMatchObject({
    items: [
      { id: 'play', enabled: false },
      { id: 'loud', checked: false },
    ],
  })
  // The disabled item is tried first. Once "loud" has arrived, "play" would have come before it,
  // so the exact list proves that the first key did nothing.
  await press(window, 'P', 'ctrl')
  await press(window, 'L', 'ctrl')
  await expect.poll(() => chosen).toEqual(['play', 'loud'])
})

test('a list below the menu bar is scrolled apart from the page’s scripts', async () => {
  application.shell.menu.setApplicationMenu([{ label: 'Menu', submenu: [{ label: 'Item' }] }])
  const list = 'position: fixed; inset: 0; overflow: auto; background: black; color: white'
  const long = await open('/index.html')
  await runInPage(long, `document.body.innerHTML = '<div style="${list}">' + '<p>Line</p>'.repeat(500)`)
  // A callback for a frame runs before that frame is painted. The second one therefore runs after
  // the list has been drawn once.
  await runInPage(long, 'new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)))')
  const { devTools } = (long as ChromiumWindow).page!
  const events: unknown[] = []
  devTools.on('Tracing.dataCollected', ({ value }) => events.push(...value))
  // `Tracing.end` returns before the collected events are delivered. The trace is complete only
  // with this event, so its listener is set up before the start.
  const isComplete = new Promise<void>((resolve) => devTools.on('Tracing.tracingComplete', () => resolve()))
  const includedCategories = ['disabled-by-default-devtools.timeline.frame']
  await devTools.send('Tracing.start', { traceConfig: { includedCategories } })
  // A negative distance scrolls down, which is the one way a list at its top can move.
  await devTools.send('Input.synthesizeScrollGesture', { x: 400, y: 300, yDistance: -500 })
  await devTools.send('Tracing.end')
  await isComplete
  long.destroy()
  // The trace records which thread did the scrolling. Page scripts run on the main thread, so a
  // list scrolled there would stand still while they are busy.
  expect(JSON.stringify(events).includes('SCROLL_MAIN_THREAD')).toBe(false)
})

test('dialogs answer what the user chose; a box without a window has one of its own', async () => {
  const { shell } = application
  const question = {
    type: 'warning' as const,
    message: 'Close?',
    buttons: ['Close', 'Wait'],
    defaultButton: 0,
  }
  /** Presses a key until the box has opened and gone. */
  async function answerWith(key: string, box: ShellWindow | undefined, answer: Promise<number>) {
    let chosen: number | undefined
    // Notes the answer as soon as it comes, so that the polling below can stop.
    void answer.then((button) => (chosen = button))
    // The key is pressed again on each round, because the box may not be open yet. A press can
    // also fail once the box has gone, and that failure is ignored.
    await expect
      .poll(async () => (box && (await press(box, key).catch(() => undefined)), chosen))
      .toBeDefined()
    return chosen
  }
  // Escape gives 1, the button that is not the default, and Enter further down gives the default
  // button 0.
  expect(await answerWith('Escape', window, shell.dialogs.messageBox(window, question))).toBe(1)

  const alone = shell.dialogs.messageBox(undefined, question)
  // The box has opened its window by the time the call returns, so it can be counted without
  // waiting.
  expect(shell.windows()).toHaveLength(2)
  expect(await answerWith('Enter', shell.windows()[1], alone)).toBe(0)
  expect(shell.windows()).toEqual([window])
})

test('the cookies of an address are removed, the others stay', async () => {
  await runInPage(window, `document.cookie = 'own=1; max-age=1000'`)
  const signOn = application.shell.createWindow({})
  const cookieSentTo = async (path: string) => {
    await signOn.load(stranger + path)
    // `find` returns the first request with this path, so each call needs a path that has not been
    // requested before.
    return requests.find(({ url }) => url === path)?.headers.cookie
  }
  await signOn.load(`${stranger}/sign-on`)
  expect(await cookieSentTo('/second')).toBe('session=1')
  // `removeCookies` clears everything and then puts back what does not match. The session cookie
  // has the same host and the path `/`, so it goes. The page's own cookie belongs to another host
  // and must survive the round trip.
  await application.shell.session.removeCookies(stranger)
  expect(await cookieSentTo('/third')).toBeUndefined()
  expect(await runInPage(window, 'document.cookie')).toBe('own=1')
  signOn.destroy()
})

test.runIf(process.platform === 'linux')(
  'a notification for which there is no service comes from the browser, but in the application’s name',
  async () => {
    await runInPage(window, `shell.call('app.notify', 'Corbeval', 'Here')`)
    const browser = await (application.shell as ChromiumShell).browser()
    const { targetInfos } = await browser.connection.send('Target.getTargets')
    // The notification is sent by an extension, whose target is recognised by the scheme of its
    // address.
    const sender = targetInfos.find(({ url }) => url.startsWith('chrome-extension:'))
    const worker = await browser.attach(sender?.targetId ?? '')
    // The name in the extension's manifest stands for the sender, so it has to be that of the
    // application. The keys are counted to show that there is exactly one notification.
    const expression = `chrome.notifications.getAll().then((all) => [chrome.runtime.getManifest().name, Object.keys(all).length])`
    const answer = await worker.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    })
    expect(answer.result.value).toEqual(['Fixture', 1])
  },
)

test('a stranger’s answer ends its own cookies where the page has asked for that, also if it names none', async () => {
  const signOn = application.shell.createWindow({})
  await signOn.load(`${stranger}/page`)
  const cookies = () => runInPage(signOn, 'document.cookie')
  for (const path of ['/sign-off', '/sign-off-and-on', '/sign-off-later']) {
    const address = JSON.stringify(stranger + path)
    // With `manual` the browser does not follow the redirect to `/next`, so only the first answer
    // can affect the cookies.
    const signOff = `fetch(${address}, { credentials: 'include', redirect: 'manual' }).then(() => 0)`
    // The cookies are set anew for each path, because the round before has ended them.
    await runInPage(signOn, `document.cookie = 'session=1; path=/'; document.cookie = 'page=1; path=/page'`)
    await runInPage(window, signOff)
    // Without the page's request the foreign answer changes nothing. The cookie with the longer
    // path is listed first.
    expect(await cookies()).toBe('page=1; session=1')
    await runInPage(window, `shell.call('session.acceptCookies', ${address}).then(() => ${signOff})`)
    // This must hold for `/sign-off-later` too, whose answer names neither of the two cookies.
    await expect.poll(cookies, { timeout: 3000 }).toBe('')
  }
  signOn.destroy()
})

test('proxies are found in the environment, and an auto-config script takes their place', async () => {
  const { shell, home } = application
  const { session } = shell
  // The machine itself is reached directly, although a proxy for https is set.
  expect(await session.resolveProxy('https://127.0.0.1:3030')).toBe('DIRECT')
  // The https address selects `https_proxy`. The proxy's own scheme is http, which makes it PROXY
  // and not HTTPS, and its port 3128 is kept.
  expect(await session.resolveProxy('https://somewhere.test/')).toBe('PROXY proxy.test:3128')

  const script = join(home, 'proxy.pac.js')
  // The script names the test's server as the proxy for every address.
  await writeFile(script, `function FindProxyForURL() { return 'PROXY ${new URL(stranger).host}' }`)
  await session.setProxyScript(pathToFileURL(script).href)
  const other = shell.createWindow({})
  await other.load('http://somewhere.test/through-the-proxy')
  // A client sends the full address to a proxy, not just the path. The server therefore sees the
  // foreign address as its `url`, although that host need not exist.
  expect(requests.map(({ url }) => url)).toContain('http://somewhere.test/through-the-proxy')
  other.destroy()
})

test('a hidden window draws its first screen unseen, and only `show` makes it appear', async () => {
  const hidden = application.shell.createWindow({ show: false }) as ChromiumWindow
  await hidden.load('/other.html')
  // The callback runs only when the browser produces a frame, so an answer shows that the hidden
  // window is drawing.
  expect(await runInPage(hidden, 'new Promise((done) => requestAnimationFrame(() => done(true)))')).toBe(true)
  // Asks the browser for the state of the window, not the shell for what it has noted.
  const stateOfFrame = async () => {
    const answer = await hidden.page?.devTools.send('Browser.getWindowForTarget', {})
    return answer?.bounds.windowState
  }
  expect(hidden.isMinimized()).toBe(false)
  hidden.focus()
  hidden.setFullScreen(true)
  // Waits until the frame has dealt with the calls above. Otherwise "normal" could simply mean
  // that they had not arrived yet.
  await hidden.frame.settled()
  expect([await stateOfFrame(), hidden.isVisible()]).toEqual(['normal', false])
  // The second round shows that full screen also comes back after the window has been hidden.
  for (let times = 0; times < 2; times++) {
    hidden.show()
    await expect.poll(stateOfFrame).toBe('fullscreen')
    hidden.hide()
    await expect.poll(stateOfFrame).toBe('minimized')
  }
  hidden.destroy()
})

test('a size that only the screen has forced on a window is not kept for the next start', async () => {
  // The height of 9000 is meant to exceed the screen, so the window ends up smaller than it was
  // asked to be.
  const large = application.shell.createWindow({ width: 900, height: 9000 })
  await large.load('/index.html')
  await expect.poll(() => large.isSizeForKeeps).toBe(false)
  large.setSize(800, 500)
  await expect.poll(() => large.isSizeForKeeps).toBe(true)
  large.destroy()
})

test('a maximised window is maximised again when it leaves full screen', async () => {
  const window = (await open('/other.html')) as ChromiumWindow
  const state = async () =>
    (await window.page!.devTools.send('Browser.getWindowForTarget', {})).bounds.windowState
  // Each step waits for the browser to report the new state, so that the next one starts from it
  // and not from a change still under way.
  window.maximize()
  await expect.poll(state).toBe('maximized')
  window.setFullScreen(true)
  await expect.poll(state).toBe('fullscreen')
  window.setFullScreen(false)
  await expect.poll(state).toBe('maximized')
  // The shell's own record must agree with what the browser reported.
  expect([window.isFullScreen(), window.isMaximized()]).toEqual([false, true])
  window.destroy()
})

test('a window knows the room of its page, also when that was drawn before it was shown', async () => {
  const window = application.shell.createWindow({ show: false, width: 800, height: 600 })
  await window.load('/other.html')
  window.show()
  const room = await runInPage(window, '({ width: innerWidth, height: innerHeight })')
  // The expected size is taken from the page and not from the 800 by 600 above, since the frame or
  // a menu bar may take some of that.
  await expect.poll(() => window.getContentSize()).toEqual(room)
  window.destroy()
})

test('where the user has moved a window is known once he turns to its page again', async () => {
  const moved = (await open('/other.html')) as ChromiumWindow
  const { devTools } = moved.page!
  // By now the window no longer checks its place by itself, but only when the user turns to its page.
  await sleep(2500)
  const { windowId } = (await devTools.send('Browser.getWindowForTarget', {}))!
  // Moves the window through the browser alone, so the shell is not told by any call of its own.
  await devTools.send('Browser.setWindowBounds', { windowId, bounds: { left: 35, top: 45 } })
  // A mouse movement over the page stands for the user turning to it.
  await devTools.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x: 50, y: 50 })
  await expect.poll(() => moved.getBounds()).toMatchObject({ x: 35, y: 45 })
  moved.destroy()
})

test('a window that is closed right after a move opens where it was left', async () => {
  const { shell } = application
  const moved = (await open('/other.html')) as ChromiumWindow
  const defaults = { width: 800, height: 600 }
  // From here on the place of this window is kept under these defaults.
  shell.windowState(defaults).manage(moved)
  // As the user does, unseen by the shell.
  const { windowId } = (await moved.page!.devTools.send('Browser.getWindowForTarget', {}))!
  await moved.page!.devTools.send('Browser.setWindowBounds', { windowId, bounds: { left: 33, top: 44 } })
  // On a busy machine the page itself learns of it later.
  await expect.poll(() => runInPage(moved, 'screenX')).toBe(33)
  // No mouse event comes before the close, so the new place has to be found out while closing.
  moved.close()
  await expect.poll(() => moved.isDestroyed).toBe(true)
  // A state created anew has to bring the saved place with it, as it would at the next start.
  expect(shell.windowState(defaults)).toMatchObject({ x: 33, y: 44 })
})

test('a window reports what it could not do, but nothing after it has closed', async () => {
  const { shell } = application
  const failures: string[] = []
  const off = shell.app.on('failure', (sentence, error) => failures.push(`${sentence} ${error}`))
  const refusing = await open('/other.html')
  // NaN is no width the browser can accept, which provokes exactly one failure.
  refusing.setSize(NaN, 600)
  const refused = [expect.stringContaining('did not take its place')]
  await expect.poll(() => failures).toEqual(refused)

  for (const end of ['close', 'destroy'] as const) {
    const ending = await open('/other.html')
    // The box is still open when its window ends. Its promise must be settled all the same, here
    // with 1, or whoever waits for it would hang.
    const answer = shell.dialogs.messageBox(ending, { type: 'info', message: 'Yes?', buttons: ['Yes', 'No'] })
    // This change is still under way when the window ends, and its failure must not be reported
    // either.
    ending.setSize(500, 500)
    ending[end]()
    ending.setTitle('Too late')
    ending.send('late')
    ending.maximize()
    await expect.poll(() => ending.isDestroyed).toBe(true)
    expect(await answer).toBe(1)
  }
  refusing.destroy()
  // The list still holds just the failure caused by NaN, so neither way of ending a window has
  // added to it.
  expect(failures).toEqual(refused)
  off()
})
