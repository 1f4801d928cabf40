import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Dialogs, Installer, Shell, SystemKind, WindowOptions, WindowStateKeeper } from '../types'
import { ChromiumApp, type ApplicationOptions } from './ChromiumApp'
import { Browser } from './browser/Browser'
import { BrowserNotices } from './browser/BrowserNotices'
import { browserSwitches } from './browser/switches'
import { Components } from './Components'
import { createDialogs } from './dialogs'
import { createFolderIn, folderPlaces, listFolder } from './system/disks'
import { HeaderRules } from './window/HeaderRules'
import { createInstaller } from './system/installer'
import { ApplicationMenu } from './ApplicationMenu'
import { ChromiumMessages } from './ChromiumMessages'
import { notify } from './system/notify'
import { openExternal } from './system/open-external'
import { perform } from './operations'
import { setPermissions } from './browser/permissions'
import { PowerBlockers, PowerNotices } from './system/power'
import { prepareProfile, takeOverProfile } from './browser/profile'
import { passToUsersBrowser } from './system/users-browser'
import { ProxyScripts } from './proxy/ProxyScripts'
import { useProxyScript } from './proxy/use-script'
import {
  answerTo,
  APP_ORIGIN,
  unpack,
  type Answer,
  type FromSurface,
  type PageRequest,
  type SyncRequest,
} from './protocol'
import { runRole } from './roles'
import { ChromiumSession } from './ChromiumSession'
import { ChromiumWindow, type WindowHost } from './window/ChromiumWindow'
import { ICON } from './window/site'
import { createWindowState } from './window/window-state'

/** The browser's folder within the user's data. */
const PROFILE = 'browser'

/** The environment variable that simulates a machine with a network ("there") or without one ("none"). */
const NETWORK = 'CIRAVEL_NETWORK'

export interface ChromiumShellOptions extends ApplicationOptions {
  /** The text of the script that the shell puts into pages. */
  script: string
}

export class ChromiumShell implements Shell, WindowHost {
  readonly system: SystemKind
  readonly pageOrigin = APP_ORIGIN
  readonly folder: string
  readonly script: string
  readonly rules = new HeaderRules()
  readonly app: ChromiumApp
  readonly session: ChromiumSession
  readonly menu = new ApplicationMenu(() => this.showMenu())
  readonly dialogs: Dialogs = createDialogs(this)
  readonly power = new PowerNotices()
  readonly blockers: PowerBlockers
  readonly components: Components
  readonly hasNetwork: boolean | undefined
  readonly installer: Installer | undefined
  readonly messages = new ChromiumMessages()
  private readonly notices: BrowserNotices
  private readonly openWindows = new Set<ChromiumWindow>()
  private readonly boxes = new WeakSet<ChromiumWindow>()
  private nextWindowId = 1
  private running: Promise<Browser> | undefined
  private isEnding = false
  private profileFolder: string | undefined
  /** Where the profile lies unless `setPath` moves `userData` before the browser starts. */
  private readonly firstProfile: string
  private lastFailure = ''

  constructor(private readonly options: ChromiumShellOptions) {
    this.system = options.system
    this.folder = options.folder
    this.script = options.script
    this.app = new ChromiumApp(options, {
      start: () => this.browser(),
      closeWindows: () => this.closeWindows(),
      end: () => this.end(),
    })
    this.firstProfile = join(this.app.getPath('userData'), PROFILE)
    const onFailure = this.onFailure.bind(this)
    const scripts = new ProxyScripts(() => this.browser(), options.script, onFailure)
    this.session = new ChromiumSession(
      this.rules,
      {
        system: options.system,
        environment: options.environment,
        askScript: (address, target) => scripts.ask(address, target),
        onFailure,
      },
      async (address) => useProxyScript(await this.browser(), join(this.profile, 'Proxy Settings'), address),
      async () => this.windows().find((window) => window.page)?.page?.devTools,
    )
    this.notices = new BrowserNotices(
      () => this.browser(),
      () => join(this.profile, 'Notifications'),
      options.name,
    )
    this.blockers = new PowerBlockers(options.system, options.name, (error) =>
      this.onFailure('The machine may fall asleep:', error),
    )
    this.components = new Components(options.environment, options.argv)
    const network = options.environment[NETWORK]
    this.hasNetwork = network ? network !== 'none' : undefined
    this.installer = createInstaller(options.system, options.environment, this.app)
  }

