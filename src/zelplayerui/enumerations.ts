/** Named values that the player shares with its host. */

/** Where each layout begins: width of the player in pixels. */
export const Breakpoints = { sm: 0, md: 768, lg: 1280, xl: 1680 } as const
export type Breakpoint = keyof typeof Breakpoints

/** What an operation throws, or rejects with: the bare text. */
export const ErrorType = {
  NOT_INITIALIZED: 'zelplayerui is not initialized',
  ALREADY_INITIALIZED: 'zelplayerui is already initialized',
  NOT_ALLOWED_STYLE_COLOR_COUPLE: 'font and background colors couple are not allowed',
} as const
export type ErrorType = (typeof ErrorType)[keyof typeof ErrorType]

/** The service that the player is set up for. It chooses the controls and what the arrow keys do. */
export const ServiceType = { LIVE: 'LIVE', ONDEMAND: 'ONDEMAND', ONDEMANDLIGHT: 'ONDEMANDLIGHT' } as const
export type ServiceType = (typeof ServiceType)[keyof typeof ServiceType]

export const PlayerState = {
  PLAY: 'PLAY',
  PLAYING: 'PLAYING',
  BUFFERING: 'BUFFERING',
  STOPPED: 'STOPPED',
  PAUSED: 'PAUSED',
} as const
export type PlayerState = (typeof PlayerState)[keyof typeof PlayerState]

export const MessageType = { Default: 'DEFAULT', Error: 'ERROR', Warning: 'WARNING', Info: 'INFO' } as const
export type MessageType = (typeof MessageType)[keyof typeof MessageType]

export const PlaylistType = { SEASON: 'SEASON', PACK: 'PACK' } as const
export type PlaylistType = (typeof PlaylistType)[keyof typeof PlaylistType]

export const SubtitleFonts = {
  ARIAL: 'Arial',
  TIMES_NEW_ROMAN: 'Times New Roman',
  GEORGIA: 'Georgia',
} as const
export type SubtitleFonts = (typeof SubtitleFonts)[keyof typeof SubtitleFonts]

export const SubtitleSize = {
  ONE: '1rem',
  ONE_AND_A_HALF: '1.5rem',
  TWO: '2rem',
  TWO_AND_A_HALF: '2.5rem',
  THREE: '3rem',
  FOUR: '4rem',
  FIVE: '5rem',
} as const
export type SubtitleSize = (typeof SubtitleSize)[keyof typeof SubtitleSize]

/** The colours of subtitles and of their background. */
export const Colors = {
  WHITE: '#ffffff',
  BLACK: '#000000',
  BLUE: '#0000ff',
  YELLOW: '#ffff00',
  LIGHT_GREEN: '#d6ffc8',
  PINK: '#ffb2ef',
  PURPLE: '#ad008a',
  RED: '#c11000',
  GREEN: '#007018',
  BROWN: '#925100',
} as const
export type Colors = (typeof Colors)[keyof typeof Colors]

const { WHITE, BLACK, BLUE, YELLOW, LIGHT_GREEN, PINK, PURPLE, RED, GREEN, BROWN } = Colors

/** Text in `color` cannot be read on any of `array`, nor the other way round. */
export const FORBIDDEN_COLOR_COUPLE: readonly { color: Colors; array: readonly Colors[] }[] = [
  { color: WHITE, array: [WHITE, YELLOW, LIGHT_GREEN, PINK] },
  { color: BLACK, array: [BLACK, BLUE, GREEN, BROWN] },
  { color: BLUE, array: [BLUE, BLACK, PURPLE, RED, GREEN, BROWN] },
  { color: YELLOW, array: [YELLOW, WHITE, LIGHT_GREEN, PINK] },
  { color: LIGHT_GREEN, array: [LIGHT_GREEN, WHITE, YELLOW] },
  { color: PINK, array: [PINK, WHITE, YELLOW, RED] },
  { color: PURPLE, array: [PURPLE, BLUE, RED, GREEN, BROWN] },
  { color: RED, array: [RED, BLUE, PINK, PURPLE] },
  { color: GREEN, array: [GREEN, BLACK, BLUE, PURPLE] },
  { color: BROWN, array: [BROWN, BLACK, BLUE, PURPLE] },
]

