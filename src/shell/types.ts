/**
 * What a desktop shell offers the application. The main process receives a `Shell` and never names the
 * browser behind it; another shell is another folder beside `chromium`.
 *
 * Everything under `Shell` lives in the main process. `PageShell` is the small part of it that the pages of the
 * application's own origin find as `window.shell`; pages of any other origin find nothing.
 */

/** Values that survive the way between a page and the main process: what JSON can carry, and `undefined`. */
export type Copyable = string | number | boolean | null | undefined | Copyable[] | { [key: string]: Copyable }

/** Ends the subscription. */
export type Unsubscribe = () => void

/** Typed notices: `on(name, listener)` with the arguments that the table `Notices` gives for the name. */
export interface Notifier<Notices extends { [Name in keyof Notices]: unknown[] }> {
  on<Name extends keyof Notices>(name: Name, listener: (...args: Notices[Name]) => void): Unsubscribe
  once<Name extends keyof Notices>(name: Name, listener: (...args: Notices[Name]) => void): Unsubscribe
}

/** A notice whose default behaviour the listener can refuse. */
export interface Preventable {
  preventDefault(): void
}

export type SystemKind = 'darwin' | 'win32' | 'linux'

export interface Shell {
  readonly system: SystemKind
  /** The origin of the application's own pages. */
  readonly pageOrigin: string
  readonly app: ShellApp
  readonly session: BrowsingSession
  readonly messages: PageMessages
  readonly menu: MenuHost
  readonly dialogs: Dialogs
  readonly power: Notifier<{ suspend: []; resume: [] }>
  readonly components: DecryptionComponents
  /** Nothing on systems whose applications do not update themselves. */
  readonly installer: Installer | undefined
  createWindow(options: WindowOptions): ShellWindow
  /** The open windows, oldest first. */
  windows(): ShellWindow[]
  /** Opens an address in the system's own browser; rejects when the system refuses. */
  openExternal(address: string): Promise<void>
  /** A keeper that remembers a window's place and size between runs. */
  windowState(defaults: { width: number; height: number }): WindowStateKeeper
}

/**
 * `app` is the folder of the main script, with the pages and documents shipped beside it; `appData` the user's
 * folder for the data of all applications; `userData` and `videos` can be set while running.
 */
export type PathName = 'home' | 'appData' | 'userData' | 'videos' | 'app'

export interface ShellApp extends Notifier<AppNotices> {
  /** From the package manifest: `productName` and `version`. */
  readonly name: string
  readonly version: string
  /** The arguments of this start, without the program and the script. */
  readonly argv: readonly string[]
  /** `quit`, `exit` or `relaunch` was called: whatever is still starting has to stop. */
  readonly isEnding: boolean
  /** False when another instance runs: it then gets this start's arguments as `second-start`. */
  requestSingleInstanceLock(): Promise<boolean>
  /** Resolves when windows can be made. */
  whenReady(): Promise<void>
  /** Closes the windows, gives `will-quit` and ends. */
  quit(): void
  /** Ends at once, without notices; nothing that this process started is left behind. */
  exit(status: number): void
  /** Ends at once and starts the application again. */
  relaunch(): void
  getPath(name: PathName): string
  setPath(name: 'userData' | 'videos', path: string): void
  /** Makes this application the system's handler of a link scheme, given without colon. */
  setAsDefaultProtocolClient(scheme: string): Promise<boolean>
  /** The identity under which Windows groups windows and notifications; nothing elsewhere. */
  setUserModelId(id: string): void
}

export type AppNotices = {
  'second-start': [argv: string[]]
  'open-url': [event: Preventable, address: string]
  'all-windows-closed': []
  'will-quit': []
  activate: []
  /** A page's process ended although its window was not being closed. */
  'page-process-gone': [page: { id: number; address: string; killed: boolean }]
  /** Something that no caller waits for has failed in an open window. The error completes the sentence. */
  failure: [sentence: string, error: unknown]
}

