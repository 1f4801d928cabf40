import { IPCEvents } from '@/ipcevents'
import type { MainApplication } from './MainApplication'

/** Milliseconds that the page has to report ready before its window is shown all the same. */
export const FALLBACK_DELAY = 10_000

/**
 * The passage from the splash window to the main window, and what the page must not miss on the way: the start time
 * and a link that came early. Both wait until the window has been handed over and its page listens.
 */
export class HandOver {
  #fallback: NodeJS.Timeout | undefined
  #done = false
  #pageListens = false
  #startTimeSent = false
  #link: string | undefined

  constructor(private readonly application: MainApplication) {}

  /** A new main window: nobody listens there yet, and it must be shown one day even if its page never reports. */
  expectWindow(): void {
    this.#done = false
    this.#pageListens = false
    this.startFallback()
  }

  startFallback(): void {
    if (this.#done) return
    this.#fallback ??= setTimeout(() => {
      this.#fallback = undefined
      // The decryption components can take longer than this; the new main window then starts the wait afresh.
      if (!this.application.mainWindow) return
      this.application.onLaunchProgress(100)
      this.application.log.error('timeout')
      this.#handOver()
    }, FALLBACK_DELAY)
  }

  pageLoaded(): void {
    this.#pageListens = true
    this.#deliver()
  }

  pageReady(): void {
    this.#pageListens = true
    setTimeout(() => this.#handOver(), this.application.splash.remainingStay)
  }

  /** Sends a link to the page, at once or as soon as it can take it. A newer link replaces one that waits. */
  openLink(link: string): void {
    this.#link = link
    this.#deliver()
  }

  stop(): void {
    clearTimeout(this.#fallback)
    this.#fallback = undefined
  }

  /** Happens once for a window: the page may report ready again when the user has long minimised it. */
  #handOver(): void {
    const { mainWindow, splash } = this.application
    if (!mainWindow) return
    if (!this.#done) {
      this.#done = true
      this.stop()
      mainWindow.show()
      splash.close()
    }
    this.#deliver()
  }

  #deliver(): void {
    const { application } = this
    if (!application.mainWindow || !this.#done || !this.#pageListens) return
    if (!this.#startTimeSent) {
      this.#startTimeSent = true
      application.send(IPCEvents.APP_READY, application.startedAt.getTime())
    }
    if (this.#link !== undefined) {
      application.log.info('[DEEP_LINK] app ready', this.#link)
      application.send(IPCEvents.DEEP_LINK, this.#link)
      this.#link = undefined
    }
  }
}
