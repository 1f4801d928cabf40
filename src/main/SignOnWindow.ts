import type { Logger } from '@/log'
import type { Shell, ShellWindow } from '@/shell/types'
import { wasOvertaken } from './load-failures'

/**
 * Shows the operator's sign-on page over the main window, one at a time. The page is a stranger: it gets none of the
 * shell's facilities, only the cookies that it shares with the other windows. It ends a sign-on with a link of the
 * application's scheme.
 */
export class SignOnWindow {
  private window: ShellWindow | undefined

  constructor(
    private readonly shell: Shell,
    private readonly log: Logger,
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
    this.window = window

    window.on('key-down', ({ code }) => {
      if (code === 'Escape') window.close()
    })
    window.once('ready-to-show', () => window.show())
    window.on('close', () => parent.focus())
    window.on('closed', () => {
      if (this.window === window) this.window = undefined
    })

    try {
      await window.load(address)
    } catch (error) {
      if (!wasOvertaken(error)) this.log.warn('The sign-on page did not load:', error)
      // The answer can also be a link of the application, or a file. Unseen, the window would hold up the main one.
      else if (window.address) return
      window.close()
    }
  }

  /** Brings it before the main window again, which takes no input while it is open. */
  focus(): void {
    this.window?.focus()
  }

  close(): void {
    this.window?.close()
    this.window = undefined
  }
}
