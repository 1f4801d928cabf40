import { i18n } from '@/i18n'
import type { Logger } from '@/log'
import type { Shell, ShellWindow } from '@/shell/types'
import { wasOvertaken } from './load-failures'

/**
 * Milliseconds after which the sign-on window appears even without its page: it blocks the main window, so the user has
 * to be able to close it.
 */
export const LONGEST_HIDING = 3000

/**
 * Shows the operator's sign-on page over the main window, one at a time. The page is not the application's own, so it
 * gets no `window.shell`, only the cookies that it shares with the other windows. It ends a sign-on with a link of the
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
      // A page that has moved on by itself is fine. But the service can also answer with a link of the application or
      // with a file: the window then has no page, and would block the main window unseen.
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

  /** Brings the sign-on window to the front again: while it is open, the main window takes no input. */
  focus(): void {
    this.window?.focus()
  }

  close(): void {
    this.window?.close()
    this.window = undefined
  }
}
