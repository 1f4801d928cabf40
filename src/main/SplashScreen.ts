import { SPLASH_PROGRESS } from '@/ipcevents'
import type { Logger } from '@/log'
import type { Shell, ShellWindow } from '@/shell/types'
import { wasOvertaken } from './load-failures'

/** Milliseconds that the window is seen at least: one that only flashed up would look like a fault. */
export const SHORTEST_STAY = 500

/** The small window with the progress of the launch. */
export class SplashScreen {
  private window: ShellWindow | undefined
  private seenSince: number | undefined

  constructor(
    private readonly shell: Shell,
    private readonly log: Logger,
  ) {}

  /** Resolves when the splash page has loaded, or has failed to. */
  async open(address: string, onLoaded: () => void): Promise<void> {
    const window = this.shell.createWindow({
      width: 500,
      height: 500,
      center: true,
      frame: false,
      titleBar: this.shell.system === 'darwin' ? 'buttons-on-hover' : 'system',
      resizable: false,
      maximizable: false,
      minimizable: false,
      fullscreenable: false,
      movable: true,
      alwaysOnTop: true,
      backgroundColor: '#000000',
      menuBarHidden: true,
      pageShell: true,
    })
    this.window = window
    window.on('closed', () => (this.window = undefined))
    window.on('page-loaded', () => {
      window.show()
      this.seenSince ??= performance.now()
      this.progress(10)
      onLoaded()
    })
    await window.load(address).catch((error: unknown) => {
      if (!wasOvertaken(error)) this.log.warn('The splash page did not load:', error)
    })
  }

  /** Percent of the launch. */
  progress(percent: number): void {
    this.window?.send(SPLASH_PROGRESS, percent)
  }

  /** Milliseconds until the splash window may close. */
  get remainingStay(): number {
    if (!this.window) return 0
    const now = performance.now()
    return Math.max(0, (this.seenSince ?? now) + SHORTEST_STAY - now)
  }

  close(): void {
    this.window?.close()
  }
}
