/*
 * Runs one browser window for the rest of the shell, turning calls into DevTools commands and
 * reports into window notices. The constructor starts the opening at once and in the background,
 * so calls may come before there is a page: page commands wait for `opened`, while size and state
 * go to `WindowFrame`, which has a queue of its own. What the page, its surface and the frame
 * report is emitted to listeners or handed to the host. Closing asks the listeners first,
 * destroying does not, and both end in `onGone`, which marks the window destroyed and lets go of
 * frame and surface.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Bounds, Copyable, ShellWindow, SystemKind, WindowNotices, WindowOptions } from '../../types'
import type { Browser } from '../browser/Browser'
import type { Components } from '../Components'
import type { HeaderRules } from './HeaderRules'
import { WindowFrame } from './WindowFrame'
import { loadError, loadPage } from './load-page'
import { preventable } from './preventable'
import { Emitter } from '@/emitter'
import { PageSession } from './PageSession'
import {
  APP_ORIGIN,
  pack,
  type Answer,
  type FromSurface,
  type PageRequest,
  type SyncRequest,
} from '../protocol'
import { addRule, drawn, edit, removeRule, setGround, setTitle } from './page-commands'
import { handleRequests } from './requests'
import { Surface } from './Surface'
import { watchResponses } from './watch-responses'

/** Milliseconds after which `whenDrawn` waits no longer. */
const DRAWING_MS = 1000

/** What a window needs of the rest of the shell. */
export interface WindowHost {
  browser(): Promise<Browser>
  readonly folder: string
  readonly script: string
  readonly rules: HeaderRules
  readonly system: SystemKind
  readonly components: Components
  /**
   * Read once, when the window opens, for the page's setup; a later change does not reach the page
   * this way.
   */
  readonly hasNetwork: boolean | undefined
  readonly app: { readonly name: string }
  /**
   * Titles are left out because the window deals with them itself, in `onTitle`.
   */
  onPageRequest(window: ChromiumWindow, request: Exclude<PageRequest, { kind: 'title' }>): void
  answerSync(window: ChromiumWindow, request: SyncRequest): Promise<Answer>
  onSurface(window: ChromiumWindow, message: FromSurface): void
  onExternalLink(address: string): void
  /**
   * Called for each new document, after `surface` has told it the present state.
   */
  onSurfaceReady(window: ChromiumWindow): void
  onFailure(sentence: string, error: unknown): void
  /** The window is no longer one of the open ones. */
  onGone(window: ChromiumWindow): void
  /** Called after `onGone` and after the window's own `closed` listeners. */
  onClosed(window: ChromiumWindow): void
}

export class ChromiumWindow extends Emitter<WindowNotices> implements ShellWindow {
  readonly surface = new Surface()
  readonly frame: WindowFrame
  isDestroyed = false
  /** The page, once it is open. */
  page: PageSession | undefined
  /**
   * Set from outside through `isSizeForKeeps`; the frame keeps its own, separate reason in
   * `isCramped`.
   */
  private hasPassingSize = false
  /**
   * Also resolves when the window was destroyed before the browser was there. `page` is then still
   * undefined, so code that waits for this has to check `page` too.
   */
  private readonly opened: Promise<void>
  /** The address that `load` is going to. Only navigations that the page itself begins can be refused. */
  private loading: string | undefined
  /** Whether the first page still has to show the window, which was not created hidden. */
  private appearsWithPage: boolean
  private responds = true
  private isPrinting = false
  /**
   * Set before the window ends by `close` or `destroy`, so that `onGone` does not emit `close` a
   * second time.
   */
  private isClosing = false

  constructor(
    readonly id: number,
    readonly options: WindowOptions,
    private readonly host: WindowHost,
  ) {
    super()
    this.appearsWithPage = options.show ?? true
    this.frame = new WindowFrame(options, this.key)
    this.frame.on('full-screen', (on) => {
      this.surface.setFullScreen(on)
      this.emit(on ? 'enter-full-screen' : 'leave-full-screen')
    })
    this.frame.on('failure', (...failure) => this.report(...failure))
    this.opened = this.open()
    this.opened.catch((error: unknown) => {
      // Reported before `onGone`, because `report` is silent once the window is destroyed.
      this.report('A window could not be opened:', error)
      this.onGone()
    })
  }

