/*
 * Connects the messages of the pages with the code of the main process that acts on them. Two
 * tables hold the work: one pairs a channel's argument checks with its effect, the other answers
 * synchronous questions from the facts. `listenToPages` registers both with the shell, and takes
 * the pages' log records besides. The facts object belongs to the caller, which goes on changing
 * it, so an answer depends on when the page asks.
 */
import type { Configuration } from '@/configuration'
import { AuthentState } from '@/constants'
import { IPCEvents, type WindowRequests, type WindowToMain } from '@/ipcevents'
import { LOG_CHANNEL, type LogRecord } from '@/log'
import type { Copyable, Shell } from '@/shell/types'
import type { LogFile } from './LogFile'
import { refreshItemFollower, type Reach } from './refresh-item'
import type { Updater } from './updates/Updater'
import type { WidevineState } from './widevine'

/** What the pages can bring about. */
export interface PageCommands {
  /**
   * From 0 to 100, both included; the message table refuses other values, NaN among them.
   */
  onLaunchProgress(percent: number): void
  onAppReady(): void
  onToggleFullscreen(): void
  /**
   * The message table does not wait for the promise. `true` comes with CHANGE_ACCOUNT, no argument
   * with APP_AUTHENT.
   */
  createAuthWindow(changeAccount?: boolean): Promise<void>
  closeAuthWindow(): void
  freezeWNX(freeze: boolean): void
  enableUpdates(): void
  disableUpdates(): void
}

/** What the pages can ask for. */
export interface PageFacts {
  config: Configuration
  /** Frozen mode, which takes effect at the next start. */
  isWNXFreezed: true | undefined
  widevine: WidevineState
  /** Identifies this installation; known from the first main window on. */
  jexId?: string
  /** Whether the previous product generation left videos; no value when it is not installed. */
  jexV1Videos?: boolean | undefined
}

/**
 * `Readonly` binds only the listener: the application keeps the same object and fills it in during
 * the start.
 */
export type PageTargets = { application: PageCommands; updater: Updater; facts: Readonly<PageFacts> }
/**
 * `follow` takes a part of the state, since a message reports only the property it knows.
 */
type Targets = PageTargets & { follow: (reported: Partial<Reach>) => void }

type Check<Value> = (value: unknown) => value is Value
/**
 * One check for each argument, in the same place: `[boolean]` gives `[Check<boolean>]`, and an
 * empty list gives `[]`.
 */
type Checks<Args extends unknown[]> = { [Place in keyof Args]: Check<Args[Place]> }
/** What a page must send with the message, and what it then brings about. */
type Row<Args extends unknown[]> = [Checks<Args>, (targets: Targets, ...args: Args) => void]

const isFlag = (value: unknown): value is boolean => typeof value === 'boolean'
const isPercent = (value: unknown): value is number => typeof value === 'number' && value >= 0 && value <= 100
const isState = (value: unknown): value is AuthentState =>
  Object.values<unknown>(AuthentState).includes(value)

/**
 * The mapped type ties an effect's parameters to its channel's checks, and a channel without a row
 * does not compile.
 */
const messages: { [Channel in keyof WindowToMain]: Row<WindowToMain[Channel]> } = {
  [IPCEvents.CONNECTION_STATE]: [
    [isState],
    ({ follow }, authenticationState) => follow({ authenticationState }),
  ],
  [IPCEvents.NETWORK_CONNECTION_STATE]: [[isFlag], ({ follow }, networkOnLine) => follow({ networkOnLine })],
  [IPCEvents.MAINTENANCE_ENTER]: [[isState], ({ follow }) => follow({ maintenanceMode: true })],
  [IPCEvents.MAINTENANCE_EXIT]: [[isState], ({ follow }) => follow({ maintenanceMode: false })],
  [IPCEvents.LAUNCH_PROGRESS]: [
    [isPercent],
    ({ application }, percent) => application.onLaunchProgress(percent),
  ],
  [IPCEvents.APP_READY]: [[], ({ application }) => application.onAppReady()],
  [IPCEvents.APP_AUTHENT]: [[], ({ application }) => void application.createAuthWindow()],
  [IPCEvents.CHANGE_ACCOUNT]: [[], ({ application }) => void application.createAuthWindow(true)],
  [IPCEvents.CLOSE_AUTH_WINDOW]: [[], ({ application }) => application.closeAuthWindow()],
  [IPCEvents.TOGGLE_FULLSCREEN]: [[], ({ application }) => application.onToggleFullscreen()],
  [IPCEvents.UPDATE_NOTIFICATION_CLICKED]: [[], ({ updater }) => updater.askToInstall()],
  [IPCEvents.CHECK_FOR_UPDATE]: [[], ({ updater }) => updater.check(false)],
  [IPCEvents.FREEZE_WNX]: [[isFlag], ({ application }, freeze) => application.freezeWNX(freeze)],
  [IPCEvents.DISABLE_UPDATE]: [
    [isFlag],
    ({ application }, disable) => (disable ? application.disableUpdates() : application.enableUpdates()),
  ],
}

