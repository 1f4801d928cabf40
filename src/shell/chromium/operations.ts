/** The named operations of the pages. What a page passes is checked before anything happens. */
import type { MenuItem, MenuItemState, PageOperations, PathName, Shell } from '../types'
import { canWrite, createFolder, diskUsage, exists } from './system/disks'
import { inTime } from './system/in-time'
import { userLocale } from './system/locale'
import type { PowerBlockers } from './system/power'
import { acceptCookies } from './window/accept-cookies'
import type { ChromiumWindow } from './window/ChromiumWindow'

/**
 * A type guard over `unknown`, because a page's arguments arrive without types. Only a value that
 * has passed may be handed to `run` as a `Value`.
 */
type Check<Value> = (value: unknown) => value is Value
type Arguments<Name extends keyof PageOperations> = Parameters<PageOperations[Name]>
type Result<Name extends keyof PageOperations> = ReturnType<PageOperations[Name]>

/**
 * One check for each parameter, in the same order. The `-?` asks for a check even where the
 * parameter is optional, so the length of `checks` is also the greatest number of arguments, which
 * `perform` relies on.
 */
type Checks<Args extends unknown[]> = { [Place in keyof Args]-?: Check<Args[Place]> }

/** What the pages reach of the shell. */
interface Reachable extends Shell {
  readonly blockers: PowerBlockers
  versions(): Promise<{ shell: string; engine: string }>
  notify(window: ChromiumWindow, title: string, body: string): Promise<void>
}

/**
 * Ties the checks of an operation to the function that runs with the checked arguments. `run` may
 * answer at once or with a promise.
 */
interface Operation<Name extends keyof PageOperations> {
  checks: Checks<Arguments<Name>>
  run(
    context: { shell: Reachable; window: ChromiumWindow },
    ...args: Arguments<Name>
  ): Result<Name> | Promise<Result<Name>>
  /** Waits for the user's answer, so a page must not call it synchronously. */
  asksUser?: true
}

/**
 * The empty string passes. The limit counts UTF-16 units, so 99,999 of them is the longest text.
 */
const text = (value: unknown): value is string => typeof value === 'string' && value.length < 100_000
const flag = (value: unknown): value is boolean => typeof value === 'boolean'
/**
 * Refuses NaN, fractions and integers too large to be exact, but lets negative ones through.
 */
const number = (value: unknown): value is number => Number.isSafeInteger(value)
/**
 * NaN fails here, since both comparisons with it are false, and so does Infinity. Zero and
 * fractions such as 800.5 pass.
 */
const length = (value: unknown): value is number => typeof value === 'number' && value >= 0 && value < 100_000
const optionalText = (value: unknown): value is string | undefined => value === undefined || text(value)
/**
 * Accepts up to 199 entries. Null is let through beside texts, and an empty list is valid.
 */
const entries = (value: unknown): value is (string | null)[] =>
  Array.isArray(value) && value.length < 200 && value.every((entry) => entry === null || text(entry))
/**
 * Builds a check for a fixed set of texts. The cast only satisfies the compiler: `includes`
 * compares strictly, so a number or an object is simply not found.
 */
const oneOf =
  <Value extends string>(...values: Value[]): Check<Value> =>
  (value): value is Value =>
    values.includes(value as Value)

/**
 * The mapped type demands an entry for each name in `PageOperations`, so a new operation doesn't
 * compile until it has checks and a `run` that fit its parameters.
 */