  /**
   * `openWindow` and the frame must get the same key, or the window can't be found by it. For id 7
   * it is "window-7".
   */
  private get key(): string {
    return `window-${this.id}`
  }

  get address(): string {
    return this.page?.address ?? ''
  }

  async load(address: string): Promise<void> {
    const whole = address.startsWith('/') ? APP_ORIGIN + address : address
    // A window that was closed while it opened may have failed to open. `load` then rejects with "ERR_ABORTED".
    await this.opened.catch((error: unknown) => {
      if (!this.isClosing) throw error
    })
    if (!this.page || this.isDestroyed) throw loadError('ERR_ABORTED', whole)
    this.loading = whole
    try {
      await loadPage(this.page, whole, (listener) => this.on('closed', listener))
    } finally {
      // Loads can overlap. If B begins while A is under way, A finds B's address here when it ends
      // and must leave it, or B's navigation could be refused.
      if (this.loading === whole) this.loading = undefined
      // A page that fails before it is committed would otherwise leave the window unseen.
      if (this.appearsWithPage) this.show()
    }
  }

  show(): void {
    this.appearsWithPage = false
    this.frame.show()
  }

  /**
   * The frame's queue stands still until the window is attached, so for a window that never opens
   * only the time limit ends the wait.
   */
  async whenDrawn(): Promise<void> {
    const isDrawn = this.frame.settled().then(() => this.page && drawn(this.page))
    // The page may go meanwhile.
    await Promise.race([isDrawn.catch(() => undefined), sleep(DRAWING_MS, undefined, { ref: false })])
  }

  hide(): void {
    // Otherwise a window hidden before its first page would appear when that page is committed.
    this.appearsWithPage = false
    this.frame.hide()
  }

  /**
   * A minimised window counts as visible; only `hide`, or not having been shown yet, makes it
   * hidden.
   */
  isVisible(): boolean {
    return !this.frame.isHidden && !this.isDestroyed
  }

  focus(): void {
    // `Page.bringToFront` would show a hidden window.
    if (this.isVisible()) this.do((page) => page.devTools.send('Page.bringToFront'))
  }

  close(): void {
    if (this.isDestroyed) return
    const { event, isPrevented } = preventable()
    // Set before the listeners run, since one of them may call `destroy`. A refusal has to be made
    // before `emit` returns.
    this.isClosing = true
    this.emit('close', event)
    if (isPrevented()) this.isClosing = false
    // `Page.close` fails between two documents, such as after a page that did not load.
    else this.do((page) => page.devTools.send('Page.close').catch(() => this.closeTarget(page)))
  }

  destroy(): void {
    if (this.isDestroyed) return
    this.isClosing = true
    this.onGone()
    // Not `do`, which drops its action once the window is destroyed. A window still being opened
    // is closed as soon as that is done.
    this.whenOpen((page) =>
      this.closeTarget(page).catch((error: unknown) => {
        // `report` would say nothing here, as the window already counts as destroyed.
        if (!page.isGone) this.host.onFailure('A window stays open:', error)
      }),
    )
  }

  /**
   * For a hidden window the frame only notes the state, and applies it when the window is shown.
   */
  minimize(): void {
    this.frame.setState('minimized')
  }

  restore(): void {
    if (this.isMinimized()) this.frame.setState('normal')
  }

  /**
   * False for a window that is merely hidden, although the browser holds it minimised: the frame's
   * state is then the one in which it will be shown.
   */
  isMinimized(): boolean {
    return this.frame.state === 'minimized'
  }

  isMaximized(): boolean {
    return this.frame.state === 'maximized'
  }

  maximize(): void {
    this.frame.setState('maximized')
  }

  unmaximize(): void {
    if (this.isMaximized()) this.frame.setState('normal')
  }

  isFullScreen(): boolean {
    return this.frame.state === 'fullscreen'
  }

  setFullScreen(on: boolean): void {
    // Without the comparison, "off" would bring a minimised window back to its normal or maximised
    // state.
    if (on !== this.isFullScreen()) this.frame.setFullScreen(on)
  }

  setAlwaysOnTop(on: boolean): void {
    this.frame.setOnTop(on)
  }

