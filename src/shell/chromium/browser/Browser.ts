/** Runs the machine's Chromium-based browser, and controls it through a pipe. */
import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import { DevToolsPipe, type DevTools } from './devtools'
import { displaySwitches, headlessScreen } from './displays'
import { NewPages } from './NewPages'

export interface BrowserOptions {
  program: string
  /** The application's name, by which Linux desktops group its windows. */
  name: string
  /** The folder in which the browser keeps cookies, databases and its cache. */
  profile: string
  /** Further switches of the browser, such as "--headless". */
  switches: string[]
  environment: NodeJS.ProcessEnv
  /** Gets the address of each page that another program wanted to open. */
  onStranger?: (address: string) => void
}

interface Start extends BrowserOptions {
  /** The switches for the display on which the windows open. */
  display: string[]
}

const quietFlags = [
  '--no-first-run',
  '--no-default-browser-check',
  '--no-service-autorun',
  '--noerrdialogs',
  '--hide-crash-restore-bubble',
  '--disable-session-crashed-bubble',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-sync',
  '--disable-breakpad',
  '--disable-search-engine-choice-screen',
  '--disable-client-side-phishing-detection',
  '--disable-domain-reliability',
  // Two fingers would enlarge the page, and push its bars out of the window.
  '--disable-pinch',
  '--metrics-recording-only',
  '--password-store=basic',
  // Needed by `loadExtension`.
  '--enable-unsafe-extension-debugging',
  '--use-mock-keychain',
]

/** Keep hidden and covered windows at full speed: their pages watch downloads and finish the launch. */
const wakefulFlags = [
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  '--disable-background-timer-throttling',
]

const disabledFeatures = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  'GlobalMediaControls',
  'HardwareMediaKeyHandling',
  // Otherwise each window would load the pages of an address bar that it does not have.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
]

/**
 * With the first, no notice of the browser covers a film that begins to fill the screen. It takes away the browser's
 * own way to print into a file, so that the desktop's print dialog comes in its place.
 */
const silentFullScreen = process.platform === 'linux' ? ['--force-app-mode', '--disable-print-preview'] : []

/** A window without its page is dark, like the page. */
const darkFlag = '--force-dark-mode'
const darkToolkit = { GTK_THEME: 'Adwaita:dark' }

/** The browser's own hints come in the application's language: by the switch on Windows, by the variable on Linux. */
const languageFlag = '--lang=fr'
const language = { LANGUAGE: 'fr' }

/** The start of the address of the empty page with which every window opens. */
export const EMPTY_PAGE = 'data:text/html,'

/** Marks the window with which the browser starts. Each further window takes another start of the program. */
const FIRST = 'first'

export class Browser {
  /** Resolves when the browser's process has ended, with its status or the signal that ended it. */
  readonly ended: Promise<number | string | null>
  /** Further starts of the program that have not reached this browser yet: see `startAgain`. */
  private readonly callers = new Set<ChildProcess>()
  /** For commands and events of the browser as a whole. */
  readonly connection: DevTools

  private constructor(
    private readonly options: Start,
    private readonly process: ChildProcess,
    private readonly pipe: DevToolsPipe,
    private readonly newPages: NewPages,
    /** The page of the browser's first window, until `openWindow` uses it. */
    private spare: Promise<string> | undefined,
  ) {
    this.connection = pipe.browser
    this.ended = new Promise((resolve) => {
      if (hasEnded(process)) resolve(process.exitCode ?? process.signalCode)
      else process.once('exit', (status, signal) => resolve(status ?? signal))
    })
  }

  static async start(options: BrowserOptions): Promise<Browser> {
    const displays = isHeadless(options) ? [headlessScreen] : displaySwitches(options.environment)
    let failure: unknown
    for (const display of displays) {
      try {
        return await Browser.startOn({ ...options, display })
      } catch (error) {
        failure ??= error
      }
    }
    throw failure
  }

  private static async startOn(options: Start): Promise<Browser> {
    // After a kill the former browser can hold the profile for a moment. A new browser then only notifies the former
    // one and exits, so it is started again.
    for (const deadline = Date.now() + 10_000; ; await sleep(200)) {
      const browser = await Browser.tryStart(options)
      if (browser) return browser
      if (Date.now() > deadline) throw new Error(`The browser "${options.program}" does not start`)
    }
  }

