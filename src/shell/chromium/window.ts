/*
 * Drives one browser window through the DevTools protocol. The constructor starts the opening at
 * once; `load` and the style sheet methods await it, while commands such as `focus` and `setSize`
 * join a queue that begins with it, so they can be given before there is a page. Place and state
 * are kept here as copies, which commands change at once and `#refresh` corrects from what the
 * browser reports. Events of the page and its surface go through `#listen` to the window's own
 * notices or to the host. However the window ends, `onGone` marks it destroyed and tells the
 * others once.
 */
import type { Protocol } from 'puppeteer-core'
import type { Bounds, Copyable, ShellWindow, WindowNotices, WindowOptions } from '../types'
import type { Browser } from './browser'
import type { HeaderRules } from './header-rules'
import { Notices, preventable } from './notices'
import { PageSession } from './page-session'
import {
  APP_ORIGIN,
  pack,
  type Answer,
  type FromSurface,
  type PageRequest,
  type SyncRequest,
} from './protocol'
import { handleRequests } from './requests'
import { Surface } from './surface'

type BrowserWindowState = NonNullable<Protocol.Browser.Bounds['windowState']>

/** What a window needs of the rest of the shell. */
export interface WindowHost {
  browser(): Promise<Browser>
  readonly folder: string
  readonly script: string
  readonly rules: HeaderRules
  readonly system: 'darwin' | 'win32' | 'linux'
  onPageRequest(window: ChromiumWindow, request: PageRequest): void
  answerSync(window: ChromiumWindow, request: SyncRequest): Promise<Answer>
  onSurface(window: ChromiumWindow, message: FromSurface): void
  /**
   * Called only after `#mayNavigate` has let the address pass.
   */
  onExternalLink(window: ChromiumWindow, address: string): void
  onSurfaceReady(window: ChromiumWindow): void
  onClosed(window: ChromiumWindow): void
}

/** How often the window's place is looked at: the browser gives no notice when the user moves it. */
const PLACE_CHECK_MS = 1000

export class ChromiumWindow extends Notices<WindowNotices> implements ShellWindow {
  readonly surface = new Surface()
  isDestroyed = false
  /** Told whenever the window's place or size has changed. */
  onPlaceChanged: (() => void) | undefined
  /** The page, once it is open. */
  page: PageSession | undefined
  /**
   * Learned in `#open`. Queued commands wait for the opening, so they find the real number here.
   */
  #windowId = 0
  readonly #opened: Promise<void>
  /** Commands act one after the other, in the order in which they were given. */
  #queue: Promise<void>
  /**
   * The outer size, with the window's frame.
   */
  #bounds: Bounds
  /**
   * The page's own area. It equals the outer size until the first `#refresh` has measured it.
   */
  #contentSize: { width: number; height: number }
  #state: BrowserWindowState = 'normal'
  /**
   * What the application asked for, apart from `#state`: a window that was merely minimized still
   * counts as visible.
   */
  #visible: boolean
  /** The address that the application itself is loading; the page's own wishes can be refused. */
  #loading: string | undefined
  /**
   * Set by the first commit. Before it `address` is empty, no dialog can be asked, and
   * `ready-to-show` and `page-loaded` are held back.
   */
  #hasPage = false

  constructor(
    readonly id: number,
    readonly options: WindowOptions,
    private readonly host: WindowHost,
  ) {
    super()
    const { width = 800, height = 600, x = 0, y = 0, show = true } = options
    this.#bounds = { x, y, width, height }
    this.#contentSize = { width, height }
    this.#visible = show
    // The fields above are set first, because `#open` starts to run within this call.
    this.#opened = this.#open()
    this.#queue = this.#opened
    // A window that fails to open ends like a closed one. Whoever awaits `#opened` still gets the
    // error.
    this.#opened.catch(() => this.onGone())
  }

  get address(): string {
    return this.#hasPage ? (this.page?.address ?? '') : ''
  }