/** A shell follows the wishes about frame, title bar and buttons as far as its windows can. */
export interface WindowOptions {
  /** The window appears with its first page, unless this is false. */
  show?: boolean
  width?: number
  height?: number
  x?: number
  y?: number
  minWidth?: number
  minHeight?: number
  center?: boolean
  title?: string
  titleBar?: 'system' | 'hidden' | 'buttons-on-hover'
  frame?: boolean
  resizable?: boolean
  maximizable?: boolean
  minimizable?: boolean
  fullscreenable?: boolean
  movable?: boolean
  alwaysOnTop?: boolean
  backgroundColor?: string
  parent?: ShellWindow
  modal?: boolean
  /** The menu bar is not drawn in this window. */
  menuBarHidden?: boolean
  /** Pages of the application's own origin in this window get `window.shell`. */
  pageShell?: boolean
}

export interface Bounds {
  x: number
  y: number
  width: number
  height: number
}

export interface ShellWindow extends Notifier<WindowNotices> {
  /** Never given twice in a run. */
  readonly id: number
  /** The address of the page that the window shows. */
  readonly address: string
  readonly isDestroyed: boolean
  /**
   * Shows a page. A path such as `/index.html` is one of the application's own pages; anything else is a whole
   * address. Rejects when the page cannot be loaded, with `code` "ERR_ABORTED" when it was only overtaken by
   * another navigation or by the window's end.
   */
  load(address: string): Promise<void>
  show(): void
  /** Resolves when the page is drawn where the user sees it, or after a second. */
  whenDrawn(): Promise<void>
  hide(): void
  isVisible(): boolean
  focus(): void
  /** Asks the page first; `destroy` does not. */
  close(): void
  destroy(): void
  restore(): void
  isMinimized(): boolean
  isMaximized(): boolean
  maximize(): void
  unmaximize(): void
  isFullScreen(): boolean
  setFullScreen(on: boolean): void
  setAlwaysOnTop(on: boolean): void
  setMenuBarVisible(visible: boolean): void
  setTitle(title: string): void
  getBounds(): Bounds
  setSize(width: number, height: number): void
  getContentSize(): { width: number; height: number }
  setContentSize(width: number, height: number): void
  setMinimumSize(width: number, height: number): void
  /**
   * Whether the next start restores the window's present size. Set it to false for a passing size, such as a film's. It
   * is also false for a window that a small screen has cut short.
   */
  isSizeForKeeps: boolean
  openDevTools(): void
  /** A message to the page; dropped when the window is gone. */
  send(channel: string, ...args: Copyable[]): void
  /** Adds a style rule to the page and gives the key that removes it. */
  insertCss(rule: string): Promise<string>
  removeCss(key: string): Promise<void>
}

export type WindowNotices = {
  /**
   * The window is about to close. Listeners can refuse that when the application has called `close`, not when the user
   * closes the window.
   */
  close: [event: Preventable]
  closed: []
  'ready-to-show': []
  'page-loaded': []
  'title-updated': [event: Preventable, title: string]
  'enter-full-screen': []
  'leave-full-screen': []
  /** The page itself wants to go to another address. */
  'will-navigate': [event: Preventable, address: string]
  /** The page itself wants a new window. None is opened: the listener decides what to do with the address. */
  'window-requested': [address: string]
  unresponsive: []
  'key-down': [key: { code: string }]
}

export interface WindowStateKeeper
  extends Partial<Pick<Bounds, 'x' | 'y'>>, Pick<Bounds, 'width' | 'height'> {
  /** Records the window's place and size from now on. Full screen is not restored. */
  manage(window: ShellWindow): void
}