  setMenuBarVisible(visible: boolean): void {
    this.surface.setMenuBarVisible(visible)
  }

  setTitle(title: string): void {
    this.do((page) => setTitle(page, title))
  }

  getBounds(): Bounds {
    return { ...this.frame.bounds }
  }

  /**
   * The frame raises the size to the minimum and rounds it: with a minimum of 400 × 300, 350.4 ×
   * 320.6 becomes 400 × 321.
   */
  setSize(width: number, height: number): void {
    this.frame.resize({ width, height })
  }

  getContentSize(): { width: number; height: number } {
    return { ...this.frame.contentSize }
  }

  /**
   * The frame adds what the window now has beyond its content. With a window of 800 × 600 and
   * content of 784 × 561, asking for 1000 × 700 makes the window 1016 × 739.
   */
  setContentSize(width: number, height: number): void {
    this.frame.resizeContent({ width, height })
  }

  setMinimumSize(width: number, height: number): void {
    this.frame.setMinimum({ width, height })
  }

  /**
   * Stays false for a cramped window even after it has been set to true.
   */
  get isSizeForKeeps(): boolean {
    return !this.hasPassingSize && !this.frame.isCramped
  }

  set isSizeForKeeps(isForKeeps: boolean) {
    this.hasPassingSize = !isForKeeps
  }

  openDevTools(): void {
    this.do(async ({ targetId }) => {
      const { connection } = await this.host.browser()
      const tools = await connection.send('Target.openDevTools', { targetId })
      // `tools` names the target of the new tools window, so it is that window which is resized,
      // not this one.
      const { windowId } = await connection.send('Browser.getWindowForTarget', tools)
      await connection.send('Browser.setWindowBounds', { windowId, bounds: { width: 1000, height: 700 } })
    })
  }

  edit(command: Parameters<typeof edit>[1]): void {
    this.do((page) => edit(page, command))
  }

  /** Whether a dialog can be drawn in the page now. */
  get canAsk(): boolean {
    // Without a document nothing can be drawn, in a hidden window the user sees nothing, and a
    // page that hangs would not answer.
    return this.address !== '' && this.isVisible() && this.responds
  }

  /**
   * Does not wait, unlike the commands: without an open page of the application that may use the
   * shell, the message is dropped.
   */
  send(channel: string, ...args: Copyable[]): void {
    this.page?.toPage({ kind: 'message', channel, args: pack(args) })
  }

  /**
   * Rejects when the window could not be opened. If it has no page, the key is returned though no
   * rule was added.
   */
  async insertCss(rule: string): Promise<string> {
    const key = crypto.randomUUID()
    await this.opened
    if (this.page) await addRule(this.page, key, rule)
    return key
  }

  async removeCss(key: string): Promise<void> {
    if (this.page) await removeRule(this.page, key)
  }

  /** The window is gone, whoever closed it. */
  onGone(): void {
    // After `destroy`, the browser's closing of the page may still lead here; the end must not be
    // told again.
    if (this.isDestroyed) return
    // When the user closes a window, the browser does not ask first: `close` is only told now, and can't be refused.
    if (!this.isClosing) this.emit('close', preventable().event)
    this.isDestroyed = true
    this.frame.detach()
    // Rejects the questions that still wait for the user's answer.
    this.surface.end()
    this.host.onGone(this)
    this.emit('closed')
    this.host.onClosed(this)
  }

  private async open(): Promise<void> {
    const { host, options } = this
    const browser = await host.browser()
    // The window was destroyed while the browser started, so none is opened.
    if (this.isDestroyed) return
    const { width, height } = this.frame.bounds
    const targetId = await browser.openWindow({
      key: this.key,
      title: options.title ?? host.app.name,
      width,
      height,
    })
    const page = await PageSession.attach(browser, targetId, {
      script: host.script,
      system: host.system,
      pageShell: options.pageShell ?? false,
      decryptionModule: host.components.module,
      hasNetwork: host.hasNetwork,
    })
    this.page = page
    // Before `prepare` turns on the page's events, so that the first ones are heard.
    this.listen(page)
    // In parallel: the user waits for the window.
    await Promise.all([
      page.prepare(),
      setGround(page, options.backgroundColor),
      this.frame.attach(browser, page),
      handleRequests(page, {
        folder: host.folder,
        rules: host.rules,
        mayNavigate: (address) => this.mayNavigate(address),
        onExternalLink: (address) => this.onExternalLink(address),
        answerSync: (request) => host.answerSync(this, request),
      }),
    ])
    const off = watchResponses(page, (responds) => {
      // Noted during printing too, when only the notice is held back; `canAsk` is then false.
      this.responds = responds
      if (!responds && !this.isPrinting) this.emit('unresponsive')
    })
    this.once('closed', off)
  }