  createWindow(options: WindowOptions): ChromiumWindow {
    const window = new ChromiumWindow(this.nextWindowId++, options, this)
    this.openWindows.add(window)
    // Work that is still running while the application ends must not leave a window open.
    if (this.isEnding) window.destroy()
    const parent = this.windows().find((each) => each === options.parent)
    if (parent) this.bindToParent(window, parent)
    return window
  }

  /** Closes the window with its parent. While a modal window is open, its parent takes no input. */
  private bindToParent(window: ChromiumWindow, parent: ChromiumWindow): void {
    const updateInput = () => parent.surface.setBlocked(this.modalOver(parent) !== undefined)
    const off = parent.on('closed', () => window.destroy())
    updateInput()
    // Otherwise the window would open below its parent, and the user could reach neither.
    if (parent.frame.isOnTop) window.setAlwaysOnTop(true)
    window.on('closed', () => {
      off()
      updateInput()
    })
  }

  private modalOver(parent: ChromiumWindow): ChromiumWindow | undefined {
    return this.windows().find(({ options }) => options.modal && options.parent === parent)
  }

  /** A window for a message box alone: it does not keep the application running. */
  createBoxWindow(options: WindowOptions): ChromiumWindow {
    const window = this.createWindow(options)
    this.boxes.add(window)
    return window
  }

  windows(): ChromiumWindow[] {
    return [...this.openWindows]
  }

  openExternal(address: string): Promise<void> {
    return openExternal(address, this.system, this.options.environment)
  }

  /** The browser, whose name and picture the user would see, speaks only where the system doesn't listen to others. */
  async notify({ page }: ChromiumWindow, title: string, body: string): Promise<void> {
    const { system, folder, options } = this
    const sender = { name: options.name, icon: join(folder, ICON), environment: options.environment }
    await notify(system, title, body, sender).catch(async () => page && this.notices.show(page, title, body))
  }

  windowState(defaults: { width: number; height: number }): WindowStateKeeper {
    const path = join(this.app.getPath('userData'), 'window-state.json')
    return createWindowState(path, defaults, (window, listener) => {
      const { frame } = window as ChromiumWindow
      frame.on('changed', listener)
    })
  }

  async versions(): Promise<{ shell: string; engine: string }> {
    const { connection } = await this.browser()
    const { product } = await connection.send('Browser.getVersion')
    return { shell: this.app.version, engine: product.split('/')[1] ?? product }
  }

  browser(): Promise<Browser> {
    this.running ??= this.startBrowser()
    return this.running
  }

  private async startBrowser(): Promise<Browser> {
    const { options, app } = this
    if (this.isEnding) throw new Error('The application is ending')
    const { browser: program, environment } = options
    if (!program)
      throw new Error('No browser: set CIRAVEL_BROWSER to the program of a Chromium-based browser')
    await takeOverProfile(this.profile, this.firstProfile).catch((error: unknown) => {
      this.onFailure('The browser keeps its data where that was:', error)
      this.profileFolder = this.firstProfile
    })
    // The application also has to open on a full disk, so that the user can delete films there.
    await prepareProfile(this.profile).catch((error: unknown) =>
      this.onFailure('The browser keeps its former settings:', error),
    )
    const browser = await Browser.start({
      program,
      name: options.name,
      profile: this.profile,
      switches: browserSwitches(options.argv),
      environment,
      ...(this.system === 'darwin' && { onStranger: (address) => this.passOn(address, program) }),
    })
    // Not awaited: the browser runs commands in order, so the permissions are set before any page needs them.
    void setPermissions(browser, (error) => this.onFailure('The browser does not take a setting:', error))
    browser.connection.on('Target.targetDestroyed', ({ targetId }) => this.windowOf(targetId)?.onGone())
    browser.connection.on('Target.targetCrashed', ({ targetId, status }) => {
      const window = this.windowOf(targetId)
      if (!window) return
      app.emit('page-process-gone', { id: window.id, address: window.address, killed: status === 'killed' })
    })
    void browser.ended.then((status) => {
      this.onFailure('All windows are gone with the browser, which ended with', status)
      this.running = undefined
      for (const window of this.windows()) window.onGone()
    })
    this.power.watch(this.system)
    return browser
  }

