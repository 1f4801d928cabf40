import type { Protocol } from 'devtools-protocol'
import type { Bounds, WindowOptions } from '../../types'
import type { Browser } from '../browser/Browser'
import { Emitter } from '@/emitter'
import { canOpenOnTop, keepAbove } from './on-top'
import type { PageSession } from './PageSession'

type Size = { width: number; height: number }
type State = NonNullable<Protocol.Browser.Bounds['windowState']>

/** Between two looks at a window that does not stand still yet. */
const LOOK_MS = 1000
/** Pixels above a window's page where some window managers put its title. */
const TITLE_BAR = 30
/** Pixels of a window's title that have to be on the screen for the user to take hold of it. */
const REACHABLE = 40

/**
 * What the user sees around a page: a window's place, size and state. The browser can't hide a window. A new one opens
 * as a speck in a corner of the screen, where its page finishes its first screen, and takes its place when it is shown;
 * one that is hidden later is minimised, and its page made to believe that it is seen.
 */
export class WindowFrame extends Emitter<{
  changed: []
  'full-screen': [on: boolean]
  failure: [sentence: string, error: unknown]
}> {
  bounds: Bounds
  contentSize: Size
  /** Of a hidden window the state in which it will be shown. */
  state: State = 'normal'
  isHidden = true
  isOnTop: boolean
  private hasPlace = false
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
    /** Stands in the address with which the window is opened. */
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
    const [{ windowId }, screen] = await Promise.all([
      browser.connection.send('Browser.getWindowForTarget', { targetId: page.targetId }),
      screenOf(page),
    ])
    this.windowId = windowId
    await this.choosePlace(page, screen)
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
    const { x, y, width, height } = this.bounds
    await this.command({ left: x, top: y, width, height })
    await this.look()
    if (this.isOnTop) this.applyOnTop()
  }

  /** Resolves when the window stands as it was last told. */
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

  private apply(state: State): void {
    this.do(async () => {
      // The browser goes from one special state to another only by way of the normal one.
      if (state !== 'normal') await this.command({ windowState: 'normal' })
      await this.command({ windowState: state })
    })
  }

  resize({ width, height }: Size): void {
    const size = {
      width: Math.round(Math.max(width, this.minimum.width)),
      height: Math.round(Math.max(height, this.minimum.height)),
    }
    Object.assign(this.bounds, size)
    this.do(async () => {
      if (this.hasPlace) await this.command(size)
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

  /** In a queue of its own: the other commands would have to wait for it. */
  private applyOnTop(): void {
    const { isOnTop } = this
    this.onTopQueue = this.onTopQueue
      .then(async () => {
        if (this.browser) await keepAbove(isOnTop, this.browser.processId, this.key)
      })
      // Many machines lack what it takes, which is no fault that needs a stack.
      .catch((error: unknown) =>
        this.emit('failure', 'A window does not stay above the others:', String(error)),
      )
  }

  /** The page has got another size, and so has the window. */
  onContentResized(size: Size): void {
    // A window that opens at its full size tells of it only once, before it is shown.
    this.contentSize = size
    this.onTouched()
  }

  /** The browser gives no notice when the user moves a window, but the page notices much that comes with it. */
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

  /** The page ends, and with it perhaps the window: this is then the last that is heard of its place. */
  onLeaving(bounds: Bounds): void {
    if (this.isHidden || this.state !== 'normal') return
    this.bounds = bounds
    this.emit('changed')
  }

  /** Learns how the window stands now. */
  async look(): Promise<void> {
    if (!this.hasPlace) return
    const answer = await this.browser?.connection.send('Browser.getWindowBounds', {
      windowId: this.windowId,
    })
    if (!answer) return
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = answer.bounds
    this.bounds = { x: left, y: top, width, height }
    // On the way to one state it goes through others.
    if (!this.isHidden && this.commands === 0) this.note(windowState)
    const former = this.seen
    const seen = JSON.stringify(answer.bounds)
    if (seen === former) return
    this.seen = seen
    // Only after a change: some window managers never give the size that is asked for.
    this.keepMinimum()
    // The first look only finds the place that the window was given.
    if (former !== '' && !this.isHidden) this.emit('changed')
  }

  /** The given place if that is on a screen, else the middle of the parent or of the screen. */
  private async choosePlace(page: PageSession, openedOn: Bounds): Promise<void> {
    const { x, y, center, parent } = this.options
    let screen = openedOn
    if (x !== undefined && y !== undefined && !center) {
      if (this.isWithin(screen)) return
      // Another screen may be there.
      await this.command({ left: x, top: y })
      screen = await screenOf(page)
      if (this.isWithin(screen)) return
    }
    const around = parent?.getBounds() ?? screen
    const { width, height } = this.bounds
    this.bounds.x = Math.max(screen.x, Math.round(around.x + (around.width - width) / 2))
    this.bounds.y = Math.max(screen.y + TITLE_BAR, Math.round(around.y + (around.height - height) / 2))
  }

  /** Whether the user could take hold of the window there. */
  private isWithin(screen: Bounds): boolean {
    const { x, y, width } = this.bounds
    return (
      x + width > screen.x + REACHABLE &&
      x < screen.x + screen.width - REACHABLE &&
      y >= screen.y - REACHABLE &&
      y < screen.y + screen.height - REACHABLE
    )
  }

  /** The browser knows no minimum: a window that the user has made smaller grows back. */
  private keepMinimum(): void {
    const { width, height } = this.bounds
    if (this.state !== 'normal') return
    if (width < this.minimum.width || height < this.minimum.height) this.resize(this.bounds)
  }

  private note(state: State): void {
    const wasFullScreen = this.state === 'fullscreen'
    this.state = state
    const isFullScreen = state === 'fullscreen'
    if (wasFullScreen !== isFullScreen) this.emit('full-screen', isFullScreen)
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

  private async command(bounds: Protocol.Browser.Bounds): Promise<void> {
    await this.browser?.connection.send('Browser.setWindowBounds', { windowId: this.windowId, bounds })
  }
}

/** The part of the screen that windows can fill: of the one on which the page stands, or the nearest to it. */
async function screenOf(page: PageSession): Promise<Bounds> {
  const { result } = await page.devTools.send('Runtime.evaluate', {
    expression:
      '({ x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight })',
    returnByValue: true,
  })
  return result.value as Bounds
}