/** One session for all windows: cookies, cache, proxy and the rewriting of headers apply to each of them. */
export interface BrowsingSession {
  /**
   * Called before a request leaves whose address matches one of the patterns ("https://*.example.org/*"), with
   * its headers; the headers that it returns are sent. Only for requests of the application's own pages and for the
   * first load of a window. One handler at a time. The page's cross-origin checks keep seeing the page's real origin.
   */
  onBeforeSendHeaders(
    patterns: string[],
    rewrite: (request: { url: string; headers: Record<string, string> }) => Record<string, string>,
  ): void
  /**
   * "DIRECT" or "PROXY host:port" ("HTTPS", "SOCKS5"), as a proxy auto-config script would answer; or several of them,
   * divided by ";", of which each is for the case that those before it can't be reached.
   */
  resolveProxy(address: string): Promise<string>
  /** Uses an auto-config script, given by its address. */
  setProxyScript(scriptAddress: string): Promise<void>
  clearCache(): Promise<void>
  flushCookies(): Promise<void>
  /** Removes the cookies that requests to this address's host would carry, whatever their path. */
  removeCookies(address: string): Promise<void>
}

/** The main process's end of the messages with the application's own pages. */
export interface PageMessages {
  on(channel: string, listener: (sender: ShellWindow, ...args: unknown[]) => void): Unsubscribe
  /** Answers a request for which the page stands still; `undefined` reaches the page as no value. */
  handleSync(channel: string, answer: (sender: ShellWindow, ...args: unknown[]) => Copyable): Unsubscribe
}

export type MenuRole = 'hide' | 'hide-others' | 'minimize' | 'quit' | 'toggle-full-screen'

export interface MenuItemTemplate {
  id?: string
  /** "&" stands before the letter that chooses the item in an open menu. */
  label?: string
  /** "CmdOrCtrl+Shift+F", "F11", "Alt+Left". */
  accelerator?: string
  enabled?: boolean
  /** A tick item when given, also when false. */
  checked?: boolean
  separator?: boolean
  submenu?: MenuItemTemplate[]
  role?: MenuRole
  click?: () => void
}

/** An item of the installed menu. Writing `enabled` or `checked` shows in the menu at once. */
export interface MenuItem {
  readonly id: string | undefined
  readonly label: string
  enabled: boolean
  checked: boolean
  readonly items: MenuItem[]
}

export interface Menu {
  readonly items: MenuItem[]
  /** Finds an item at any depth. */
  findItem(id: string): MenuItem | undefined
}

export interface MenuHost {
  setApplicationMenu(template: MenuItemTemplate[]): Menu
  getApplicationMenu(): Menu | undefined
}

export interface MessageBoxOptions {
  type: 'info' | 'warning' | 'error'
  title?: string
  message: string
  detail?: string
  buttons: string[]
  /** The button that Enter presses. */
  defaultButton?: number
}

export interface Dialogs {
  /**
   * Resolves with the place of the chosen button. Without a window the box stands alone. Escape and the box's
   * closing choose the last button.
   */
  messageBox(window: ShellWindow | undefined, options: MessageBoxOptions): Promise<number>
  errorBox(title: string, text: string): Promise<void>
  /** Resolves with the chosen folder, or nothing when the user gave up. */
  chooseFolder(window: ShellWindow, startFolder?: string): Promise<string | undefined>
}

export type ComponentStatus = { name: string; status: string; version?: string }

export interface DecryptionComponents {
  /** Resolves once protected titles can be played, however long that takes. */
  whenReady(): Promise<void>
  /** By component; a shell without Widevine has no `widevine` entry. */
  status(): { widevine?: ComponentStatus; [component: string]: ComponentStatus | undefined }
  setUpdatesEnabled(enabled: boolean): void
}

/** Puts another version of the application in the place of the one that runs. */
export interface Installer {
  /**
   * Runs an installation file: on Windows a program, on macOS a package. The caller must have checked the file. The
   * application ends, and the new version starts. Rejects when nothing was installed; the application then goes on.
   */
  install(path: string): Promise<void>
}

/**
 * The named operations that a page can ask for, with arguments and result. They act on the page's own window
 * where a window is concerned.
 */