  private passOn(address: string, program: string): void {
    passToUsersBrowser(address, program, this.options.environment).catch((error: unknown) =>
      this.onFailure('The user’s browser does not open a link:', error),
    )
  }

  /** The browser's profile stays where `userData` was when the browser started, even when `setPath` moves that. */
  private get profile(): string {
    return (this.profileFolder ??= join(this.app.getPath('userData'), PROFILE))
  }

  private windowOf(targetId: string): ChromiumWindow | undefined {
    return this.windows().find(({ page }) => page?.targetId === targetId)
  }

  onPageRequest(window: ChromiumWindow, request: Exclude<PageRequest, { kind: 'title' }>): void {
    if (request.kind === 'message') {
      this.messages.receive(window, request.channel, unpack(request.args))
      return
    }
    void answerTo(() =>
      perform(this, window, { name: request.name, args: unpack(request.args), standingStill: false }),
    ).then((answer) => window.page?.toPage({ kind: 'answer', id: request.id, answer }))
  }

  answerSync(window: ChromiumWindow, request: SyncRequest): Promise<Answer> {
    const args = unpack(request.args)
    return answerTo(() =>
      request.kind === 'call'
        ? perform(this, window, { name: request.name, args, standingStill: true })
        : this.messages.answer(window, request.channel, args),
    )
  }

  onSurface(window: ChromiumWindow, message: FromSurface): void {
    if (message.kind === 'blocked-input') {
      this.modalOver(window)?.focus()
    } else if (message.kind === 'activate') {
      const item = this.menu.chosen(message.key)
      if (item?.role) runRole(item.role, this, window)
      item?.click?.()
    } else if (message.kind === 'call') {
      const [first, second] = message.args as [string, string]
      void answerTo(() => {
        switch (message.name) {
          case 'places':
            return folderPlaces(this.app.getPath('home'), this.app.getPath('videos'))
          case 'listFolder':
            return listFolder(first ?? this.app.getPath('home'))
          case 'createFolder':
            return createFolderIn(first, second)
        }
      }).then((answer) => window.page?.toSurface({ kind: 'answer', id: message.id, answer }))
    }
  }

  onSurfaceReady(window: ChromiumWindow): void {
    if (!window.options.menuBarHidden) window.surface.setMenu(this.menu.model())
  }

  onExternalLink(address: string): void {
    this.app.deliverLink(address)
  }

  /** Reports a failure, unless it repeats the last one, or the application's end has caused it. */
  onFailure(sentence: string, error: unknown): void {
    if (this.isEnding) return
    const failure = `${sentence} ${String(error)}`
    if (failure !== this.lastFailure) this.app.emit('failure', sentence, error)
    this.lastFailure = failure
  }

  onGone(window: ChromiumWindow): void {
    this.openWindows.delete(window)
  }

  onClosed(window: ChromiumWindow): void {
    if (this.boxes.has(window) || this.isEnding) return
    if (this.windows().every((each) => this.boxes.has(each))) this.app.emit('all-windows-closed')
  }

  private showMenu(): void {
    for (const window of this.openWindows) this.onSurfaceReady(window)
  }

  private async closeWindows(): Promise<void> {
    this.isEnding = true
    // Reads where the user has left the windows, but waits no longer than 500 ms for the browser's answer.
    const seen = Promise.allSettled(this.windows().map(({ frame }) => frame.look()))
    await Promise.race([seen, sleep(500, undefined, { ref: false })])
    for (const window of this.windows()) window.destroy()
  }

  private async end(): Promise<void> {
    this.isEnding = true
    this.power.stop()
    this.blockers.stopAll()
    await (await this.running?.catch(() => undefined))?.close()
  }
}
