import { Emitter } from '@/emitter'
import { IPCEvents, type SendToWindow } from '@/ipcevents'
import type { Logger } from '@/log'
import type { ShellWindow } from '@/shell/types'
import type { SplashScreen } from './SplashScreen'

/** Milliseconds that the page has to report ready before its window is shown all the same. */
export const FALLBACK_DELAY = 10_000

/**
 * Replaces the splash window by the main window. Keeps the start time and an early link until the main window is shown
 * and its page listens; then sends them, and emits `ready` once in a run.
 */
export class HandOver extends Emitter<{ ready: [window: ShellWindow] }> {
  private window: ShellWindow | undefined
  private fallback: NodeJS.Timeout | undefined
  private done = false
  private pageListens = false
  private startTimeSent = false
  private link: string | undefined

  constructor(
    private readonly splash: SplashScreen,
    private readonly send: SendToWindow,
    private readonly startedAt: Date,
    private readonly log: Logger,
  ) {
    super()
  }

  /** Takes a new main window, and shows it after `FALLBACK_DELAY` even if its page never reports ready. */
  expectWindow(window: ShellWindow): void {
    this.window = window
    window.on('page-loaded', () => this.pageLoaded())
    window.on('closed', () => (this.window = undefined))
    this.done = false
    this.pageListens = false
    this.startFallback()
  }

  startFallback(): void {
    if (this.done) return
    this.fallback ??= setTimeout(() => {
      this.fallback = undefined
      // The decryption components can take longer than this delay, which `expectWindow` then starts again.
      if (!this.window) return
      this.splash.progress(100)
      this.log.error('timeout')
      this.handOver()
    }, FALLBACK_DELAY)
  }

  private pageLoaded(): void {
    this.pageListens = true
    this.deliver()
  }

  pageReady(): void {
    this.pageListens = true
    setTimeout(() => this.handOver(), this.splash.remainingStay)
  }

  /** Sends a link to the page, at once or as soon as it can take it. A newer link replaces one that waits. */
  openLink(link: string): void {
    this.link = link
    this.deliver()
  }

  stop(): void {
    clearTimeout(this.fallback)
    this.fallback = undefined
  }

  /** Shows a window only once: its page may report ready again when the user has long minimised it. */
  private handOver(): void {
    if (!this.window) return
    if (!this.done) {
      this.done = true
      this.stop()
      this.window.show()
      // Closed earlier, the splash window would leave the screen empty for a moment.
      void this.window.whenDrawn().then(() => this.splash.close())
    }
    this.deliver()
  }

  private deliver(): void {
    if (!this.window || !this.done || !this.pageListens) return
    if (!this.startTimeSent) {
      this.startTimeSent = true
      this.send(IPCEvents.APP_READY, this.startedAt.getTime())
      this.emit('ready', this.window)
    }
    if (this.link !== undefined) {
      this.log.info('[DEEP_LINK] app ready', this.link)
      this.send(IPCEvents.DEEP_LINK, this.link)
      this.link = undefined
    }
  }
}
