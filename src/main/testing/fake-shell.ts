/** A desktop shell in memory: what the application asks of it is recorded, and a test plays the system and the pages. */
import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import type {
  AppNotices,
  Bounds,
  ComponentStatus,
  Copyable,
  Installer,
  Menu,
  MenuItem,
  MenuItemTemplate,
  MessageBoxOptions,
  Notifier,
  PathName,
  Shell,
  ShellApp,
  ShellWindow,
  SystemKind,
  Unsubscribe,
  WindowNotices,
  WindowOptions,
} from '@/shell/types'

/**
 * Listeners run synchronously inside `emit`, so a test can check their effect on the next line.
 */
export class FakeNotifier<
  Notices extends { [Name in keyof Notices]: unknown[] },
> implements Notifier<Notices> {
  private readonly events = new EventEmitter()

  on<Name extends keyof Notices>(name: Name, listener: (...args: Notices[Name]) => void): Unsubscribe {
    this.events.on(String(name), listener as (...args: unknown[]) => void)
    return () => this.events.off(String(name), listener as (...args: unknown[]) => void)
  }

  once<Name extends keyof Notices>(name: Name, listener: (...args: Notices[Name]) => void): Unsubscribe {
    // Unsubscribes before the listener runs, so a listener that causes the same notice again is
    // not called a second time.
    const off = this.on(name, (...args) => {
      off()
      listener(...args)
    })
    return off
  }

  emit<Name extends keyof Notices>(name: Name, ...args: Notices[Name]): void {
    this.events.emit(String(name), ...args)
  }

  /** Emits a notice that listeners can refuse, and tells whether one has. */
  refuses<Name extends keyof Notices>(name: Name, ...rest: unknown[]): boolean {
    let refused = false
    // The answer is read as soon as `emit` returns: a listener that calls `preventDefault` after
    // an await comes too late. Without listeners nothing is refused.
    const event = { preventDefault: () => (refused = true) }
    this.emit(name, ...([event, ...rest] as Notices[Name]))
    return refused
  }
}

/**
 * A window that is only state: calls change fields or add to `sent`, and those that matter to the
 * application emit the notices it listens for. It reaches back into its shell for load failures,
 * the focus and the windows that are left.
 */
export class FakeWindow extends FakeNotifier<WindowNotices> implements ShellWindow {
  address = ''
  isDestroyed = false
  visible: boolean
  title: string
  readonly sent: [channel: string, ...args: Copyable[]][] = []
  readonly styles = new Map<string, string>()
  private fullScreen = false
  private minimized = false

  constructor(
    readonly id: number,
    readonly options: WindowOptions,
    private readonly shell: FakeShell,
  ) {
    super()
    this.visible = options.show ?? true
    this.title = options.title ?? ''
  }

  /** Resolves at once, or rejects as `loadFailures` says. The test itself emits `page-loaded`. */
  load(address: string): Promise<void> {
    const failure = this.shell.loadFailures[address]
    if (failure) return Promise.reject(failure)
    this.address = address.startsWith('/') ? this.shell.pageOrigin + address : address
    return Promise.resolve()
  }
  show = () => void (this.visible = true)
  whenDrawn = (): Promise<void> => Promise.resolve()
  hide = () => void (this.visible = false)
  isVisible = () => this.visible
  focus = () => void (this.shell.focused = this)
  close(): void {
    // Listeners of `close` can keep the window open; `destroy` does not ask them.
    if (this.isDestroyed || this.refuses('close')) return
    this.destroy()
  }
  destroy(): void {
    if (this.isDestroyed) return
    // Set before the notices go out, so a listener that closes the window again does nothing, and
    // `windows()` no longer counts it. A `closed` listener that opens another window thereby
    // prevents `all-windows-closed`.
    this.isDestroyed = true
    this.emit('closed')
    if (this.shell.windows().length === 0) this.shell.app.emit('all-windows-closed')
  }
  restore = () => void (this.minimized = false)
  minimize = () => void (this.minimized = true)
  isMinimized = () => this.minimized
  isMaximized = () => false
  maximize = () => undefined
  unmaximize = () => undefined
  isFullScreen = () => this.fullScreen
  setFullScreen(on: boolean): void {
    this.fullScreen = on
    // The notice goes out on each call, even when the mode stays the same.
    this.emit(on ? 'enter-full-screen' : 'leave-full-screen')
  }
  setAlwaysOnTop = () => undefined
  setMenuBarVisible = () => undefined
  setTitle = (title: string) => void (this.title = title)
  getBounds = (): Bounds => ({ x: 0, y: 0, width: 0, height: 0 })
  setSize = () => undefined
  getContentSize = () => ({ width: 0, height: 0 })
  setContentSize = () => undefined
  setMinimumSize = () => undefined
  isSizeForKeeps = true
  openDevTools = () => undefined
  send = (channel: string, ...args: Copyable[]) => void this.sent.push([channel, ...args])
  async insertCss(rule: string): Promise<string> {
    const key = `rule-${this.styles.size}`
    this.styles.set(key, rule)
    return key
  }
  removeCss = async (key: string) => void this.styles.delete(key)

