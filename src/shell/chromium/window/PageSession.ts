import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import type { SystemKind } from '../../types'
import { EMPTY_PAGE, type Browser } from '../browser/Browser'
import type { DevTools } from '../browser/devtools'
import { Emitter } from '@/emitter'
import {
  APP_ORIGIN,
  RECEIVER,
  SENDER,
  SURFACE_WORLD,
  type DecryptionModule,
  type FromSurface,
  type PageRequest,
  type PageSetup,
  type ToPage,
  type ToSurface,
} from '../protocol'

export type PageSessionNotices = {
  /** From the application's own page in the window itself, never from a frame or a stranger. */
  'from-page': [request: PageRequest]
  'from-surface': [message: FromSurface]
  'surface-ready': []
  /** Another document has taken the place of the former. */
  committed: []
  'document-ready': []
  loaded: []
  'window-requested': [address: string]
  failure: [sentence: string, error: unknown]
}

export interface PageSessionOptions {
  /** The text of the script that runs in every page. */
  script: string
  system: SystemKind
  /** The application's own pages get `window.shell`. */
  pageShell: boolean
  /** For the application's own pages. */
  decryptionModule: DecryptionModule | undefined
  /** For the application's own pages. */
  hasNetwork: boolean | undefined
}

/** The page of one window, seen through the browser's DevTools: its documents, and messages with its scripts. */
export class PageSession extends Emitter<PageSessionNotices> {
  /** Where the page really is, as the browser says; empty until the first document has taken the window. */
  address = ''
  origin = ''
  /** The browser has closed the page. */
  isGone = false
  private mainFrame = ''
  private pageContext: number | undefined
  /** Requests that the document has sent without waiting. */
  private received = 0
  private onReceived: () => void = () => undefined
  private surfaceContext: number | undefined

  private constructor(
    readonly targetId: string,
    readonly devTools: DevTools,
    private readonly options: PageSessionOptions,
  ) {
    super()
  }

  /** Connects to the page. Call `prepare` before anything is loaded. */
  static async attach(browser: Browser, targetId: string, options: PageSessionOptions): Promise<PageSession> {
    const page = new PageSession(targetId, await browser.attach(targetId), options)
    page.listen()
    return page
  }

  /** Whether a frame is the window's main frame and shows a page of the application that may use the shell. */
  mayUseShell(frameId: string): boolean {
    return this.options.pageShell && frameId === this.mainFrame && this.origin === APP_ORIGIN
  }

  /** Nothing has been loaded into the window yet. */
  get isNew(): boolean {
    return this.address === ''
  }

  isMainFrame(frameId: string): boolean {
    return frameId === this.mainFrame
  }

  toPage(message: ToPage): void {
    this.tell(this.pageContext, message)
  }

  /** False when there is no document that could take the message. */
  toSurface(message: ToSurface): boolean {
    return this.tell(this.surfaceContext, message)
  }

  private tell(contextId: number | undefined, message: ToPage | ToSurface): boolean {
    if (contextId === undefined) return false
    const expression = `${RECEIVER}(${JSON.stringify(message)})`
    this.devTools.send('Runtime.evaluate', { expression, contextId }).catch((error: unknown) => {
      // No failure when another document has replaced the one that was meant: the new one is told anew what it needs.
      if (contextId !== this.pageContext && contextId !== this.surfaceContext) return
      this.emit('failure', 'A message did not reach the page:', error)
    })
    return true
  }

  /** Waits until `sent` messages of the page have arrived: synchronous requests can overtake them. */
  async caughtUp(sent: number): Promise<void> {
    if (!(sent > this.received)) return
    const received = new Promise<void>((resolve) => {
      this.onReceived = () => void (this.received >= sent && resolve())
    })
    await Promise.race([received, sleep(1000, undefined, { ref: false })])
  }

  /** Runs a script that the page's own scripts can't see. */
  async runInSurface(expression: string): Promise<void> {
    const contextId = this.surfaceContext
    if (contextId !== undefined) await this.devTools.send('Runtime.evaluate', { expression, contextId })
  }

  /** Puts the shell's script into every document to come. */
  async prepare(): Promise<void> {
    const { devTools, options } = this
    const script = (setup: PageSetup) => `{const shellSetup=${JSON.stringify(setup)};\n${options.script}\n}`
    const [{ frameTree }] = await Promise.all([
      devTools.send('Page.getFrameTree'),
      devTools.send('Page.enable'),
      devTools.send('Runtime.enable'),
      devTools.send('Runtime.addBinding', { name: SENDER.surface, executionContextName: SURFACE_WORLD }),
      devTools.send('Page.addScriptToEvaluateOnNewDocument', {
        source: script({ world: 'surface', system: options.system }),
        worldName: SURFACE_WORLD,
      }),
      ...(options.pageShell
        ? [
            devTools.send('Runtime.addBinding', { name: SENDER.page }),
            devTools.send('Page.addScriptToEvaluateOnNewDocument', {
              source: script({
                world: 'page',
                system: options.system,
                decryptionModule: options.decryptionModule,
                hasNetwork: options.hasNetwork,
              }),
            }),
          ]
        : []),
    ])
    this.mainFrame = frameTree.frame.id
  }

  private listen(): void {
    const { devTools } = this
    devTools.on('Runtime.executionContextCreated', ({ context }) => this.onContext(context))
    devTools.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      if (executionContextId === this.pageContext) this.pageContext = undefined
      if (executionContextId === this.surfaceContext) this.surfaceContext = undefined
    })
    devTools.on('Runtime.executionContextsCleared', () => {
      this.pageContext = this.surfaceContext = undefined
    })
    devTools.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === SENDER.page && executionContextId === this.pageContext) {
        this.emit('from-page', JSON.parse(payload) as PageRequest)
        this.received++
        this.onReceived()
      } else if (name === SENDER.surface && executionContextId === this.surfaceContext) {
        this.emit('from-surface', JSON.parse(payload) as FromSurface)
      }
    })
    devTools.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId || frame.url.startsWith(EMPTY_PAGE)) return
      this.mainFrame = frame.id
      this.address = frame.url + (frame.urlFragment ?? '')
      this.origin = frame.securityOrigin
      this.emit('committed')
    })
    devTools.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === this.mainFrame) this.address = url
    })
    devTools.on('Page.domContentEventFired', () => this.address && this.emit('document-ready'))
    devTools.on('Page.loadEventFired', () => this.address && this.emit('loaded'))
    // A headless browser shows no "alert" and the like, and the page would wait for the answer for ever.
    devTools.on('Page.javascriptDialogOpening', ({ hasBrowserHandler }) => {
      if (hasBrowserHandler) return
      devTools
        .send('Page.handleJavaScriptDialog', { accept: true })
        .catch((error: unknown) => this.emit('failure', 'A dialog of the page stays open:', error))
    })
    devTools.once('disconnected', () => (this.isGone = true))
    devTools.on('Page.windowOpen', ({ url }) => this.emit('window-requested', url))
  }

  private onContext({ id, origin, name, auxData }: Protocol.Runtime.ExecutionContextDescription): void {
    const { frameId, isDefault } = auxData as { frameId: string; isDefault: boolean }
    if (frameId !== this.mainFrame) return
    if (isDefault) {
      this.received = 0
      this.pageContext = this.options.pageShell && origin === APP_ORIGIN ? id : undefined
    } else if (name === SURFACE_WORLD) {
      this.surfaceContext = id
      this.emit('surface-ready')
    }
  }
}