  private listen(page: PageSession): void {
    page.on('committed', () => {
      // From here on, navigations are the page's own and listeners may refuse them.
      this.loading = undefined
      // Shown before the page draws, which would otherwise draw again for the window's real size.
      if (this.appearsWithPage) this.show()
    })
    // Emitted for every document, not just the first.
    page.on('document-ready', () => this.emit('ready-to-show'))
    page.on('loaded', () => this.emit('page-loaded'))
    page.on('failure', (...failure) => this.report(...failure))
    page.on('window-requested', (address) => this.emit('window-requested', address))
    page.on('from-page', (request) => {
      if (request.kind === 'title') this.onTitle(request.title)
      else this.host.onPageRequest(this, request)
    })
    page.on('surface-ready', () => {
      // Attaching rejects what was asked of the former document and repeats the state, before the
      // host adds its part.
      this.surface.attach(page)
      this.host.onSurfaceReady(this)
    })
    page.on('from-surface', (message) => this.onSurface(message))
  }

  private onSurface(message: FromSurface): void {
    switch (message.kind) {
      case 'key-down':
        return this.emit('key-down', { code: message.code })
      case 'resized':
        return this.frame.onContentResized({ width: message.width, height: message.height })
      case 'touched':
        return this.frame.onTouched()
      case 'leaving':
        return this.frame.onLeaving(message.bounds)
      case 'printing':
        return void (this.isPrinting = message.isOn)
      case 'answer':
        return this.surface.settle(message.id, message.answer)
      case 'external-link':
        return this.onExternalLink(message.address)
      default:
        return this.host.onSurface(this, message)
    }
  }

  /**
   * The page only asks for a title; it is set here unless a listener refuses.
   */
  private onTitle(title: string): void {
    const { event, isPrevented } = preventable()
    this.emit('title-updated', event, title)
    if (!isPrevented()) this.setTitle(title)
  }

  private mayNavigate(address: string): boolean {
    // While a load is under way every address passes without a notice, not only the one being
    // loaded.
    if (this.loading) return true
    const { event, isPrevented } = preventable()
    this.emit('will-navigate', event, address)
    return !isPrevented()
  }

  /**
   * Counts as a navigation, so a listener that refuses `will-navigate` also keeps the link from
   * being opened outside.
   */
  private onExternalLink(address: string): void {
    if (this.mayNavigate(address)) this.host.onExternalLink(address)
  }

  /**
   * Goes through the browser's connection and not the page's, so it does not depend on the page's
   * cooperation.
   */
  private async closeTarget({ targetId }: PageSession): Promise<void> {
    const { connection } = await this.host.browser()
    await connection.send('Target.closeTarget', { targetId })
  }

  /**
   * Commands start in the order given but do not wait for each other. Failures are reported and
   * never reach the caller.
   */
  private do(action: (page: PageSession) => Promise<unknown>): void {
    this.whenOpen(async (page) => {
      // Looked at only after the wait, during which the window may have gone.
      if (this.isDestroyed) return
      await action(page).catch((error: unknown) => this.report('A window did not obey:', error))
    })
  }

  /**
   * The action has to catch its own failures, because nobody holds the promise that results here.
   */
  private whenOpen(action: (page: PageSession) => Promise<unknown>): void {
    this.opened.then(
      () => this.page && action(this.page),
      // A window that could not be opened has been reported.
      () => undefined,
    )
  }

  /** Reports a failure, unless the end of the window or of its page has caused it. */
  report(sentence: string, error: unknown): void {
    if (!this.isDestroyed && !this.page?.isGone) this.host.onFailure(sentence, error)
  }
}
