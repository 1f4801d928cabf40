/**
 * The events that the parts of a player send one another, and which of them reach the host. All go over one bus, so no
 * two may have the same text.
 */
import type { CastState, EventOrigin, PlayerState, SeekOrigin } from './enumerations'
import type { ChannelData, PlayerErrorInfo, PlaylistItem, SubtitleStyle, TrackInfo } from './types'

/** The channels that a host listens to. The first three pass the event's name and its value. */
export const EventsType = {
  UserEvent: 'userEvent',
  ContentEvent: 'contentEvent',
  PlayerEvent: 'playerEvent',
  PlayerErrorEvent: 'playerError',
} as const

/** What the user does. */
export const UserEvents = {
  /** The header's back button. */
  ZELPLAYERUI_CLOSE: 'zelplayerui/user/close',
  FULLSCREEN_ENTER: 'zelplayerui/user/fullscreen/enter',
  FULLSCREEN_EXIT: 'zelplayerui/user/fullscreen/exit',
  PIP_ENTER: 'zelplayerui/user/pip/enter',
  PIP_EXIT: 'zelplayerui/user/pip/exit',
  CHANNEL_SELECTED: 'zelplayerui/user/channel',
  PLAYLIST_ITEM_SELECTED: 'zelplayerui/user/playlist/item',
  /** A live stream has run for another quarter of an hour. */
  KEEP_ALIVE: 'zelplayerui/user/keepalive',
  CHANNEL_NEXT: 'zelplayerui/user/channel/next',
  CHANNEL_PREVIOUS: 'zelplayerui/user/channel/previous',
  STREAM_PLAY: 'zelplayerui/user/stream/play',
  STREAM_PAUSE: 'zelplayerui/user/stream/pause',
  /** The seek bar was let go. */
  SEEK_TIMELINE: 'zelplayerui/user/stream/seek/timeline',
  DRAGGING_TIMELINE: 'zelplayerui/user/stream/dragging/timeline',
  SEEK_QUICK: 'zelplayerui/user/stream/seek/quick',
  INFO_PANEL_SHOW: 'zelplayerui/user/infopanel/show',
  INFO_PANEL_HIDE: 'zelplayerui/user/infopanel/hide',
  LANGUAGES_PANEL_SHOW: 'zelplayerui/user/language/show',
  LANGUAGES_PANEL_HIDE: 'zelplayerui/user/language/hide',
  SETTINGS_PANEL_SHOW: 'zelplayerui/user/settings/show',
  SETTINGS_PANEL_HIDE: 'zelplayerui/user/settings/hide',
  VZL_SHOW: 'zelplayerui/user/vzl/show',
  VZL_HIDE: 'zelplayerui/user/vzl/hide',
  VZL_NEXT: 'zelplayerui/user/vzl/next',
  VZL_PREVIOUS: 'zelplayerui/user/vzl/previous',
  VZL_PROGRAMS_NOW: 'zelplayerui/user/vzl/programs/now',
  VZL_PROGRAMS_NEXT: 'zelplayerui/user/vzl/programs/next',
  VOLUME_MUTE: 'zelplayerui/user/volume/mute',
  VOLUME_CHANGE: 'zelplayerui/user/volume/change',
  AUDIO_CHANGE: 'zelplayerui/user/audio/change',
  SUBTITLES_CHANGE: 'zelplayerui/user/subtitles/change',
  SUBTITLES_DISABLED: 'zelplayerui/user/subtitles/disable',
  SUBTITLES_FONT_CHANGED: 'zelplayerui/user/subtitles/font',
  SUBTITLES_FONT_SIZE_CHANGED: 'zelplayerui/user/subtitles/size',
  SUBTITLES_FONT_COLOR_CHANGED: 'zelplayerui/user/subtitles/color',
  SUBTITLES_BACKGROUND_COLOR_CHANGED: 'zelplayerui/user/subtitles/background',
  SUBTITLES_DEFAULT_STYLE: 'zelplayerui/user/subtitles/defaultstyle',
  /** The host gets this just before PLAY_PLACEHOLDER_CLICK; it is never on the bus. */
  PLAY_IN_LIVE: 'zelplayerui/user/channel/play_in_live',
  /** The large play icon, which shows when the browser refused to start. */
  PLAY_PLACEHOLDER_CLICK: 'zelplayerui/user/play_placeholder_click',
  NEXT_CLICK: 'zelplayerui/user/next_click',
  AUDIO_3D_TOGGLED: 'zelplayerui/user/audio3D/toggle',
  RECORD_CLICK: 'zelplayerui/user/record/click',
  SETTINGS_BITRATE_LEVEL_UPDATED: 'zelplayerui/user/settings/bitrate/update',
} as const

/** What happens to the title. */
export const ContentEvents = {
  /** A live programme has reached its planned end. */
  PROGRAM_END: 'zelplayerui/content/program/end',
  VIDEO_END: 'zelplayerui/content/video/end',
  VIDEO_PLAYBACK_TIME: 'zelplayerui/content/video/time',
} as const

