/*
 * Runs the application in the main process, from the splash screen to the last clean-up. The
 * constructor registers the listeners for pages and shell; `onReady` then goes step by step
 * through components, waiting update, download engine and menu to the main window. `HandOver`
 * decides when that window is shown and when its page gets the start time and a link. The object
 * `facts` is shared with the page listener and is therefore changed in place, not replaced.
 * `mainWindow` comes and goes, so messages and commands allow for its absence.
 */
import type { Configuration } from '@/configuration'
import { IPCEvents, type SendToWindow } from '@/ipcevents'
import type { Logger } from '@/log'
import type { Copyable, Shell, ShellWindow } from '@/shell/types'
import type { DownloadBackEnd } from './download-back-end'
import { engineSettings } from './engine-settings'
import { HandOver } from './HandOver'
import { listenToPages, type PageCommands, type PageFacts } from './IpcMainListener'
import { findLink } from './links'
import type { LogFile } from './LogFile'
import { createMainWindow, loadMainPage, warnOfFullDisk } from './main-window'
import { menuTemplate } from './menu'
import { rewritePortalRequests } from './session'
import { SignOnWindow } from './SignOnWindow'
import { SplashScreen } from './SplashScreen'
import { identifyInstallation } from './storage/installation'
import type { Store } from './storage/Store'
import { Updater } from './updates/Updater'
import { checkWidevineReady } from './widevine'

export type Pages = { main: string; splash: string }

/** What `start` hands to the application. */
export type Outfit = {
  shell: Shell
  logFile: LogFile
  store: Store
  config: Configuration
  startedAt: Date
  pages: Pages
  downloadBackEnd: DownloadBackEnd
  /** The disk with the user's data had no room left at the start. */
  isDiskFull: boolean
}

/** The application in the main process: brings its windows up, and does what menu, messages and system ask for. */
export class MainApplication implements PageCommands {
  private readonly shell: Shell
  private readonly config: Configuration
  private readonly log: Logger
  private readonly splash: SplashScreen
  private readonly signOn: SignOnWindow
  private readonly handOver: HandOver
  private readonly updater: Updater
  private readonly facts: PageFacts
  private mainWindow: ShellWindow | undefined
  /**
   * Set late in the start: before that, `activate` must not create a window, and quitting has no
   * engine to stop.
   */
  private backEndRuns = false

  constructor(private readonly outfit: Outfit) {
    const { shell, logFile, config, store } = outfit
    const log = logFile.logger
    this.shell = shell
    this.config = config
    this.log = log
    this.splash = new SplashScreen(shell, log)
    this.signOn = new SignOnWindow(shell, log)
    // `send` can be passed on before any window exists: it is an arrow function made before this
    // body runs, and it looks up the main window at each call.
    this.handOver = new HandOver(this.splash, this.send, outfit.startedAt, log)
    if (outfit.isDiskFull) this.handOver.once('ready', (window) => warnOfFullDisk(shell, window, log))
    this.updater = new Updater(shell, config.APP, this.send, log)
    this.facts = {
      config,
      isWNXFreezed: store.get('isWNXFreezed'),
      widevine: { ready: false, updated: false },
    }
    // Before any window opens: the splash page already asks for the configuration.
    listenToPages(shell, logFile, { application: this, updater: this.updater, facts: this.facts })
    this.followShell()
  }

  /**
   * Without a main window the message is dropped, not kept; the start time and an early link
   * therefore wait in `HandOver`.
   */
  private readonly send: SendToWindow = (channel, ...args) =>
    this.mainWindow?.send(channel, ...(args as Copyable[]))

  async onReady(): Promise<void> {
    const shell = this.shell
    const { pages, store } = this.outfit
    this.log.info('Application is ready to start')
    // Not awaited yet, so that the components can be set meanwhile. The fallback timer starts as
    // soon as the splash page has loaded.
    const splashed = this.splash.open(pages.splash, () => this.handOver.startFallback())

    if (this.facts.isWNXFreezed) shell.components.setUpdatesEnabled(false)
    // Made at the same time, the main window would slow down the splash screen.
    await Promise.all([splashed, shell.components.whenReady()])
    // The application may have begun to quit during the wait; nothing more may be started then.
    if (shell.app.isEnding) return
    // No update when this start is to open a link: the new version would not get it.
    const isFree = !this.facts.isWNXFreezed && !findLink(shell.app.argv, this.config.APP.SCHEME)
    // `true` ends the start here, without engine, menu or main window.
    if (isFree && (await this.updater.installWaiting())) return
    this.facts.widevine = checkWidevineReady(shell.components, store, this.log)

    this.startDownloadBackEnd()
    // Awaited before the window is created below, so that its page finds the installation's data
    // at its first question. `Object.assign` keeps the object that the page listener holds.
    Object.assign(this.facts, await identifyInstallation(shell, this.config, this.log))
    // Registered once here rather than in `createWindow`, which can run again and would double the
    // messages.
    shell.power.on('suspend', () => this.send(IPCEvents.POWER_SUSPEND))
    shell.power.on('resume', () => this.send(IPCEvents.POWER_RESUME))
    this.installMenu()
    this.createWindow()
  }