  /** The arguments of each message on a channel. */
  received(channel: string): Copyable[][] {
    // Drops the channel from each entry: after sending "a" with 1 and 2, then "b" with 3, the
    // messages received on "a" are [[1, 2]].
    return this.sent.filter(([name]) => name === channel).map(([, ...args]) => args)
  }
}

class FakeApp extends FakeNotifier<AppNotices> implements ShellApp {
  readonly name = 'Ciravel'
  readonly version = '4.4.0'
  argv: string[] = []
  /**
   * True makes this the first instance, false means that another one runs, and 'refused' makes the
   * request itself fail, as with a folder that cannot be used.
   */
  lock: boolean | 'refused' = true
  scheme = ''
  /** How the application ended: with a status, or by quitting. */
  ended: number | 'quit' | undefined
  get isEnding(): boolean {
    // Compared with undefined because an exit with status 0 is an ending too.
    return this.ended !== undefined
  }
  private readonly paths: Record<PathName, string>

  constructor(folder: string) {
    super()
    // Only names are joined here; no folder is created. `appData` lies one level down in "data",
    // so that a folder "Local" can stand beside it.
    this.paths = {
      home: join(folder, 'home'),
      appData: join(folder, 'data', 'Roaming'),
      userData: join(folder, 'data', 'Roaming', 'Ciravel'),
      videos: join(folder, 'videos'),
      app: join(folder, 'app'),
    }
  }
  requestSingleInstanceLock = async () => {
    if (this.lock === 'refused') throw new Error('EACCES')
    return this.lock
  }
  whenReady = async () => undefined
  quit(): void {
    // Set before the notice, so listeners of `will-quit` already see `isEnding` as true.
    this.ended = 'quit'
    this.emit('will-quit')
  }
  /**
   * Keeps an ending that is already recorded: after `exit(1)`, a later `exit(0)` still leaves 1,
   * and after `quit` it stays 'quit'.
   */
  exit = (status: number) => void (this.ended ??= status)
  relaunch = () => undefined
  getPath = (name: PathName) => this.paths[name]
  setPath = (name: PathName, path: string) => void (this.paths[name] = path)
  async setAsDefaultProtocolClient(scheme: string): Promise<boolean> {
    this.scheme = scheme
    return true
  }
  setUserModelId = () => undefined
}

class FakeMenu implements Menu {
  readonly items: MenuItem[]
  /**
   * Filled while the constructor converts the template, because the finished items carry no click
   * handler.
   */
  private readonly clicks = new Map<string, () => void>()

  constructor(readonly template: MenuItemTemplate[]) {
    this.items = template.map((item) => this.toItem(item))
  }
  findItem = (id: string) => this.all(this.items).find((item) => item.id === id)
  /**
   * Runs the handler whether or not the item is enabled; an unknown id, or an item without a
   * handler, does nothing.
   */
  choose = (id: string) => this.clicks.get(id)?.()

  /**
   * Flattens the tree with each item ahead of its submenu, so `findItem` reaches nested items and
   * takes the first of several with the same id.
   */
  private all = (items: MenuItem[]): MenuItem[] => items.flatMap((item) => [item, ...this.all(item.items)])
  private toItem({
    id,
    label = '',
    enabled = true,
    checked = false,
    submenu = [],
    click,
  }: MenuItemTemplate): MenuItem {
    if (id && click) this.clicks.set(id, click)
    return { id, label, enabled, checked, items: submenu.map((item) => this.toItem(item)) }
  }
}

