import type { Logger } from '@/log'
import type { Shell, ShellWindow } from '@/shell/types'
import { wasOvertaken } from './load-failures'

/**
 * Shows the operator's sign-on page over the main window, one at a time. The page is a stranger: it gets none of the
 * shell's facilities, only the cookies that it shares with the other windows.
 */
export class SignOnWindow {
  #window: ShellWindow | undefined

  constructor(
    private readonly shell: Shell,
    private readonly log: Logger,
    /** Called with a link of the application's scheme, with which the page ends a sign-on. */
    private readonly openLink: (address: string) => boolean,
  ) {}

  async open(parent: ShellWindow, address: string): Promise<void> {
    this.close()
    const window = this.shell.createWindow({
      parent,
      modal: true,
      width: 530,
      height: 620,
      backgroundColor: '#ffffff',
      resizable: false,
      show: false,
      menuBarHidden: true,
    })
    this.#window = window

    window.on('key-down', ({ code }) => {
      if (code === 'Escape') window.close()
    })
    window.once('ready-to-show', () => window.show())
    window.on('will-navigate', (event, target) => {
      if (this.openLink(target)) event.preventDefault()
    })
    window.on('window-requested', this.openLink)
    window.on('close', () => parent.focus())
    window.on('closed', () => {
      if (this.#window === window) this.#window = undefined
    })

    try {
      await window.load(address)
    } catch (error) {
      if (wasOvertaken(error)) return
      this.log.warn('The sign-on page did not load:', error)
      window.close()
    }
  }

  close(): void {
    this.#window?.close()
    this.#window = undefined
  }
}
