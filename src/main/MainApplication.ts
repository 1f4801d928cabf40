import type { Configuration } from '@/configuration'
import { AuthentState } from '@/constants'
import { IPCEvents, type MainToWindow } from '@/ipcevents'
import type { Logger } from '@/log'
import type { Copyable, Shell, ShellWindow } from '@/shell/types'
import { engineSettings, type DownloadBackEnd } from './download-back-end'
import { HandOver } from './hand-over'
import { listenToPages } from './IpcMainListener'
import { findLink } from './links'
import type { LogFile } from './log-file'
import { createMainWindow, loadMainPage } from './main-window'
import { menuTemplate } from './menu'
import { rewritePortalRequests } from './session'
import { SignOnWindow } from './sign-on-window'
import { SplashScreen } from './splash-screen'
import { identifyInstallation } from './storage/installation'
import type { Store } from './storage/Store'
import type { Updater } from './updater'
import { checkWidevineReady, type WidevineState } from './widevine'

export type Pages = { main: string; splash: string }

/** What the start-up has made ready, and the parts that come from elsewhere. */
export type Outfit = {
  shell: Shell
  logFile: LogFile
  store: Store
  config: Configuration
  startedAt: Date
  pages: Pages
  downloadBackEnd: DownloadBackEnd
  createUpdater: (application: MainApplication) => Updater
}

/** The application in the main process: what its windows, menu, messages and updater share. */
export class MainApplication {
  readonly shell: Shell
  readonly logFile: LogFile
  readonly log: Logger
  readonly config: Configuration
  readonly startedAt: Date
  readonly updater: Updater
  readonly splash: SplashScreen
  readonly signOn: SignOnWindow
  readonly handOver = new HandOver(this)

  mainWindow: ShellWindow | undefined
  /** As the window reports them. */
  authenticationState: AuthentState = AuthentState.Disconnected
  networkOnLine = true
  maintenanceMode = false

  /** Frozen mode, which takes effect at the next start. */
  isWNXFreezed: true | undefined
  widevine: WidevineState = { ready: false, updated: false }
  /** Identifies this installation; known from the first main window on. */
  jexId: string | undefined
  /** Whether the previous product generation left videos; no value when it is not installed. */
  jexV1Videos: boolean | undefined

  #backEndRuns = false

  constructor(private readonly outfit: Outfit) {
    const { shell, logFile, config, store, startedAt } = outfit
    this.shell = shell
    this.logFile = logFile
    this.log = logFile.logger
    this.config = config
    this.startedAt = startedAt
    this.isWNXFreezed = store.get('isWNXFreezed')
    this.splash = new SplashScreen(shell, this.log)
    this.signOn = new SignOnWindow(shell, this.log)
    this.updater = outfit.createUpdater(this)
    // The splash page already asks for the configuration.
    listenToPages(this)
    this.#followShell()
  }

  /** Dropped while there is no main window. */
  send<Channel extends keyof MainToWindow>(channel: Channel, ...args: MainToWindow[Channel]): void {
    this.mainWindow?.send(channel, ...(args as Copyable[]))
  }

  async onReady(): Promise<void> {
    const { shell, log, outfit } = this
    log.info('Application is ready to start')
    this.splash.open(outfit.pages.splash, () => this.handOver.startFallback())

    if (this.isWNXFreezed) shell.components.setUpdatesEnabled(false)
    await shell.components.whenReady()
    this.widevine = checkWidevineReady(shell.components, outfit.store, log)

    this.#startDownloadBackEnd()
    Object.assign(this, identifyInstallation(shell, this.config, log))
    shell.power.on('suspend', () => this.send(IPCEvents.POWER_SUSPEND))
    shell.power.on('resume', () => this.send(IPCEvents.POWER_RESUME))
    const menu = shell.menu.setApplicationMenu(menuTemplate(shell.system, this))
    const updateItem = menu.findItem('update')
    if (updateItem) updateItem.enabled = !this.updater.disabled
    this.createWindow()
  }

  createWindow(): void {
    const window = createMainWindow(this)
    this.mainWindow = window
    this.handOver.expectWindow()
    window.on('page-loaded', () => this.handOver.pageLoaded())
    window.on('closed', () => (this.mainWindow = undefined))

    rewritePortalRequests(this.shell.session, this.config, () => this.widevine.version)
    if (this.isWNXFreezed) {
      this.log.info('WNX is freezed, all update will be disabled')
      this.disableUpdates()
    }
    void loadMainPage(this, window, this.outfit.pages.main)
  }

  /** Percent of the launch. */
  onLaunchProgress(percent: number): void {
    this.splash.progress(percent)
  }

  /** The window's first screen stands. */
  onAppReady(): void {
    this.onLaunchProgress(100)
    this.handOver.pageReady()
  }

  onToggleFullscreen(): void {
    this.mainWindow?.setFullScreen(!this.mainWindow.isFullScreen())
  }

  async createAuthWindow(changeAccount = false): Promise<void> {
    this.log.debug('createAuthWindow', changeAccount)
    if (!this.mainWindow) return
    // The address is taken as it stands: its query must not be encoded anew.
    const address = (this.config.QUORIX?.SDK_URL ?? '') + (changeAccount ? '&redirect=false' : '')
    await this.signOn.open(this.mainWindow, address)
  }

  freezeWNX(freeze: boolean): void {
    const { store } = this.outfit
    if (freeze) store.set('isWNXFreezed', true)
    else store.delete('isWNXFreezed')
    this.isWNXFreezed = freeze || undefined
  }

  enableUpdates(): void {
    if (this.isWNXFreezed) return
    this.updater.enableUpdate()
    this.shell.components.setUpdatesEnabled(true)
  }

  disableUpdates(): void {
    this.updater.disableUpdate()
    this.shell.components.setUpdatesEnabled(false)
  }

  /** Hands the first link of the application's scheme, if there is one, to the window. */
  openLink(argv: readonly string[]): void {
    const link = findLink(argv, this.config.APP.SCHEME)
    if (link === undefined) return
    this.log.info('Deep linking url: ', link)
    this.handOver.openLink(link)
  }

  #followShell(): void {
    const { shell, log } = this
    const { app } = shell
    app.on('second-start', (argv) => {
      // Until the hand-over the splash window stands for the application.
      if (this.mainWindow?.isVisible()) {
        if (this.mainWindow.isMinimized()) this.mainWindow.restore()
        this.mainWindow.focus()
      }
      log.info('[second-instance]', argv)
      this.openLink(argv)
    })
    app.on('open-url', (event, address) => {
      event.preventDefault()
      this.openLink([address])
    })
    app.on('all-windows-closed', () => app.quit())
    app.on('will-quit', () => this.#onWillQuit())
    app.on('activate', () => {
      if (this.#backEndRuns && !this.mainWindow) this.createWindow()
    })
    app.on('page-process-gone', ({ id, address, killed }) => {
      log.error(`webContents ${id} crashed: ${address} (killed=${killed})`)
      app.exit(1)
    })
  }

  #startDownloadBackEnd(): void {
    const settings = engineSettings(this.shell.app.getPath('userData'), this.config.HARBEX)
    this.log.info('Harbex folder is :', settings.appDir)
    this.outfit.downloadBackEnd.start(settings)
    this.#backEndRuns = true
  }

  #onWillQuit(): void {
    this.send(IPCEvents.APP_CLOSE)
    this.handOver.stop()
    this.shell.session.flushCookies().then(
      () => this.log.info('cookies flush'),
      (error: unknown) => this.log.warn('The cookies were not flushed:', error),
    )
    if (this.#backEndRuns) this.outfit.downloadBackEnd.stop()
  }
}
