import type { Protocol } from 'puppeteer-core'
import type { Bounds, WindowOptions } from '../types'
import type { Browser } from './browser'
import { Notices } from './notices'
import { keepAbove } from './on-top'
import type { PageSession } from './page-session'

type Size = { width: number; height: number }
type State = NonNullable<Protocol.Browser.Bounds['windowState']>

/** The browser gives no notice when the user moves a window. */
const LOOK_MS = 1000
/** Pixels of a window's title that have to be on the screen for the user to take hold of it. */
const REACHABLE = 40

/**
 * What the user sees around a page: a window's place, size and state. The browser can't hide a window, so a hidden one
 * is minimised, and its page is made to believe that it is seen: it has to finish its first screen before the window
 * is shown.
 */
export class WindowFrame extends Notices<{ changed: []; 'full-screen': [on: boolean] }> {
  bounds: Bounds
  contentSize: Size
  /** Of a hidden window the state in which it will be shown. */
  state: State = 'normal'
  isHidden: boolean
  #minimum: Size
  #browser: Browser | undefined
  #page: PageSession | undefined
  #windowId = 0
  #seen = ''
  #timer: NodeJS.Timeout | undefined
  /** Commands act one after the other, in the order in which they were given. */
  #queue: Promise<void>
  #open: () => void = () => undefined

  constructor(private readonly options: WindowOptions) {
    super()
    const { width = 800, height = 600, x = 0, y = 0, minWidth = 0, minHeight = 0, show = true } = options
    this.bounds = { x, y, width, height }
    this.contentSize = { width, height }
    this.#minimum = { width: minWidth, height: minHeight }
    this.isHidden = !show
    this.#queue = new Promise((resolve) => (this.#open = resolve))
  }

  async attach(browser: Browser, page: PageSession): Promise<void> {
    this.#browser = browser
    this.#page = page
    const { windowId } = await browser.connection.send('Browser.getWindowForTarget', {
      targetId: page.targetId,
    })
    this.#windowId = windowId
    await this.#settle(page)
    if (this.isHidden)
      await Promise.all([this.#command({ windowState: 'minimized' }), this.#pretendSeen(true)])
    if (this.options.alwaysOnTop) this.setOnTop(true)
    await this.look()
    this.#timer = setInterval(() => void this.look().catch(() => undefined), LOOK_MS).unref()
    this.#open()
  }

  detach(): void {
    clearInterval(this.#timer)
    this.#browser = undefined
  }

  show(): void {
    if (!this.isHidden) return
    this.isHidden = false
    this.#apply(this.state)
    this.#do(() => this.#pretendSeen(false))
  }

  hide(): void {
    if (this.isHidden) return
    this.isHidden = true
    if (this.state === 'minimized') this.state = 'normal'
    this.#do(() => this.#pretendSeen(true))
    this.#apply('minimized')
  }

  setState(state: State): void {
    this.#note(state)
    if (!this.isHidden) this.#apply(state)
  }

  #apply(state: State): void {
    this.#do(async () => {
      // The browser goes from one special state to another only by way of the normal one.
      if (state !== 'normal') await this.#command({ windowState: 'normal' })
      await this.#command({ windowState: state })
    })
  }

  resize({ width, height }: Size): void {
    const size = {
      width: Math.round(Math.max(width, this.#minimum.width)),
      height: Math.round(Math.max(height, this.#minimum.height)),
    }
    Object.assign(this.bounds, size)
    this.#do(() => this.#command(size))
  }

  resizeContent({ width, height }: Size): void {
    this.resize({
      width: width + this.bounds.width - this.contentSize.width,
      height: height + this.bounds.height - this.contentSize.height,
    })
  }

  setMinimum(size: Size): void {
    this.#minimum = size
    this.#keepMinimum()
  }

  /** The browser keeps no window above others; the system's window manager does where it can be asked to. */
  setOnTop(on: boolean): void {
    this.#do(async () => {
      if (process.platform !== 'linux' || !this.#browser || !this.#page) return
      await keepAbove(on, this.#browser.processId, this.#page)
    })
  }

  /** Learns how the window stands now. */
  async look(): Promise<void> {
    const answer = await this.#browser?.connection.send('Browser.getWindowBounds', {
      windowId: this.#windowId,
    })
    if (!answer) return
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = answer.bounds
    this.bounds = { x: left, y: top, width, height }
    if (!this.isHidden) this.#note(windowState)
    const seen = JSON.stringify(answer.bounds)
    if (seen === this.#seen) return
    this.#seen = seen
    // Once for each change: some window managers give what size they want.
    this.#keepMinimum()
    this.notify('changed')
  }

  /** Goes to the given place if that is on a screen, else to the middle of the parent or of the screen. */
  async #settle(page: PageSession): Promise<void> {
    const { x, y, center } = this.options
    const { width, height } = this.bounds
    const isGiven = x !== undefined && y !== undefined && !center
    if (isGiven) await this.#command({ left: x, top: y, width, height })
    // The screen on which the window stands now, or the nearest to it.
    const { result } = await page.devTools.send('Runtime.evaluate', {
      expression: '[screen.availLeft, screen.availTop, screen.availWidth, screen.availHeight]',
      returnByValue: true,
    })
    const [left, top, screenWidth, screenHeight] = result.value as [number, number, number, number]
    const canBeReached =
      isGiven &&
      x + width > left + REACHABLE &&
      x < left + screenWidth - REACHABLE &&
      y >= top - REACHABLE &&
      y < top + screenHeight - REACHABLE
    if (canBeReached) return
    const around = this.options.parent?.getBounds() ?? {
      x: left,
      y: top,
      width: screenWidth,
      height: screenHeight,
    }
    await this.#command({
      left: Math.max(left, Math.round(around.x + (around.width - width) / 2)),
      top: Math.max(top, Math.round(around.y + (around.height - height) / 2)),
      width,
      height,
    })
  }

  /** The browser knows no minimum: a window that the user has made smaller grows back. */
  #keepMinimum(): void {
    const { width, height } = this.bounds
    if (this.state !== 'normal') return
    if (width < this.#minimum.width || height < this.#minimum.height) this.resize(this.bounds)
  }

  #note(state: State): void {
    const wasFullScreen = this.state === 'fullscreen'
    this.state = state
    const isFullScreen = state === 'fullscreen'
    if (wasFullScreen !== isFullScreen) this.notify('full-screen', isFullScreen)
  }

  async #pretendSeen(enabled: boolean): Promise<void> {
    await this.#page?.devTools.send('Emulation.setFocusEmulationEnabled', { enabled })
  }

  #do(action: () => Promise<void>): void {
    this.#queue = this.#queue.then(action).catch(() => undefined)
  }

  async #command(bounds: Protocol.Browser.Bounds): Promise<void> {
    await this.#browser?.connection.send('Browser.setWindowBounds', { windowId: this.#windowId, bounds })
  }
}