  private static async tryStart(options: Start): Promise<Browser | undefined> {
    const isHidden = isHeadless(options)
    const child = spawn(
      options.program,
      [
        ...commonFlags(options),
        ...quietFlags,
        ...wakefulFlags,
        ...(isHidden ? [] : silentFullScreen),
        darkFlag,
        languageFlag,
        `--class=${options.name}`,
        `--disable-features=${disabledFeatures.join()}`,
        '--autoplay-policy=no-user-gesture-required',
        '--disable-http2',
        '--remote-debugging-pipe',
        isHidden
          ? '--no-startup-window'
          : `--app=${emptyPage({ key: 'window-1', title: options.name }, FIRST)}`,
        '--keep-alive-for-test',
      ],
      // A group of its own: an interrupt in the terminal reaches only this process, which then ends the browser.
      {
        stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
        detached: process.platform !== 'win32',
        env: { ...darkToolkit, ...options.environment, ...language },
      },
    )
    let complaint = ''
    child.stderr?.on('data', (chunk: Buffer) => (complaint = (complaint + chunk.toString()).slice(-1000)))
    const pipe = new DevToolsPipe(child.stdio[3] as Writable, child.stdio[4] as Readable)
    const newPages = new NewPages(pipe.browser, options.onStranger)
    const spare = isHidden ? undefined : newPages.expect(FIRST)
    // `openWindow` reports the failure.
    spare?.catch(() => undefined)
    const answered = pipe.browser.send('Target.setDiscoverTargets', { discover: true })
    const hasStarted = await Promise.race([
      answered.then(
        () => true,
        () => new Promise<never>(() => undefined),
      ),
      once(child, 'close').then(() => false),
    ])
    if (hasStarted) return new Browser(options, child, pipe, newPages, spare)
    // A browser exits with 0 when the former one still holds the profile.
    if (child.exitCode === 0) return undefined
    throw new Error(`The browser "${options.program}" does not start: ${complaint.trim()}`)
  }

  /** Opens a window that shows an empty page, and gives the page's identifier. */
  async openWindow({ key, title, width, height }: EmptyWindow): Promise<string> {
    const { spare, options } = this
    this.spare = undefined
    if (spare) return spare

    const mark = crypto.randomUUID()
    const url = emptyPage({ key, title }, mark)
    const [targetId] = await Promise.all([
      this.newPages.expect(mark),
      isHeadless(options)
        ? this.connection.send('Target.createTarget', { url, newWindow: true, width, height })
        : this.startAgain(`--app=${url}`),
    ])
    return targetId
  }

  /** Opens a page that no window shows, with none of the user's cookies. */
  async openApart(): Promise<{ page: DevTools; close(): Promise<void> }> {
    const { browserContextId } = await this.connection.send('Target.createBrowserContext', {})
    const close = () => this.connection.send('Target.disposeBrowserContext', { browserContextId })
    const create = (page: Protocol.Target.CreateTargetRequest) =>
      this.connection.send('Target.createTarget', page)
    try {
      const mark = crypto.randomUUID()
      const url = `${EMPTY_PAGE}#${mark}`
      // A headless browser can't hide a page, and `NewPages` closes every visible page that it does not expect.
      const [{ targetId }] = await (isHeadless(this.options)
        ? Promise.all([create({ url, browserContextId }), this.newPages.expect(mark)])
        : Promise.all([create({ url, browserContextId, hidden: true, background: true })]))
      return { page: await this.attach(targetId), close }
    } catch (error) {
      await close()
      throw error
    }
  }

  /** Starts the program again, which passes `wish` to the running browser: the only way to a window without tabs. */
  private async startAgain(wish: string): Promise<void> {
    const { program, environment } = this.options
    const args = [...commonFlags(this.options), wish]
    const caller = spawn(program, args, { stdio: 'ignore', env: environment })
    this.callers.add(caller)
    caller.once('exit', () => this.callers.delete(caller))
    await once(caller, 'spawn')
  }

  get processId(): number {
    return this.process.pid ?? 0
  }

  attach(targetId: string): Promise<DevTools> {
    return this.pipe.attach(targetId)
  }

  /** Ends the browser in good order, so that its databases are written; kills it when it does not obey. */
  async close(): Promise<void> {
    // The browser can end before it has answered.
    this.connection.send('Browser.close').catch(() => undefined)
    await Promise.race([this.ended, sleep(5000, undefined, { ref: false })])
    this.kill()
    await this.ended
    // A start that has not reached this browser by now would open another one.
    for (const caller of this.callers) caller.kill('SIGKILL')
  }

  kill(): void {
    if (hasEnded(this.process) || this.process.pid === undefined) return
    try {
      if (process.platform === 'win32') this.process.kill('SIGKILL')
      else process.kill(-this.process.pid, 'SIGKILL')
    } catch {
      // The browser has just ended by itself.
    }
  }
}

/** The browser remembers a window's place by its first address, so `key` makes that differ between kinds of windows. */
const emptyPage = ({ key, title }: Pick<EmptyWindow, 'key' | 'title'>, mark: string) => {
  const page = `<!doctype html><html lang="${key}"><title>${title}</title><body bgcolor="black">`
  return `${EMPTY_PAGE}${encodeURIComponent(page)}#${mark}`
}

const hasEnded = (child: ChildProcess) => child.exitCode !== null || child.signalCode !== null

const isHeadless = ({ switches }: BrowserOptions) => switches.some((text) => /^--headless(=|$)/.test(text))

const commonFlags = ({ profile, switches, display }: Start) => [
  `--user-data-dir=${profile}`,
  // Started by a Windows administrator, the browser would start itself anew with fewer rights, out of reach.
  '--do-not-de-elevate',
  ...switches,
  ...display,
  // The browser refuses to start as root with its sandbox.
  ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  // Without "--test-type" the browser complains in every window about some of these switches.
  ...(process.getuid?.() === 0 || switches.length > 0 ? ['--test-type'] : []),
]

export interface EmptyWindow {
  /** The same for the same kind of window at each start. */
  key: string
  title: string
  /** Only for a headless browser: a window on a screen opens as `displaySwitches` says. */
  width: number
  height: number
}