export type PageOperations = {
  'app.path': (name: PathName) => string
  'app.setVideosPath': (path: string) => void
  'app.relaunch': () => void
  /** Versions of the shell and of its web engine. */
  'app.versions': () => { shell: string; engine: string }
  /** The user's own, whatever language the pages speak; nothing where his system was told none. */
  'app.locale': () => string | undefined
  'app.openExternal': (address: string) => void
  /** Shows a notification of the system in the application's name. */
  'app.notify': (title: string, body: string) => void

  /** `ShellWindow.id` of the page's own window. */
  'window.id': () => number
  'window.isFullScreen': () => boolean
  'window.setFullScreen': (on: boolean) => void
  'window.isMaximized': () => boolean
  'window.maximize': () => void
  'window.unmaximize': () => void
  'window.setAlwaysOnTop': (on: boolean) => void
  'window.setMenuBarVisible': (visible: boolean) => void
  'window.getBounds': () => Bounds
  'window.getContentSize': () => { width: number; height: number }
  'window.setSize': (width: number, height: number) => void
  'window.setContentSize': (width: number, height: number) => void
  'window.setMinimumSize': (width: number, height: number) => void
  'window.setSizeForKeeps': (isForKeeps: boolean) => void
  'window.edit': (command: 'copy' | 'cut' | 'paste' | 'select-all') => void

  'menu.item': (id: string) => MenuItemState | undefined
  'menu.setEnabled': (id: string, enabled: boolean) => void
  'menu.setChecked': (id: string, checked: boolean) => void
  /** Shows a context menu at the pointer; gives the place of the chosen entry (`null` stands for a separator). */
  'menu.popup': (entries: (string | null)[]) => number | undefined

  'dialog.chooseFolder': (startFolder?: string) => string | undefined

  /** Space of the disk that holds a path, in bytes; of its nearest existing parent when the path is missing. */
  'disk.usage': (path: string) => { diskPath: string; free: number; size: number }
  'disk.exists': (path: string) => boolean
  'disk.canWrite': (path: string) => boolean
  'disk.createFolder': (path: string) => void

  /** Removes the cookies that requests to this address's host would carry, whatever their path. */
  'session.removeCookies': (address: string) => void
  /**
   * The next answer from this address sets and ends cookies as if each of them said "SameSite=None; Secure". One that
   * ends none removes them all, as `session.removeCookies` does.
   */
  'session.acceptCookies': (address: string) => void

  /** Keeps the machine awake; gives the number by which `power.stopBlocker` ends it. */
  'power.startBlocker': (kind: 'prevent-app-suspension' | 'prevent-display-sleep') => number
  'power.stopBlocker': (id: number) => void
  'power.isBlockerStarted': (id: number) => boolean
}

export type MenuItemState = { id: string; enabled: boolean; checked: boolean; items: MenuItemState[] }

/** What the application's own pages find as `window.shell`. */
export interface PageShell {
  readonly system: SystemKind
  /** The system draws a title bar above the page, whatever title bar the window was to have. */
  readonly hasTitleBar: boolean
  /** Windows can be kept above all others. */
  readonly canStayOnTop: boolean
  send(channel: string, ...args: Copyable[]): void
  /** The page stands still until the main process has answered; `undefined` when nobody answers. */
  sendSync(channel: string, ...args: Copyable[]): unknown
  on(channel: string, listener: (...args: unknown[]) => void): Unsubscribe
  removeAllListeners(channel: string): void
  /** Asks for a named operation; rejects with an `Error` that may carry the system's `code`. */
  call<Name extends keyof PageOperations>(
    name: Name,
    ...args: Parameters<PageOperations[Name]>
  ): Promise<ReturnType<PageOperations[Name]>>
  /** The same with the page standing still. Operations that ask the user cannot be called this way. */
  callSync<Name extends keyof PageOperations>(
    name: Name,
    ...args: Parameters<PageOperations[Name]>
  ): ReturnType<PageOperations[Name]>
}
