import { AuthentState } from '@/constants'
import { IPCEvents, type WindowRequests, type WindowToMain } from '@/ipcevents'
import { LOG_CHANNEL, type LogRecord } from '@/log'
import type { Copyable } from '@/shell/types'
import type { MainApplication } from './MainApplication'

type Check<Value> = (value: unknown) => value is Value
type Checks<Args extends unknown[]> = { [Place in keyof Args]: Check<Args[Place]> }
/** What a page must send with the message, and what it then brings about. */
type Row<Args extends unknown[]> = [Checks<Args>, (application: MainApplication, ...args: Args) => void]

const isFlag = (value: unknown): value is boolean => typeof value === 'boolean'
const isPercent = (value: unknown): value is number => typeof value === 'number' && value >= 0 && value <= 100
const isState = (value: unknown): value is AuthentState =>
  Object.values<unknown>(AuthentState).includes(value)

const messages: { [Channel in keyof WindowToMain]: Row<WindowToMain[Channel]> } = {
  [IPCEvents.CONNECTION_STATE]: [
    [isState],
    (application, authenticationState) => follow(application, { authenticationState }),
  ],
  [IPCEvents.NETWORK_CONNECTION_STATE]: [
    [isFlag],
    (application, networkOnLine) => follow(application, { networkOnLine }),
  ],
  [IPCEvents.MAINTENANCE_ENTER]: [[isState], (application) => follow(application, { maintenanceMode: true })],
  [IPCEvents.MAINTENANCE_EXIT]: [[isState], (application) => follow(application, { maintenanceMode: false })],
  [IPCEvents.LAUNCH_PROGRESS]: [[isPercent], (application, percent) => application.onLaunchProgress(percent)],
  [IPCEvents.APP_READY]: [[], (application) => application.onAppReady()],
  [IPCEvents.APP_AUTHENT]: [[], (application) => void application.createAuthWindow()],
  [IPCEvents.CHANGE_ACCOUNT]: [[], (application) => void application.createAuthWindow(true)],
  [IPCEvents.CLOSE_AUTH_WINDOW]: [[], ({ signOn }) => signOn.close()],
  [IPCEvents.TOGGLE_FULLSCREEN]: [[], (application) => application.onToggleFullscreen()],
  [IPCEvents.UPDATE_NOTIFICATION_CLICKED]: [[], ({ updater }) => updater.askToInstall()],
  [IPCEvents.CHECK_FOR_UPDATE]: [[], ({ updater }) => updater.check(false)],
  [IPCEvents.FREEZE_WNX]: [[isFlag], (application, freeze) => application.freezeWNX(freeze)],
  [IPCEvents.DISABLE_UPDATE]: [
    [isFlag],
    (application, disable) => (disable ? application.disableUpdates() : application.enableUpdates()),
  ],
}

/** Answered at once from memory: the page stands still meanwhile. */
const requests: {
  [Channel in keyof WindowRequests]: (application: MainApplication) => WindowRequests[Channel]
} = {
  [IPCEvents.GET_APPVERSION]: ({ shell }) => shell.app.version,
  [IPCEvents.GET_CONFIG]: ({ config }) => config,
  [IPCEvents.GET_JEXID]: ({ jexId }) => jexId,
  [IPCEvents.GET_JEXV1VIDEOS]: ({ jexV1Videos }) => jexV1Videos,
  [IPCEvents.GET_WIDEVINEREADY]: ({ widevine }) => widevine.ready,
  [IPCEvents.GET_WIDEVINEVERSION]: ({ widevine }) => widevine.version,
  [IPCEvents.GET_WIDEVINEUPDATED]: ({ widevine }) => widevine.updated,
  [IPCEvents.GET_FREEZE_WNX]: ({ isWNXFreezed }) => isWNXFreezed,
}

/** "onConnectionState" for "connection_state": the log has always named the messages so. */
const handlerName = (channel: string) =>
  channel.split(/[_/]/).reduce((name, word) => name + word.charAt(0).toUpperCase() + word.slice(1), 'on')

/** Hears everything that the application's pages tell or ask the main process. */
export function listenToPages(application: MainApplication): void {
  const { log, logFile, shell } = application

  for (const [channel, row] of Object.entries(messages)) {
    const [checks, effect] = row as Row<unknown[]>
    shell.messages.on(channel, (_sender, ...sent) => {
      const args = sent.slice(0, checks.length)
      log.debug(`IpcMainListener::${handlerName(channel)}`, ...args)
      if (checks.every((accepts, place) => accepts(args[place]))) effect(application, ...args)
      else log.warn(`IpcMainListener::${channel} came with arguments that it cannot have`)
    })
  }
  for (const [channel, answer] of Object.entries(requests)) {
    shell.messages.handleSync(channel, () => answer(application) as Copyable)
  }
  shell.messages.on(LOG_CHANNEL, (_sender, record) => {
    if (isLogRecord(record)) logFile.write('renderer', record)
  })
}

type ReportedState = Pick<MainApplication, 'authenticationState' | 'networkOnLine' | 'maintenanceMode'>

/** Records what the window reports. The library can be refreshed while the platform is within reach. */
function follow(application: MainApplication, reported: Partial<ReportedState>): void {
  const { authenticationState, networkOnLine, maintenanceMode } = Object.assign(application, reported)
  const item = application.shell.menu.getApplicationMenu()?.findItem('refreshcontent')
  if (!item) return
  const inReach =
    authenticationState === AuthentState.Connected ||
    (authenticationState === AuthentState.Offline && networkOnLine)
  item.enabled = inReach && !maintenanceMode
}

function isLogRecord(value: unknown): value is LogRecord {
  const record = value as Partial<LogRecord> | null | undefined
  return (
    ['error', 'warn', 'info', 'debug'].includes(String(record?.level)) &&
    Number.isFinite(record?.time) &&
    typeof record?.text === 'string'
  )
}