  async load(address: string): Promise<void> {
    const whole = address.startsWith('/') ? APP_ORIGIN + address : address
    await this.#opened
    const page = this.page
    // The window may have been closed while it was opening.
    if (!page || this.isDestroyed) throw loadError('ERR_ABORTED', whole)
    this.#loading = whole
    // Listening starts before the command is sent, since the commit can arrive before its answer.
    const loaded = this.#nextLoad(page, whole)
    // When the command itself fails, nobody awaits `loaded` any more, and its later rejection
    // would go unhandled. The await at the end still gets the error.
    loaded.catch(() => undefined)
    try {
      const { errorText } = await page.devTools.send('Page.navigate', { url: whole })
      if (errorText) throw loadError(errorText.replace('net::', ''), whole)
    } catch (error) {
      if (this.isDestroyed) throw loadError('ERR_ABORTED', whole)
      throw error
    } finally {
      // A later `load` may have put its own address here meanwhile, which must stay.
      if (this.#loading === whole) this.#loading = undefined
    }
    await loaded
  }

  /** Settles when the next document has loaded, or was overtaken by another or by the window's end. */
  #nextLoad(page: PageSession, address: string): Promise<void> {
    return new Promise((resolve, reject) => {
      // A `loaded` before any commit belongs to the previous document and is ignored. One commit
      // and then `loaded` is success; a second commit before that means another document took
      // over, and the load fails with ERR_ABORTED.
      let commits = 0
      const offs = [
        page.on('committed', () => {
          if (++commits > 1) settle(loadError('ERR_ABORTED', address))
        }),
        page.on('loaded', () => commits > 0 && settle()),
        this.on('closed', () => settle(loadError('ERR_ABORTED', address))),
      ]
      // The first outcome removes all the listeners, so later documents cannot touch this promise.
      function settle(error?: Error) {
        for (const off of offs) off()
        if (error) reject(error)
        else resolve()
      }
    })
  }

  show(): void {
    this.#visible = true
    this.#setState('normal')
  }

  /**
   * The browser knows no hidden state, so a hidden window is a minimized one with `#visible` off.
   */
  hide(): void {
    this.#visible = false
    this.#setState('minimized')
  }

  isVisible(): boolean {
    return this.#visible && !this.isDestroyed
  }

  focus(): void {
    this.#do((page) => page.devTools.send('Page.bringToFront'))
  }

  close(): void {
    if (this.isDestroyed) return
    const { event, isPrevented } = preventable()
    this.notify('close', event)
    // The window does not count as destroyed yet: the page can still object to being left, and
    // `onGone` follows only when it is really gone.
    if (!isPrevented()) this.#do((page) => page.devTools.send('Page.close'))
  }

  destroy(): void {
    if (this.isDestroyed) return
    // This does not use `#do`, which skips destroyed windows. It waits for the opening because a
    // window destroyed before that has no target to close yet.
    void this.#opened
      .then(async () => {
        const { connection } = await this.host.browser()
        if (this.page) await connection.send('Target.closeTarget', { targetId: this.page.targetId })
      })
      .catch(() => undefined)
    // The window counts as gone at once, without waiting for the browser.
    this.onGone()
  }

  /** Whether a dialog can be drawn in the page now. */
  get canAsk(): boolean {
    return this.#hasPage && this.isVisible()
  }

  /** One of the browser's own editing commands, on what is chosen in the page. */
  edit(command: 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'select-all'): void {
    const commands = [command === 'select-all' ? 'selectAll' : command]
    this.#do((page) => page.devTools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands }))
  }

  minimize(): void {
    this.#setState('minimized')
  }

  restore(): void {
    // Without the check, restoring would also shrink a maximized window.
    if (this.isMinimized()) this.#setState('normal')
  }

  isMinimized(): boolean {
    return this.#state === 'minimized'
  }

  isMaximized(): boolean {
    return this.#state === 'maximized'
  }

  maximize(): void {
    this.#setState('maximized')
  }

  unmaximize(): void {
    if (this.isMaximized()) this.#setState('normal')
  }

  isFullScreen(): boolean {
    return this.#state === 'fullscreen'
  }

  setFullScreen(on: boolean): void {
    if (on !== this.isFullScreen()) this.#setState(on ? 'fullscreen' : 'normal')
  }

  setAlwaysOnTop(on: boolean): void {
    void on
  }