/** What happens to the player. */
export const ZelPlayerUiEvents = {
  VZL_SHOW: 'zelplayerui/player/vzl/show',
  VZL_HIDE: 'zelplayerui/player/vzl/hide',
  FULLSCREEN_ENTER: 'zelplayerui/player/fullscreen/enter',
  FULLSCREEN_EXIT: 'zelplayerui/player/fullscreen/exit',
  PIP_ENTER: 'zelplayerui/player/pip/enter',
  PIP_EXIT: 'zelplayerui/player/pip/exit',
  VOLUME_MUTE: 'zelplayerui/player/volume/mute',
  VOLUME_CHANGE: 'zelplayerui/player/volume/change',
  /** The subtitles have another style. */
  SUBTITLES_CUSTOMIZE: 'zelplayerui/player/subtitles/customize',
  PLAYER_STATE: 'zelplayerui/player/state',
  PLAYER_CURRENT_TIME: 'zelplayerui/player/time',
  /** Duration and tracks can be read from now on. */
  PLAYER_LOADED_METADATA: 'zelplayerui/player/loadedmetadata',
  PLAYER_SEEKED: 'zelplayerui/player/seeked',
  /** The manifest was refused: the host is to give another address. */
  PLAYER_LIVE_MANIFEST_UPDATE: 'zelplayerui/player/live/manifest_url_update',
  AD_CLICKTHROUGH: 'zelplayerui/ad/clickthrough',
  CAST_STATE_CHANGED: 'zelplayerui/cast/state',
  CAST_ERROR: 'zelplayerui/cast/error',
} as const

/** What stays inside the player. Only PLAYER_ERROR reaches the host, on a channel of its own. */
export const BusEvents = {
  VZL_PLAYLIST_ITEM_SELECTED: 'ui/vzl/playlistitem',
  QUICKSEEK_BACK_BUTTON: 'user/ui/quickseek/back',
  QUICKSEEK_FWD_BUTTON: 'user/ui/quickseek/fwd',
  /** The button has already started, or paused, the film. */
  STREAM_PLAY_BUTTON: 'user/ui/stream/play',
  STREAM_PAUSE_BUTTON: 'user/ui/stream/pause',
  CHANNEL_NEXT_BUTTON: 'user/ui/next_channel',
  CHANNEL_PREVIOUS_BUTTON: 'user/ui/previous_channel',
  RIGHT_ARROW_DOWN: 'keyboard/down/rightArrow',
  LEFT_ARROW_DOWN: 'keyboard/down/leftArrow',
  UP_ARROW_DOWN: 'keyboard/down/upArrow',
  DOWN_ARROW_DOWN: 'keyboard/down/downArrow',
  RIGHT_ARROW_UP: 'keyboard/up/rightArrow',
  LEFT_ARROW_UP: 'keyboard/up/leftArrow',
  UP_ARROW_UP: 'keyboard/up/upArrow',
  DOWN_ARROW_UP: 'keyboard/up/downArrow',
  ENTER_UP: 'keyboard/up/enter',
  BACK_UP: 'keyboard/up/backspace',
  M_KEY_UP: 'keyboard/up/m',
  R_KEY_UP: 'keyboard/up/r',
  F_KEY_UP: 'keyboard/up/f',
  SPACE_BAR_UP: 'keyboard/up/spaceBar',
  NUMERIC_KEY_UP: 'keyboard/up/numeric',
  TOGGLE_FULLSCREEN: 'togglefullscreen',
  TOGGLE_PIP: 'togglepip',
  PLAYER_ERROR: 'player/error',
  PLAYER_TRACKS_CHANGED: 'player/trackschanged',
  /** The languages panel shows other contents, and its frame has to place the focus anew. */
  FONT_PANEL_CHANGE: 'fontpanel:change',
} as const

export type ByOrigin = { origin: EventOrigin }
/** `value` is the step in seconds. */
export type QuickSeek = ByOrigin & { forward: boolean; value: number }
/** `value` is a place in percent of the duration. */
export type TimelineSeek = { seekOrigin: SeekOrigin; value?: number }
type TrackChoice = ByOrigin & { track: TrackInfo }
/** A pop-over tells how it was opened; a plain button gives its click, so that the focus can return to it. */
type PanelRequest = EventOrigin | ByOrigin | Event

