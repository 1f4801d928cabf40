/**
 * The vocabulary between the main process and the main window's page: one table with each message's name,
 * direction and payload. Senders, listeners and the window's bridge take their signatures from it.
 */
import type { Configuration } from '@/configuration'
import type { AuthentState, ContentFilterType, ContentSortType } from '@/constants'

/** What a message carries exists only for the compiler; at run time each row just knows its directions. */
const carries = undefined as unknown
const toWindow = <Args extends unknown[] = []>() => ({ toWindow: carries as Args })
const toMain = <Args extends unknown[] = []>() => ({ toMain: carries as Args })
/** The page stands still until the main process has answered; `undefined` while it has no value. */
const request = <Answer>() => ({ answer: carries as Answer })
/** Emitted by the window's own code, on its bus. */
const onBus = <Args extends unknown[] = []>() => ({ onBus: carries as Args })

export type PreferencesSection = 'storage' | 'audioVideo' | 'display' | 'play' | 'consent'

const messages = {
  ABOUT: toWindow(),
  DEV_POPIN: toWindow(),
  REFRESH_CONTENT: toWindow(),
  TALVEK_HELP: toWindow<[{ link: string }]>(),
  TALVEK_CGV: toWindow<[{ url: string }]>(),
  TALVEK_RELEASENOTES: toWindow(),

  CONNECTION_STATE: toMain<[state: AuthentState]>(),
  NETWORK_CONNECTION_STATE: toMain<[online: boolean]>(),
  MAINTENANCE_ENTER: toMain<[state: AuthentState]>(),
  MAINTENANCE_EXIT: toMain<[state: AuthentState]>(),
  /** Percent of the launch. */
  LAUNCH_PROGRESS: toMain<[percent: number]>(),

  /** The window's first screen stands; the answer, once in a run, tells when the main process started (epoch, ms). */
  APP_READY: { ...toMain(), ...toWindow<[startedAt: number]>() },
  APP_AUTHENT: toMain(),
  APP_CLOSE: toWindow(),

  QUIT_PLAYER: toWindow(),
  TOGGLE_FULLSCREEN: toMain(),
  /** The window has entered full screen or left it, whoever asked for that. */
  FULLSCREEN_CHANGED: toWindow<[isOn: boolean]>(),
  GO_TO_START: toWindow(),
  GO_TO_END: toWindow(),
  PLAY_PAUSE: toWindow(),
  DECREASE_VOLUME: toWindow(),
  INCREASE_VOLUME: toWindow(),
  PLAYER_MUTE: toWindow(),
  PLAYER_UNMUTE: toWindow(),

  /** Without a section the dialog opens at its first one. */
  PREFERENCES: toWindow<[section?: PreferencesSection]>(),
  CONTENTS_SORT_BY: toWindow<[{ sort: ContentSortType }]>(),
  CONTENTS_FILTER_BY: toWindow<[{ filter: ContentFilterType }]>(),
  DISCONNECT: toWindow(),
  GO_LOGIN: toWindow(),
  BACKUP_DIGITAL_COPY: toWindow(),
  CONNECTED_MODE: toWindow(),
  OFFLINE_MODE: toWindow(),
  POWER_SUSPEND: toWindow(),
  POWER_RESUME: toWindow(),

  /** Whether the progress bar is to be seen, and the percent of the update downloaded so far. */
  UPDATE_PROGRESS: toWindow<[shown: boolean, percent: number]>(),
  UPDATE_ERROR: toWindow<[message: string]>(),
  UPDATE_AVAILABLE: toWindow<[version: string]>(),
  UPDATE_DOWNLOADED: toWindow<[version: string]>(),
  UPDATE_INSTALLED: onBus<[version: string]>(),
  UPDATE_NOTIFICATION_CLICKED: toMain(),

  /** The system's browser did not open for this address. */
  LINK_NOT_OPENED: { ...onBus<[address: string]>(), ...toWindow<[address: string]>() },
  /** A link of the application's scheme, as the system handed it over. */
  DEEP_LINK: toWindow<[link: string]>(),

  WIDEVINE_READY: toWindow(),
  WIDEVINE_UPDATED: toWindow<[version?: string]>(),

  GET_APPVERSION: request<string>(),
  GET_CONFIG: request<Configuration>(),
  GET_JEXID: request<string | undefined>(),
  /** Whether the previous product generation left downloaded videos; no value when it is not installed. */
  GET_JEXV1VIDEOS: request<boolean | undefined>(),
  GET_WIDEVINEREADY: request<boolean>(),
  GET_WIDEVINEVERSION: request<string | undefined>(),
  /** The decryption module changed its version since the last start. */
  GET_WIDEVINEUPDATED: request<boolean>(),
  VERIFY_WIDEVINE: onBus(),

  /** Frozen mode: from the next start on, nothing is updated any more. */
  FREEZE_WNX: toMain<[frozen: boolean]>(),
  GET_FREEZE_WNX: request<true | undefined>(),
  DISABLE_UPDATE: toMain<[disabled: boolean]>(),
  CHECK_FOR_UPDATE: toMain(),

  USER_LOGIN: { ...onBus(), ...toWindow() },
  CHANGE_ACCOUNT: toMain(),
  CLOSE_AUTH_WINDOW: toMain(),
}

type Messages = typeof messages
type Member = keyof Messages

/** Two channels do not follow their member's name. */
const ownChannels = { CHANGE_ACCOUNT: 'auth/change', USER_LOGIN: 'auth/login' } as const
type OwnChannels = typeof ownChannels
type Channel<Name extends Member> = Name extends keyof OwnChannels ? OwnChannels[Name] : Lowercase<Name>

const channelOf = (name: string) =>
  name in ownChannels ? ownChannels[name as keyof OwnChannels] : name.toLowerCase()

/** The channel of each message. */
export const IPCEvents = Object.fromEntries(Object.keys(messages).map((name) => [name, channelOf(name)])) as {
  readonly [Name in keyof Messages]: Channel<Name>
}

type Table<Way extends string> = {
  [
    Name in Member as Messages[Name] extends Record<Way, unknown> ? Channel<Name> : never
  ]: Messages[Name] extends Record<Way, infer Payload> ? Payload : never
}

/** Arguments by channel. */
export type MainToWindow = Table<'toWindow'>
export type WindowToMain = Table<'toMain'>
/** Sends to the main window's page; the message is dropped while there is no main window. */
export type SendToWindow = <Channel extends keyof MainToWindow>(
  channel: Channel,
  ...args: MainToWindow[Channel]
) => void
export const mainToWindowChannels = Object.entries(messages)
  .filter(([, message]) => 'toWindow' in message)
  .map(([name]) => channelOf(name) as keyof MainToWindow)

/** Answers by channel. */
export type WindowRequests = Table<'answer'>

/** Messages that the window's bus carries under names of its own. */
export type RenamedOnBus =
  | 'contents_sort_by'
  | 'contents_filter_by'
  | 'quit_player'
  | 'go_to_start'
  | 'go_to_end'
  | 'play_pause'
  | 'decrease_volume'
  | 'increase_volume'
  | 'player_mute'
  | 'player_unmute'
  | 'power_suspend'
  | 'power_resume'

/** What the window's bus carries under the messages' own names; the start time comes in a record. */
export type MessagesOnBus = Omit<MainToWindow, RenamedOnBus | 'app_ready'> & {
  app_ready: [{ time: number }]
} & Table<'onBus'>

/** Launch percentage for the splash page, which has no other messages. */
export const SPLASH_PROGRESS = 'splash_progress'