  setMenuBarVisible(visible: boolean): void {
    this.surface.setMenuBarVisible(visible)
  }

  setTitle(title: string): void {
    this.#do((page) =>
      page.devTools.send('Runtime.evaluate', { expression: `document.title = ${JSON.stringify(title)}` }),
    )
  }

  getBounds(): Bounds {
    return { ...this.#bounds }
  }

  setSize(width: number, height: number): void {
    this.#setBounds({ width, height })
  }

  getContentSize(): { width: number; height: number } {
    return { ...this.#contentSize }
  }

  setContentSize(width: number, height: number): void {
    // The frame's share is the outer size less the content. With 800 by 600 outside and 784 by 560
    // inside, a content of 400 by 300 needs a window of 416 by 340.
    const { width: outerWidth, height: outerHeight } = this.#bounds
    this.#setBounds({
      width: width + outerWidth - this.#contentSize.width,
      height: height + outerHeight - this.#contentSize.height,
    })
  }

  setMinimumSize(width: number, height: number): void {
    void [width, height]
  }

  openDevTools(): void {}

  send(channel: string, ...args: Copyable[]): void {
    this.page?.toPage({ kind: 'message', channel, args: pack(args) })
  }

  async insertCss(rule: string): Promise<string> {
    // The page keeps the sheet under this key, so that `removeCss` can find the very same object
    // again.
    const key = `shell-${crypto.randomUUID()}`
    const sheet = `const sheet = new CSSStyleSheet(); sheet.replaceSync(${JSON.stringify(rule)});`
    await this.#run(`${sheet} (globalThis.shellSheets ??= {})['${key}'] = sheet;
      document.adoptedStyleSheets = [...document.adoptedStyleSheets, sheet]`)
    return key
  }

  /**
   * An unknown key matches no sheet and leaves the list as it is.
   */
  async removeCss(key: string): Promise<void> {
    await this.#run(`document.adoptedStyleSheets =
      document.adoptedStyleSheets.filter((sheet) => sheet !== globalThis.shellSheets?.[${JSON.stringify(key)}])`)
  }

  /** The window is gone, whoever closed it. */
  onGone(): void {
    if (this.isDestroyed) return
    // Set before anyone is told, so a listener that calls `destroy` or `close` again does nothing.
    // The `closed` notice also fails a pending `load`.
    this.isDestroyed = true
    this.surface.end()
    this.notify('closed')
    this.host.onClosed(this)
  }

  async #run(script: string): Promise<void> {
    await this.#opened
    // The braces make a block, so the `const` of one script does not clash with that of the next
    // in the same page.
    await this.page?.devTools.send('Runtime.evaluate', { expression: `{${script}}` })
  }

  async #open(): Promise<void> {
    const { host, options } = this
    const browser = await host.browser()
    const targetId = await browser.openWindow(this.#bounds, options.backgroundColor)
    const page = await PageSession.attach(browser, targetId, {
      script: host.script,
      system: host.system,
      pageShell: options.pageShell ?? false,
    })
    this.page = page
    // Listening begins before the next await, so that no event of the page slips by.
    this.#listen(page)
    const [{ windowId }] = await Promise.all([
      browser.connection.send('Browser.getWindowForTarget', { targetId }),
      handleRequests(page, {
        folder: host.folder,
        rules: host.rules,
        mayNavigate: (address) => this.#mayNavigate(address),
        onExternalLink: (address) => this.#onExternalLink(address),
        answerSync: (request) => host.answerSync(this, request),
      }),
    ])
    this.#windowId = windowId
    const { x, y, width, height } = options
    // Takes the options rather than `#bounds`, whose defaults would name a place that nobody asked
    // for.
    await this.#command({ left: x, top: y, width, height })
    // A command of its own, because the protocol does not take this state together with a place or
    // size.
    if (!this.#visible) await this.#command({ windowState: 'minimized' })
    // Awaited, so that `#opened` settles with measured values in place.
    await this.#refresh()
    const timer = setInterval(() => void this.#refresh().catch(() => undefined), PLACE_CHECK_MS)
    // The timer alone must not keep the process running.
    timer.unref()
    this.once('closed', () => clearInterval(timer))
  }

  #listen(page: PageSession): void {
    page.on('committed', () => (this.#hasPage = true))
    page.on('document-ready', () => this.#hasPage && this.notify('ready-to-show'))
    page.on('loaded', () => this.#hasPage && this.notify('page-loaded'))
    page.on('window-requested', (address) => this.notify('window-requested', address))
    page.on('from-page', (request) => this.host.onPageRequest(this, request))
    page.on('surface-ready', () => {
      // The surface gets its page first, so the host can already use it when told.
      this.surface.attach(page)
      this.host.onSurfaceReady(this)
    })
    page.on('from-surface', (message) => {
      if (message.kind === 'key-down') this.notify('key-down', { code: message.code })
      else if (message.kind === 'resized') void this.#refresh().catch(() => undefined)
      else if (message.kind === 'answer') this.surface.settle(message.id, message.answer)
      else if (message.kind === 'external-link') this.#onExternalLink(message.address)
      else this.host.onSurface(this, message)
    })
  }

  #mayNavigate(address: string): boolean {
    // The address is not compared, so redirects during the application's own load pass too.
    if (this.#loading) return true
    const { event, isPrevented } = preventable()
    this.notify('will-navigate', event, address)
    return !isPrevented()
  }

  #onExternalLink(address: string): void {
    if (this.#mayNavigate(address)) this.host.onExternalLink(this, address)
  }

  #do(action: (page: PageSession) => Promise<unknown>): void {
    // A failed command is swallowed here; otherwise the rejected queue would skip the next one.
    // Whether the window still lives is asked when the turn comes, not when the command is given.
    this.#queue = this.#queue
      .then(async () => {
        if (this.page && !this.isDestroyed) await action(this.page)
      })
      .catch(() => undefined)
  }

  #setState(windowState: BrowserWindowState): void {
    if (this.isDestroyed) return
    // Noted before the browser acts, so `isMaximized` and its like answer correctly right after
    // the call.
    this.#noteState(windowState)
    this.#do(async () => {
      // The browser goes from one special state to another only by way of the normal one.
      if (windowState !== 'normal') await this.#command({ windowState: 'normal' })
      await this.#command({ windowState })
    })
  }

  #setBounds(size: { width: number; height: number }): void {
    // `getBounds` gives the new size at once, while the browser gets it in its turn.
    Object.assign(this.#bounds, size)
    this.#do(() => this.#command(size))
  }

  async #command(bounds: Protocol.Browser.Bounds): Promise<void> {
    const { connection } = await this.host.browser()
    await connection.send('Browser.setWindowBounds', { windowId: this.#windowId, bounds })
  }

  async #refresh(): Promise<void> {
    if (this.isDestroyed || !this.page) return
    const { connection } = await this.host.browser()
    const { bounds } = await connection.send('Browser.getWindowBounds', { windowId: this.#windowId })
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = bounds
    // The old values are read before they are replaced below, to tell whether anything moved.
    const { x, y, width: oldWidth, height: oldHeight } = this.#bounds
    const hasChanged = x !== left || y !== top || oldWidth !== width || oldHeight !== height
    this.#bounds = { x: left, y: top, width, height }
    const { cssLayoutViewport } = await this.page.devTools.send('Page.getLayoutMetrics')
    this.#contentSize = { width: cssLayoutViewport.clientWidth, height: cssLayoutViewport.clientHeight }
    this.#noteState(windowState)
    // Comes last, so the listener finds the new place, content size and state.
    if (hasChanged) this.onPlaceChanged?.()
  }

  #noteState(state: BrowserWindowState): void {
    const wasFullScreen = this.isFullScreen()
    this.#state = state
    // Only entering or leaving full screen is told: from normal to maximized nothing is sent. When
    // `#refresh` later reports a state already noted by a command, there is no second notice.
    if (wasFullScreen === this.isFullScreen()) return
    this.surface.setFullScreen(this.isFullScreen())
    this.notify(this.isFullScreen() ? 'enter-full-screen' : 'leave-full-screen')
  }
}

function loadError(code: string, address: string): Error {
  // The code is also a property of its own, so callers can compare it without reading the message.
  return Object.assign(new Error(`${code} while loading ${address}`), { code })
}