  private installMenu(): void {
    const { menu, system } = this.shell
    const template = menuTemplate(system, {
      send: this.send,
      checkForUpdate: () => this.updater.check(true),
      enterFullScreen: () => this.mainWindow?.setFullScreen(true),
    })
    const updateItem = menu.setApplicationMenu(template).findItem('update')
    if (updateItem) updateItem.enabled = !this.updater.disabled
  }

  private createWindow(): void {
    const window = createMainWindow(this.shell, this.config, this.log)
    this.mainWindow = window
    // Comes before the page is loaded below, or its 'page-loaded' could be missed. It also resets
    // the hand-over, so that a window created after `activate` is shown in its turn.
    this.handOver.expectWindow(window)
    window.on('closed', () => (this.mainWindow = undefined))

    rewritePortalRequests(this.shell.session, this.config, () => this.facts.widevine.version)
    if (this.facts.isWNXFreezed) {
      this.log.info('WNX is freezed, all update will be disabled')
      this.disableUpdates()
    }
    void loadMainPage(this.shell, window, this.outfit.pages.main, this.log)
  }

  /** Percent of the launch. */
  onLaunchProgress(percent: number): void {
    this.splash.progress(percent)
  }

  /** The main page has drawn its first screen. */
  onAppReady(): void {
    // The progress is complete before the windows change: `pageReady` still waits until the splash
    // window has been seen for 500 milliseconds. After 200 it waits 300 more, after 600 not at
    // all.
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

  closeAuthWindow(): void {
    this.signOn.close()
  }

  freezeWNX(freeze: boolean): void {
    const { store } = this.outfit
    // The key is deleted instead of set to false, as the frozen mode is stored only as `true` or
    // not at all.
    if (freeze) store.set('isWNXFreezed', true)
    else store.delete('isWNXFreezed')
    this.facts.isWNXFreezed = freeze || undefined
  }

  enableUpdates(): void {
    // A page cannot switch updates on again while the installation is frozen.
    if (this.facts.isWNXFreezed) return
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

  private followShell(): void {
    const { app } = this.shell
    app.on('second-start', (argv) => {
      this.comeForward()
      this.log.info('[second-instance]', argv)
      this.openLink(argv)
    })
    app.on('open-url', (event, address) => {
      event.preventDefault()
      this.openLink([address])
    })
    app.on('all-windows-closed', () => app.quit())
    app.on('will-quit', () => this.onWillQuit())
    app.on('activate', () => {
      // Until the engine runs, `onReady` is still on its way to creating the window itself.
      if (this.backEndRuns && !this.mainWindow) this.createWindow()
    })
    app.on('page-process-gone', ({ id, address, killed }) => {
      this.log.error(`webContents ${id} crashed: ${address} (killed=${killed})`)
      app.exit(1)
    })
  }

  /** Brings the windows to the front. Before the hand-over there is only the splash window, which stays as it is. */
  private comeForward(): void {
    if (!this.mainWindow?.isVisible()) return
    if (this.mainWindow.isMinimized()) this.mainWindow.restore()
    this.mainWindow.focus()
    // Comes last, so that an open sign-on window gets the focus: it blocks the main window.
    this.signOn.focus()
  }

  private startDownloadBackEnd(): void {
    const settings = engineSettings(this.shell.app.getPath('userData'), this.config.HARBEX)
    this.log.info('Harbex folder is :', settings.appDir)
    this.outfit.downloadBackEnd.start(settings)
    this.backEndRuns = true
  }

  private onWillQuit(): void {
    this.send(IPCEvents.APP_CLOSE)
    this.handOver.stop()
    // Not awaited; the second function takes a failure, which would otherwise be an unhandled
    // rejection.
    this.shell.session.flushCookies().then(
      () => this.log.info('cookies flush'),
      (error: unknown) => this.log.warn('The cookies were not flushed:', error),
    )
    if (this.backEndRuns) this.outfit.downloadBackEnd.stop()
  }
}