/** What each event carries; one that is not listed carries nothing. */
interface UserEventValues {
  ZELPLAYERUI_CLOSE: ByOrigin
  FULLSCREEN_ENTER: ByOrigin
  FULLSCREEN_EXIT: ByOrigin
  PIP_ENTER: ByOrigin
  PIP_EXIT: ByOrigin
  /** `target` is the class of the element that was used. */
  CHANNEL_SELECTED: ByOrigin & { channel: ChannelData; target: string }
  PLAYLIST_ITEM_SELECTED: ByOrigin & { item: PlaylistItem; target: string }
  CHANNEL_NEXT: ByOrigin
  CHANNEL_PREVIOUS: ByOrigin
  STREAM_PLAY: ByOrigin
  STREAM_PAUSE: ByOrigin
  SEEK_TIMELINE: TimelineSeek
  DRAGGING_TIMELINE: TimelineSeek
  SEEK_QUICK: QuickSeek
  INFO_PANEL_SHOW: PanelRequest
  INFO_PANEL_HIDE: EventOrigin
  LANGUAGES_PANEL_SHOW: PanelRequest
  LANGUAGES_PANEL_HIDE: EventOrigin
  SETTINGS_PANEL_SHOW: PanelRequest
  SETTINGS_PANEL_HIDE: EventOrigin
  /** `muted` is the new state. */
  VOLUME_MUTE: ByOrigin & { muted: boolean }
  VOLUME_CHANGE: ByOrigin & { level: number }
  AUDIO_CHANGE: TrackChoice
  SUBTITLES_CHANGE: TrackChoice
  /** Undefined for the default, here and below. */
  SUBTITLES_FONT_CHANGED: string | undefined
  SUBTITLES_FONT_SIZE_CHANGED: string
  SUBTITLES_FONT_COLOR_CHANGED: string | undefined
  SUBTITLES_BACKGROUND_COLOR_CHANGED: string | undefined
  NEXT_CLICK: ByOrigin
  AUDIO_3D_TOGGLED: ByOrigin & { state: boolean }
  RECORD_CLICK: ByOrigin
  SETTINGS_BITRATE_LEVEL_UPDATED: ByOrigin & { bitrate: string }
}

interface ContentEventValues {
  /** The id of the programme; VIDEO_PLAYBACK_TIME has that of the title. */
  PROGRAM_END: string | undefined
  VIDEO_PLAYBACK_TIME: { id: string | undefined; time: number }
}

interface ZelPlayerUiEventValues {
  VOLUME_MUTE: boolean
  /** 0 while muted. */
  VOLUME_CHANGE: number
  SUBTITLES_CUSTOMIZE: SubtitleStyle
  PLAYER_STATE: PlayerState
  PLAYER_CURRENT_TIME: number
  PLAYER_SEEKED: number
  AD_CLICKTHROUGH: string
  CAST_STATE_CHANGED: CastState
  CAST_ERROR: unknown
}

interface BusEventValues {
  VZL_PLAYLIST_ITEM_SELECTED: { item: PlaylistItem }
  QUICKSEEK_BACK_BUTTON: Event
  QUICKSEEK_FWD_BUTTON: Event
  STREAM_PLAY_BUTTON: ByOrigin
  STREAM_PAUSE_BUTTON: ByOrigin
  CHANNEL_NEXT_BUTTON: Event
  CHANNEL_PREVIOUS_BUTTON: Event
  RIGHT_ARROW_DOWN: KeyboardEvent
  LEFT_ARROW_DOWN: KeyboardEvent
  UP_ARROW_DOWN: KeyboardEvent
  DOWN_ARROW_DOWN: KeyboardEvent
  RIGHT_ARROW_UP: KeyboardEvent
  LEFT_ARROW_UP: KeyboardEvent
  UP_ARROW_UP: KeyboardEvent
  DOWN_ARROW_UP: KeyboardEvent
  ENTER_UP: KeyboardEvent
  BACK_UP: KeyboardEvent
  M_KEY_UP: KeyboardEvent
  R_KEY_UP: KeyboardEvent
  F_KEY_UP: KeyboardEvent
  SPACE_BAR_UP: KeyboardEvent
  NUMERIC_KEY_UP: { event: KeyboardEvent; digit: number }
  PLAYER_ERROR: PlayerErrorInfo
}

type ByText<Names extends Record<string, string>, Values> = {
  [Name in keyof Names as Names[Name]]: Name extends keyof Values ? [value: Values[Name]] : []
}
type UserTable = ByText<typeof UserEvents, UserEventValues>
type ContentTable = ByText<typeof ContentEvents, ContentEventValues>
type PlayerTable = ByText<typeof ZelPlayerUiEvents, ZelPlayerUiEventValues>

/** By text, what each event of the bus carries. */
export type BusTable = UserTable & ContentTable & PlayerTable & ByText<typeof BusEvents, BusEventValues>

type NamedEvents<Table> = {
  [Text in keyof Table]: Table[Text] extends [value: infer Value]
    ? [name: Text, value: Value]
    : [name: Text, value: undefined]
}[keyof Table]

/** What the listeners of each channel receive. A `switch` over the name tells the type of what comes with it. */
export type ChannelTable = {
  userEvent: NamedEvents<UserTable>
  contentEvent: NamedEvents<ContentTable>
  playerEvent: NamedEvents<PlayerTable>
  playerError: [error: PlayerErrorInfo]
}
