import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import type { Bounds, WindowOptions } from '../../types'
import type { Browser } from '../browser/Browser'
import { Emitter } from '@/emitter'
import { canOpenOnTop, keepAbove } from './on-top'
import type { PageSession } from './PageSession'
import { placeOn, screensOf } from './place'

type Size = { width: number; height: number }
type State = NonNullable<Protocol.Browser.Bounds['windowState']>

/** Milliseconds until a window that has just moved is looked at again. */
const LOOK_MS = 1000

/** Milliseconds between two looks at a window that changes its state, and after which it is waited for no longer. */
const CHANGE = { look: 30, limit: 1000 }

/**
 * What the user sees around a page: a window's place, size and state. The browser can't hide a window. So a new one
 * opens tiny in a corner of the screen, where its page draws its first screen, and takes its real place when it is
 * shown. A window that is hidden later is minimised, and its page is made to believe that it is visible.
 */
export class WindowFrame extends Emitter<{
  changed: []
  'full-screen': [on: boolean]
  failure: [sentence: string, error: unknown]
}> {
  bounds: Bounds
  contentSize: Size
  /** For a hidden window, the state in which it will be shown. */
  state: State = 'normal'
  isHidden = true
  isOnTop: boolean
  /** Whether the window was maximised before it filled the screen. */
  private wasMaximized = false
  private hasPlace = false
  /** The size with which the window was shown, if the screen had no room for its own. */
  private cramped: string | undefined
  private minimum: Size
  private browser: Browser | undefined
  private page: PageSession | undefined
  private windowId = 0
  private seen = ''
  private timer: NodeJS.Timeout | undefined
  /** Commands act one after the other, in the order in which they were given. */
  private queue: Promise<void>
  private commands = 0
  private onTopQueue = Promise.resolve()
  private open: () => void = () => undefined

  constructor(
    private readonly options: WindowOptions,
    /** Part of the window's first address, by which `keepAbove` finds the window. */
    private readonly key: string,
  ) {
    super()
    const { width = 800, height = 600, x = 0, y = 0, minWidth = 0, minHeight = 0 } = options
    this.bounds = { x, y, width, height }
    this.contentSize = { width, height }
    this.isOnTop = canOpenOnTop && options.alwaysOnTop === true
    this.minimum = { width: minWidth, height: minHeight }
    this.queue = new Promise((resolve) => (this.open = resolve))
  }

  async attach(browser: Browser, page: PageSession): Promise<void> {
    this.browser = browser
    this.page = page
    const [{ windowId }, screens] = await Promise.all([
      browser.connection.send('Browser.getWindowForTarget', { targetId: page.targetId }),
      screensOf(page),
    ])
    this.windowId = windowId
    const { x, y, center, parent } = this.options
    const { width, height } = this.bounds
    this.bounds = placeOn(screens, { width, height, ...(!center && { x, y }) }, parent?.getBounds())
    this.open()
  }

  detach(): void {
    clearTimeout(this.timer)
    this.browser = undefined
  }

  show(): void {
    if (!this.isHidden) return
    this.isHidden = false
    this.do(() => (this.hasPlace ? this.pretendSeen(false) : this.takePlace()))
    this.apply(this.state)
  }

  private async takePlace(): Promise<void> {
    this.hasPlace = true
    await this.stand(this.bounds)
    await this.look()
    const { width = 0, height = 0 } = this.options
    if (this.bounds.width < width || this.bounds.height < height) this.cramped = sizeOf(this.bounds)
    if (this.isOnTop) this.applyOnTop()
  }

  /** The window is smaller than it was to be, and nobody has resized it since. */
  get isCramped(): boolean {
    return this.cramped === sizeOf(this.bounds)
  }

  /** Resolves when the browser has carried out all commands so far. */
  async settled(): Promise<void> {
    await this.queue
  }

  hide(): void {
    if (this.isHidden) return
    this.isHidden = true
    if (this.state === 'minimized') this.state = 'normal'
    this.do(() => this.pretendSeen(true))
    this.apply('minimized')
  }

  setState(state: State): void {
    this.note(state)
    if (!this.isHidden) this.apply(state)
  }

  /** Leaving full screen brings the window back as it was before. */
  setFullScreen(on: boolean): void {
    if (on) this.setState('fullscreen')
    else this.setState(this.wasMaximized ? 'maximized' : 'normal')
  }

  private apply(state: State): void {
    this.do(async () => {
      const former = await this.askBounds()
      const current = former?.windowState
      // From these the browser goes to another special state only by way of the normal one.
      const isFarOff = current === 'minimized' || current === 'fullscreen'
      if (isFarOff && state !== 'normal') await this.command({ windowState: 'normal' })
      await this.command({ windowState: state })
      if (state === 'normal' && (current === 'maximized' || current === 'fullscreen'))
        await this.resized(former)
    })
  }

  /**
   * The desktop gives a window its own size back in its own time. Until then the window takes no other, and its place is
   * that of the former state.
   */
  private async resized(former: Protocol.Browser.Bounds | undefined): Promise<void> {
    const end = Date.now() + CHANGE.limit
    for (let last = sizeOf(former), size = last; Date.now() < end; last = size) {
      await sleep(CHANGE.look)
      size = sizeOf(await this.askBounds())
      if (size === last && size !== sizeOf(former)) return
    }
  }

  resize({ width, height }: Size): void {
    const size = {
      width: Math.round(Math.max(width, this.minimum.width)),
      height: Math.round(Math.max(height, this.minimum.height)),
    }
    Object.assign(this.bounds, size)
    this.do(async () => {
      if (!this.hasPlace || !this.page) return
      const [screens, now] = await Promise.all([screensOf(this.page), this.askBounds()])
      await this.stand(placeOn(screens, { ...size, x: now?.left, y: now?.top }))
    })
  }

  resizeContent({ width, height }: Size): void {
    this.resize({
      width: width + this.bounds.width - this.contentSize.width,
      height: height + this.bounds.height - this.contentSize.height,
    })
  }

  setMinimum(size: Size): void {
    this.minimum = size
    this.keepMinimum()
  }

  setOnTop(on: boolean): void {
    if (on === this.isOnTop) return
    this.isOnTop = on
    if (this.hasPlace) this.applyOnTop()
  }

  /** `keepAbove` is slow and has a queue of its own, so that the other commands need not wait for it. */
  private applyOnTop(): void {
    const { isOnTop } = this
    this.onTopQueue = this.onTopQueue
      .then(async () => {
        if (this.browser) await keepAbove(isOnTop, this.browser.processId, this.key)
      })
      // Only the message: many machines simply have no `wmctrl`.
      .catch((error: unknown) =>
        this.emit('failure', 'A window does not stay above the others:', String(error)),
      )
  }

  /** The page has got another size, and so has the window. */
  onContentResized(size: Size): void {
    // Also for a hidden window: a page that keeps its size when the window is shown does not report it again.
    this.contentSize = size
    this.onTouched()
  }

  /** The browser does not report that the user moves a window, so each sign of him in the page is a reason to look. */
  onTouched(): void {
    this.follow(true)
  }

  /** Looks at the window until it stands still. */
  private follow(wasTouched: boolean): void {
    clearTimeout(this.timer)
    const former = this.seen
    this.look().then(
      () => {
        if (!wasTouched && this.seen === former) return
        clearTimeout(this.timer)
        this.timer = setTimeout(() => this.follow(false), LOOK_MS).unref()
      },
      (error: unknown) => this.emit('failure', 'The place of a window is not known:', error),
    )
  }

  /** The page ends, and perhaps the window with it: then these bounds are the last that are known. */
  onLeaving(bounds: Bounds): void {
    if (this.isHidden || this.state !== 'normal') return
    this.bounds = bounds
    this.emit('changed')
  }

  /** Asks the browser for the window's place, size and state. */
  async look(): Promise<void> {
    if (!this.hasPlace) return
    const bounds = await this.askBounds()
    if (!bounds) return
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = bounds
    this.bounds = { x: left, y: top, width, height }
    // While commands run, the window passes through states that are not meant to last.
    if (!this.isHidden && this.commands === 0) this.note(windowState)
    const former = this.seen
    const seen = JSON.stringify(bounds)
    if (seen === former) return
    this.seen = seen
    // Only after a change: a window manager that never gives the size that is asked for would be asked again and again.
    this.keepMinimum()
    // The first look only finds the place that the window was given.
    if (former !== '' && !this.isHidden) this.emit('changed')
  }

  /** The browser knows no minimum: a window that the user has made smaller grows back. */
  private keepMinimum(): void {
    const { width, height } = this.bounds
    if (this.state !== 'normal') return
    if (width < this.minimum.width || height < this.minimum.height) this.resize(this.bounds)
  }

  private note(state: State): void {
    const former = this.state
    this.state = state
    const isFullScreen = state === 'fullscreen'
    if (isFullScreen === (former === 'fullscreen')) return
    if (isFullScreen) this.wasMaximized = former === 'maximized'
    this.emit('full-screen', isFullScreen)
  }

  private async pretendSeen(enabled: boolean): Promise<void> {
    await this.page?.devTools.send('Emulation.setFocusEmulationEnabled', { enabled })
  }

  private do(action: () => Promise<void>): void {
    this.commands++
    this.queue = this.queue
      .then(action)
      .catch((error: unknown) => this.emit('failure', 'A window did not take its place or state:', error))
      .finally(() => this.commands--)
  }

  private async stand({ x, y, width, height }: Bounds): Promise<void> {
    await this.command({ left: x, top: y, width, height })
  }

  private async command(bounds: Protocol.Browser.Bounds): Promise<void> {
    await this.browser?.connection.send('Browser.setWindowBounds', { windowId: this.windowId, bounds })
  }

  private async askBounds(): Promise<Protocol.Browser.Bounds | undefined> {
    const { windowId } = this
    return (await this.browser?.connection.send('Browser.getWindowBounds', { windowId }))?.bounds
  }
}

const sizeOf = (bounds: Partial<Size> | undefined) => `${bounds?.width} × ${bounds?.height}`
