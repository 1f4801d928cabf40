import { platformSuffix, type Configuration } from '@/configuration'
import { i18n } from '@/i18n'
import { IPCEvents } from '@/ipcevents'
import type { Logger } from '@/log'
import type { Shell, ShellWindow } from '@/shell/types'
import { destinationOf, operatorHosts } from './navigation'
import { keepLoopbackDirect } from './session'

const DEFAULT_SIZE = { width: 1024, height: 731 }

/** Makes the main window, hidden and where the user left it. Its page is not loaded yet. */
export function createMainWindow(shell: Shell, config: Configuration, log: Logger): ShellWindow {
  const state = shell.windowState(DEFAULT_SIZE)
  const window = shell.createWindow({
    show: false,
    width: state.width,
    height: state.height,
    x: state.x,
    y: state.y,
    minWidth: 680,
    minHeight: 320,
    title: i18n.t('APP_TITLE'),
    titleBar: shell.system === 'darwin' ? 'hidden' : 'system',
    backgroundColor: '#000000',
    pageShell: true,
  })

  keepTitle(window, shell.app.name + platformSuffix(config))
  keepOnOwnPages(shell, window, operatorHosts(config), log)
  hideTitleBarInFullScreen(window, log)
  window.on('enter-full-screen', () => window.send(IPCEvents.FULLSCREEN_CHANGED, true))
  window.on('leave-full-screen', () => window.send(IPCEvents.FULLSCREEN_CHANGED, false))
  offerToCloseWhenUnresponsive(shell, window, log)
  if (config.APP.DEVTOOLS) window.openDevTools()

  state.manage(window)
  window.hide()
  return window
}

/** Keeps proxies away from local addresses, then loads the page, even when an earlier step has failed. */
export async function loadMainPage(
  { app, session }: Shell,
  window: ShellWindow,
  address: string,
  log: Logger,
): Promise<void> {
  const steps = [
    ['The proxy settings stay as they are:', () => keepLoopbackDirect(session, app.getPath('userData'), log)],
    ['The cache was not cleared:', () => session.clearCache()],
    ['The main page did not load:', () => window.load(address)],
  ] as const
  for (const [complaint, step] of steps) {
    await step().catch((error: unknown) => {
      // A step also fails when the window closes meanwhile.
      if (!window.isDestroyed) log.error(complaint, error)
    })
  }
}

/** Keeps the application's title on the window, whatever title the page gives itself. */
function keepTitle(window: ShellWindow, title: string): void {
  window.on('title-updated', (event) => event.preventDefault())
  window.on('page-loaded', () => window.setTitle(title))
}

/** Lets the window show only the pages that `destinationOf` allows. The shell already refuses new windows. */
function keepOnOwnPages(shell: Shell, window: ShellWindow, operator: ReadonlySet<string>, log: Logger): void {
  window.on('will-navigate', (event, address) => {
    const destination = destinationOf(address, shell.pageOrigin, operator)
    if (destination !== 'window') event.preventDefault()
    if (destination !== 'browser') return
    shell.openExternal(address).catch((error: unknown) => {
      log.warn('The browser did not open:', error)
      window.send(IPCEvents.LINK_NOT_OPENED, address)
    })
  })
}

/** On macOS the page draws the title bar itself. */
function hideTitleBarInFullScreen(window: ShellWindow, log: Logger): void {
  const complain = (error: unknown) => log.warn('The title bar does not follow full screen:', error)
  let rule: Promise<string> | undefined
  window.on('enter-full-screen', () => {
    rule = window.insertCss('.mac-title-bar { display: none }')
    rule.catch(complain)
  })
  window.on('leave-full-screen', () => {
    rule?.then((key) => window.removeCss(key)).catch(complain)
    rule = undefined
  })
}

function offerToCloseWhenUnresponsive({ dialogs }: Shell, window: ShellWindow, log: Logger): void {
  let asking = false
  window.on('unresponsive', async () => {
    if (asking) return
    asking = true
    try {
      const choice = await dialogs.messageBox(window, {
        type: 'warning',
        message: i18n.t('UNRESPONSIVE_WINDOW'),
        detail: i18n.t('UNRESPONSIVE_WINDOW_MESSAGE'),
        buttons: [i18n.t('CLOSE_TOOLTIP_LABEL'), i18n.t('KEEP_WAITING')],
      })
      if (choice === 0) window.destroy()
    } catch (error) {
      log.error('The unresponsive window could not be reported:', error)
    } finally {
      asking = false
    }
  })
}

/** On a full disk neither settings nor licences can be kept. */
export async function warnOfFullDisk({ dialogs }: Shell, window: ShellWindow, log: Logger): Promise<void> {
  log.warn('The disk with the user data is full')
  await dialogs.messageBox(window, {
    type: 'warning',
    message: i18n.t('DISK_FULL'),
    detail: i18n.t('DISK_FULL_DETAIL'),
    buttons: [i18n.t('CLOSE_LABEL')],
  })
}