const operations: { [Name in keyof PageOperations]: Operation<Name> } = {
  'app.path': {
    checks: [oneOf<PathName>('home', 'appData', 'userData', 'videos', 'app')],
    run: ({ shell }, name) => shell.app.getPath(name),
  },
  'app.setVideosPath': { checks: [text], run: ({ shell }, path) => shell.app.setPath('videos', path) },
  'app.relaunch': { checks: [], run: ({ shell }) => shell.app.relaunch() },
  'app.versions': { checks: [], run: ({ shell }) => shell.versions() },
  'app.locale': { checks: [], run: userLocale },
  'app.openExternal': { checks: [text], run: ({ shell }, address) => shell.openExternal(address) },
  'app.notify': {
    checks: [text, text],
    run: ({ shell, window }, title, body) => shell.notify(window, title, body),
  },

  'window.id': { checks: [], run: ({ window }) => window.id },
  'window.isFullScreen': { checks: [], run: ({ window }) => window.isFullScreen() },
  'window.setFullScreen': { checks: [flag], run: ({ window }, on) => window.setFullScreen(on) },
  'window.isMaximized': { checks: [], run: ({ window }) => window.isMaximized() },
  'window.maximize': { checks: [], run: ({ window }) => window.maximize() },
  'window.unmaximize': { checks: [], run: ({ window }) => window.unmaximize() },
  'window.setAlwaysOnTop': { checks: [flag], run: ({ window }, on) => window.setAlwaysOnTop(on) },
  'window.setMenuBarVisible': { checks: [flag], run: ({ window }, on) => window.setMenuBarVisible(on) },
  'window.getBounds': { checks: [], run: ({ window }) => window.getBounds() },
  'window.getContentSize': { checks: [], run: ({ window }) => window.getContentSize() },
  'window.setSize': { checks: [length, length], run: ({ window }, ...size) => window.setSize(...size) },
  'window.setContentSize': {
    checks: [length, length],
    run: ({ window }, ...size) => window.setContentSize(...size),
  },
  'window.setMinimumSize': {
    checks: [length, length],
    run: ({ window }, ...size) => window.setMinimumSize(...size),
  },
  'window.setSizeForKeeps': {
    checks: [flag],
    // `void` drops the value of the assignment, so the page gets undefined as its answer instead
    // of the flag.
    run: ({ window }, isForKeeps) => void (window.isSizeForKeeps = isForKeeps),
  },
  'window.edit': {
    checks: [oneOf('copy', 'cut', 'paste', 'select-all')],
    run: ({ window }, command) => window.edit(command),
  },

  'menu.item': {
    checks: [text],
    run: ({ shell }, id) => {
      // Without an application menu, or with an id that it doesn't have, the page gets no state
      // and no error.
      const item = shell.menu.getApplicationMenu()?.findItem(id)
      return item && stateOf(item)
    },
  },
  'menu.setEnabled': {
    checks: [text, flag],
    run: ({ shell }, id, enabled) => {
      // An unknown id changes nothing and doesn't fail. `menu.setChecked` treats it the same way.
      const item = shell.menu.getApplicationMenu()?.findItem(id)
      if (item) item.enabled = enabled
    },
  },
  'menu.setChecked': {
    checks: [text, flag],
    run: ({ shell }, id, checked) => {
      const item = shell.menu.getApplicationMenu()?.findItem(id)
      if (item) item.checked = checked
    },
  },
  'menu.popup': {
    checks: [entries],
    run: ({ window }, choices) => window.surface.ask('popup', choices),
    asksUser: true,
  },

  'dialog.chooseFolder': {
    checks: [optionalText],
    run: ({ shell, window }, startFolder) => shell.dialogs.chooseFolder(window, startFolder),
    asksUser: true,
  },

  'disk.usage': { checks: [text], run: (_, path) => inTime(path, () => diskUsage(path)) },
  'disk.exists': { checks: [text], run: (_, path) => inTime(path, () => exists(path)) },
  'disk.canWrite': { checks: [text], run: (_, path) => inTime(path, () => canWrite(path)) },
  'disk.createFolder': { checks: [text], run: (_, path) => inTime(path, () => createFolder(path)) },

  'session.removeCookies': {
    checks: [text],
    run: ({ shell }, address) => shell.session.removeCookies(address),
  },
  'session.acceptCookies': {
    checks: [text],
    // Without a page in the window nothing is accepted. The callback is bound to the same checked
    // address, so cookies are removed for that address alone.
    run: ({ shell, window }, address) =>
      window.page && acceptCookies(window.page, address, () => shell.session.removeCookies(address)),
  },

  'power.startBlocker': {
    checks: [oneOf('prevent-app-suspension', 'prevent-display-sleep')],
    run: ({ shell }, kind) => shell.blockers.start(kind),
  },
  'power.stopBlocker': { checks: [number], run: ({ shell }, id) => shell.blockers.stop(id) },
  'power.isBlockerStarted': { checks: [number], run: ({ shell }, id) => shell.blockers.isStarted(id) },
}

/**
 * Copies an item and, through `items`, its whole submenu into plain data. An item without an id
 * gets an empty one. `operations` can refer to this constant above its definition because `run` is
 * called only once the module has been evaluated.
 */
const stateOf = (item: MenuItem): MenuItemState => ({
  id: item.id ?? '',
  enabled: item.enabled,
  checked: item.checked,
  items: item.items.map(stateOf),
})

/** Does what a page has asked for. `standingStill` is true when the page waits without drawing. */
export async function perform(
  shell: Reachable,
  window: ChromiumWindow,
  { name, args, standingStill }: { name: string; args: unknown[]; standingStill: boolean },
): Promise<unknown> {
  // Looks at own properties only. A name such as "toString" would otherwise be found on the
  // prototype and taken for an operation.
  if (!Object.hasOwn(operations, name)) throw new TypeError(`There is no operation "${name}"`)
  // The name is known only at run time, so the compiler can't pair it with its arguments. The type
  // of one operation serves for all of them, and the checks below do the real work.
  const operation = operations[name as keyof PageOperations] as unknown as Operation<'app.path'>
  const checks = operation.checks as unknown as Check<unknown>[]
  // A missing argument is read as undefined, which only an optional check accepts:
  // `dialog.chooseFolder` passes with none, while `window.setSize` with just 800 fails at its
  // second place. The length test refuses surplus arguments, which no check would look at.
  if (args.length > checks.length || !checks.every((check, place) => check(args[place]))) {
    throw new TypeError(`"${name}" does not take these arguments`)
  }
  // A page that stands still can't draw the menu or dialog whose answer it waits for, so the call
  // is refused before `run` opens anything.
  if (standingStill && operation.asksUser) throw new Error(`"${name}" asks the user and can't be waited for`)
  // Since the function is async, an error thrown by `run` reaches the caller as a rejection, just
  // like a promise of its own that fails.
  return operation.run({ shell, window }, ...(args as Arguments<'app.path'>))
}