/**
 * Ties the fakes together: tests set the plain fields to decide what the system answers, and read
 * the others to see what the application did. Most answers are read at the time of the call, so a
 * test can change them between two steps.
 */
export class FakeShell implements Shell {
  readonly app: FakeApp
  readonly power = new FakeNotifier<{ suspend: []; resume: [] }>()
  /**
   * Destroyed windows stay in the list, so a test can still look at them; `windows()` leaves them
   * out.
   */
  readonly opened: FakeWindow[] = []
  /** By the address that the application asks for. */
  readonly loadFailures: Record<string, Error> = {}
  readonly browserAddresses: string[] = []
  /**
   * In the order shown: a message box is kept as its options, an error box as its text without the
   * title.
   */
  readonly boxes: (MessageBoxOptions | string)[] = []
  focused: FakeWindow | undefined
  installedMenu: FakeMenu | undefined

  /** The answer of every message box. */
  chosenButton = 0
  proxy = 'DIRECT'
  readonly pageOrigin = 'https://app.test'
  proxyScript: string | undefined
  widevine: ComponentStatus | undefined = { name: 'Widevine', status: 'ready', version: '4.10.2' }
  componentsReady: Promise<void> = Promise.resolve()
  componentUpdates = true
  installer: Installer | undefined
  /**
   * The whole argument list of the latest registration, so a test can call the listener with a
   * request of its own.
   */
  rewrite: Parameters<Shell['session']['onBeforeSendHeaders']> | undefined

  private readonly listeners = new Map<string, (sender: ShellWindow, ...args: unknown[]) => unknown>()

  constructor(
    folder: string,
    readonly system: SystemKind = 'linux',
  ) {
    this.app = new FakeApp(folder)
  }

  createWindow(options: WindowOptions): FakeWindow {
    // The list never shrinks, so the ids count up from 1 and are not used again after a window
    // closes.
    const window = new FakeWindow(this.opened.length + 1, options, this)
    this.opened.push(window)
    return window
  }
  windows = () => this.opened.filter((window) => !window.isDestroyed)
  openExternal = async (address: string) => void this.browserAddresses.push(address)
  windowState = (defaults: { width: number; height: number }) => ({ ...defaults, manage: () => undefined })

  readonly session: Shell['session'] = {
    onBeforeSendHeaders: (...rewrite) => void (this.rewrite = rewrite),
    resolveProxy: async () => this.proxy,
    setProxyScript: async (address) => void (this.proxyScript = address),
    clearCache: async () => undefined,
    flushCookies: async () => undefined,
    removeCookies: async () => undefined,
  }

  readonly messages: Shell['messages'] = {
    on: (channel, listener) => this.listen(channel, listener),
    handleSync: (channel, answer) => this.listen(channel, answer),
  }

  readonly menu: Shell['menu'] = {
    // Each template makes a new menu, so a menu fetched earlier does not show later changes.
    setApplicationMenu: (template) => (this.installedMenu = new FakeMenu(template)),
    getApplicationMenu: () => this.installedMenu,
  }

  readonly dialogs: Shell['dialogs'] = {
    messageBox: async (_window, options) => {
      this.boxes.push(options)
      return this.chosenButton
    },
    errorBox: async (_title, text) => void this.boxes.push(text),
    chooseFolder: async () => undefined,
  }

  readonly components: Shell['components'] = {
    // Read at the call: a test that wants the components late or failing has to replace the
    // promise before the application asks.
    whenReady: () => this.componentsReady,
    status: () => ({ widevine: this.widevine }),
    setUpdatesEnabled: (enabled) => void (this.componentUpdates = enabled),
  }

  /** A page sends a message, or asks and gets the answer. */
  fromPage(channel: string, ...args: unknown[]): unknown {
    // The message comes from the window opened last among those still open. Without a window, or
    // without a listener on the channel, the answer is undefined.
    const sender = this.windows().at(-1)
    return sender && this.listeners.get(channel)?.(sender, ...args)
  }

  private listen(
    channel: string,
    listener: (sender: ShellWindow, ...args: unknown[]) => unknown,
  ): Unsubscribe {
    // One listener for each channel, shared by `on` and `handleSync`: a later registration takes
    // the place of the earlier one.
    this.listeners.set(channel, listener)
    return () => this.listeners.delete(channel)
  }
}