/** The age from which a title may be seen. */
export enum CsaLevel {
  ALL = 1,
  CSA10,
  CSA12,
  CSA16,
  CSA18,
}

export const VideoType = { MOVIE: 'MOVIE', EPISODE: 'EPISODE', RECORD: 'RECORD', REPLAY: 'REPLAY' } as const
export type VideoType = (typeof VideoType)[keyof typeof VideoType]

export const RecordStatus = { RECORDED: 'RECORDED', RECORDING: 'IN_RECORDING' } as const
export type RecordStatus = (typeof RecordStatus)[keyof typeof RecordStatus]

/** How the user did something. */
export const EventOrigin = {
  KEY_PRESS: 'key_press',
  MOUSE_CLICK: 'button_click',
  ZONE_TAP: 'zone_tap',
} as const
export type EventOrigin = (typeof EventOrigin)[keyof typeof EventOrigin]

export const SeekOrigin = { DRAG: 'drag', CLICK: 'click' } as const
export type SeekOrigin = (typeof SeekOrigin)[keyof typeof SeekOrigin]

export const ContentType = { OTHER: 'OTHER', EPISODE: 'EPISODE' } as const
export type ContentType = (typeof ContentType)[keyof typeof ContentType]

/** In the order in which credits are shown. */
export const ContributorsType = {
  DIRECTORS: 'directors',
  ACTORS: 'actors',
  PRODUCERS: 'producers',
  PRESENTERS: 'presenters',
  CHOREGRAPHS: 'choregraphs',
  STAGEDIRECTORS: 'stageDirectors',
} as const
export type ContributorsType = (typeof ContributorsType)[keyof typeof ContributorsType]

export const ControlBarZone = {
  PLAYBACK_CONTROL_BAR: 'PLAYBACK_CONTROL_BAR',
  TOOLS_CONTROL_BAR: 'TOOLS_CONTROL_BAR',
} as const
export type ControlBarZone = (typeof ControlBarZone)[keyof typeof ControlBarZone]

export const ControlBarZonePosition = {
  CONTROL_BAR_START: 'CONTROL_BAR_START',
  CONTROL_BAR_MIDDLE: 'CONTROL_BAR_MIDDLE',
  CONTROL_BAR_END: 'CONTROL_BAR_END',
} as const
export type ControlBarZonePosition = (typeof ControlBarZonePosition)[keyof typeof ControlBarZonePosition]

export const CastState = {
  NO_DEVICES_AVAILABLE: 'NO_DEVICES_AVAILABLE',
  NOT_CONNECTED: 'NOT_CONNECTED',
  CONNECTING: 'CONNECTING',
  CONNECTED: 'CONNECTED',
} as const
export type CastState = (typeof CastState)[keyof typeof CastState]

export const ChallengeFormatType = { OCTET_STREAM: 'octet-stream', TEXT: 'text' } as const
export type ChallengeFormatType = (typeof ChallengeFormatType)[keyof typeof ChallengeFormatType]

export const AudioKind = {
  Alternative: 'alternative',
  Descriptions: 'descriptions',
  Main: 'main',
  /** For the visually impaired. */
  MainDesc: 'main-desc',
  Translation: 'translation',
  Commentary: 'commentary',
  /** For the hard of hearing. */
  Clean: 'clean',
} as const
export type AudioKind = (typeof AudioKind)[keyof typeof AudioKind]

export const TextKind = {
  /** For the hard of hearing. */
  Captions: 'captions',
  Subtitles: 'subtitles',
  Descriptions: 'descriptions',
  Chapters: 'chapters',
  Metadata: 'metadata',
} as const
export type TextKind = (typeof TextKind)[keyof typeof TextKind]

export const MediaType = { Video: 'video', Audio: 'audio', Text: 'text', Image: 'image' } as const
export type MediaType = (typeof MediaType)[keyof typeof MediaType]

/** Levels of the player's log; the media engine's log has a scale of its own. */
export enum LogLevel {
  NONE,
  ERROR,
  WARN,
  INFO,
  DEBUG,
}
