import { i18n } from '@/i18n'
import type { Logger } from '@/log'
import type { Shell, ShellWindow } from '@/shell/types'
import { wasOvertaken } from './load-failures'

/** Milliseconds after which it is shown without its page: it holds up the main one, and can be closed. */
export const LONGEST_HIDING = 3000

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
    const show = setTimeout(() => window.show(), LONGEST_HIDING)
    window.once('ready-to-show', () => window.show())
    window.on('close', () => parent.focus())
    window.on('closed', () => {
      clearTimeout(show)
      if (this.window === window) this.window = undefined
    })

    try {
      await window.load(address)
    } catch (error) {
      // The answer can also be a link of the application, or a file. Unseen, the window would hold up the main one.
      if (wasOvertaken(error) && window.address) return
      window.close()
      if (!wasOvertaken(error)) await this.explain(parent, error)
    }
  }

  private async explain(parent: ShellWindow, error: unknown): Promise<void> {
    this.log.warn('The sign-on page, QUORIX.SDK_URL of the configuration, did not load:', error)
    await this.shell.dialogs.messageBox(parent, {
      type: 'warning',
      message: i18n.t('SIGN_ON_NOT_LOADED'),
      detail: i18n.t('SIGN_ON_NOT_LOADED_DETAIL'),
      buttons: [i18n.t('CLOSE_LABEL')],
    })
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
