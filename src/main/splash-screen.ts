import { SPLASH_PROGRESS } from '@/ipcevents'
import type { Logger } from '@/log'
import type { Shell, ShellWindow } from '@/shell/types'

/** Milliseconds that the window stays at least: one that only flashed up would look like a fault. */
export const SHORTEST_STAY = 750

/** The small window with the progress of the launch. */
export class SplashScreen {
  #window: ShellWindow | undefined
  #openedAt = 0

  constructor(
    private readonly shell: Shell,
    private readonly log: Logger,
  ) {}

  open(address: string, onLoaded: () => void): void {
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
    this.#window = window
    this.#openedAt = performance.now()
    window.on('closed', () => (this.#window = undefined))
    window.on('page-loaded', () => {
      window.show()
      this.progress(10)
      onLoaded()
    })
    window.load(address).catch((error: unknown) => this.log.warn('The splash page did not load:', error))
  }

  /** Percent of the launch. */
  progress(percent: number): void {
    this.#window?.send(SPLASH_PROGRESS, percent)
  }

  /** Milliseconds for which it should not be closed yet. */
  get remainingStay(): number {
    return this.#window ? Math.max(0, this.#openedAt + SHORTEST_STAY - performance.now()) : 0
  }

  close(): void {
    this.#window?.close()
  }
}