/** Answered at once from memory: the page stands still meanwhile. */
const requests: {
  [Channel in keyof WindowRequests]: (facts: PageFacts, version: string) => WindowRequests[Channel]
} = {
  [IPCEvents.GET_APPVERSION]: (_facts, version) => version,
  [IPCEvents.GET_CONFIG]: ({ config }) => config,
  [IPCEvents.GET_JEXID]: ({ jexId }) => jexId,
  [IPCEvents.GET_JEXV1VIDEOS]: ({ jexV1Videos }) => jexV1Videos,
  [IPCEvents.GET_WIDEVINEREADY]: ({ widevine }) => widevine.ready,
  [IPCEvents.GET_WIDEVINEVERSION]: ({ widevine }) => widevine.version,
  [IPCEvents.GET_WIDEVINEUPDATED]: ({ widevine }) => widevine.updated,
  [IPCEvents.GET_FREEZE_WNX]: ({ isWNXFreezed }) => isWNXFreezed,
}

/** As the log names a message: "onConnectionState" for "connection_state". */
const handlerName = (channel: string) =>
  channel.split(/[_/]/).reduce((name, word) => name + word.charAt(0).toUpperCase() + word.slice(1), 'on')

/** Handles everything that the application's pages tell or ask the main process. */
export function listenToPages(shell: Shell, logFile: LogFile, pageTargets: PageTargets): void {
  const log = logFile.logger
  const targets = { ...pageTargets, follow: refreshItemFollower(shell.menu) }

  for (const [channel, row] of Object.entries(messages)) {
    const [checks, effect] = row as Row<unknown[]>
    shell.messages.on(channel, (_sender, ...sent) => {
      // Surplus values are cut off, and missing ones stay undefined, which `isFlag` and
      // `isPercent` refuse. With one check, `[true, 7]` becomes `[true]`, and `[]` leaves
      // `args[0]` undefined. A row without checks passes no arguments, and its effect runs
      // whatever was sent.
      const args = sent.slice(0, checks.length)
      log.debug(`IpcMainListener::${handlerName(channel)}`, ...args)
      if (checks.every((accepts, place) => accepts(args[place]))) effect(targets, ...args)
      else log.warn(`IpcMainListener::${channel} came with arguments that it cannot have`)
    })
  }
  for (const [channel, answer] of Object.entries(requests)) {
    // The facts are read when the page asks, not when the handler is registered; early questions
    // get the starting values.
    shell.messages.handleSync(channel, () => answer(targets.facts, shell.app.version) as Copyable)
  }
  shell.messages.on(LOG_CHANNEL, (_sender, record) => {
    // A record of another shape is dropped without a line in the log.
    if (isLogRecord(record)) logFile.write('renderer', record)
  })
}

/**
 * `?.` lets null and undefined through to the comparisons, where they fail. `Number.isFinite`
 * converts nothing, so a time of '5' or NaN is refused too.
 */
function isLogRecord(value: unknown): value is LogRecord {
  const record = value as Partial<LogRecord> | null | undefined
  return (
    ['error', 'warn', 'info', 'debug'].includes(String(record?.level)) &&
    Number.isFinite(record?.time) &&
    typeof record?.text === 'string'
  )
}
