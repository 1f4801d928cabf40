/** The records that a host gives to the player and gets from it. Times are in seconds unless said otherwise. */
import type {
  AudioKind,
  Breakpoint,
  Colors,
  ContributorsType,
  ControlBarZone,
  ControlBarZonePosition,
  CsaLevel,
  MediaType,
  MessageType,
  PlaylistType,
  RecordStatus,
  ServiceType,
  SubtitleFonts,
  SubtitleSize,
  TextKind,
  VideoType,
} from './enumerations'

/** "md" is that layout alone, "md+" also the wider ones, "md-" also the narrower ones; a list names each layout. */
export type BreakpointRule = Breakpoint | `${Breakpoint}${'+' | '-'}` | readonly Breakpoint[]

export interface InitOptions {
  type?: ServiceType
  /** Keep the user's subtitle style and volume in the browser's local storage; both on when not given. */
  useStorageForCustomSubtitleStyle?: boolean
  useStorageForVolume?: boolean
  /** Tell the host of every change of the playback time. */
  emitPlayerTimeUpdate?: boolean
  /** Where the header shows its back button; nowhere when not given. */
  enableBackForBreakpoints?: BreakpointRule
  /** Show it in fullscreen at any width, too. */
  enableBackInFullscreen?: boolean
  /** Nothing is measured when not given. */
  kardoAgentConfig?: KardoAgentConfig
  adInsertionConfig?: AdInsertionConfig
}

/** How the player treats the advertisements of a stream. */
export interface AdInsertionConfig {
  enable: boolean
  /** A click on an advertisement opens the advertiser's site, unless this is false. */
  openClickThroughUrl?: boolean
  /** An advertisement waits while nobody sees the page, unless this is false. */
  handleVisiblityChange?: boolean
}

/** How the player measures its playbacks for the operator. */
export interface KardoAgentConfig {
  enable: boolean
  /** Where the records are posted to: a collector on this machine when not given, nowhere when it is empty. */
  serverUrl?: string
  /** Seconds between two records of a playback, 300 when not given; 0 is none between the first and the last. */
  recurrentMetricsInterval?: number
  /** Milliseconds; 5000 when not given. */
  metricsPostTimeout?: number
  /** Report each action, change of quality and error at once, too. */
  sendRealTimeEvents?: boolean
  eventsFilter?: MetricsFilters
}

/** What a record keeps of its lists of actions, errors and changes of quality. */
export type MetricsFilters = Partial<Record<'usage' | 'error' | 'profil', MetricsFilter>>
/** So many from the beginning and so many from the end; all when neither is given. */
export type MetricsFilter = { first?: number; last?: number }

export interface PlayerStream {
  /** Address of the manifest. */
  url: string
  startTime?: number
  /** Address of an advertising manifest. */
  adsUrl?: string
  /** By key system, such as "com.widevine.alpha". */
  protData?: Record<string, KeySystemProtection>
  /** For the operator's records of this playback. */
  sorvelMetadata?: SorvelMetadata
  /** For the host's own use: the player does not read it. */
  userData?: unknown
}

/** What only the host can say of a playback that is measured. */
export interface SorvelMetadata {
  /** One is made up when not given. */
  sessionId?: string | undefined
  /** Replaces the `serverUrl` of `KardoAgentConfig` for this playback. */
  serverUrl?: string | undefined
  pfsSessionId?: string | undefined
  urlPFS?: string | undefined
  uuid?: string | undefined
  terminalId?: string | undefined
  modelName?: string | undefined
  firmwareVersion?: string | undefined
  macAddress?: string | undefined
  /** The kind of network. */
  bearer?: string | undefined
  applicationName?: string | undefined
  applicationVersion?: string | undefined
  /** "I" for the internet, the default; "M" for a mobile network. */
  clientType?: 'I' | 'M' | undefined
  contentId?: string | undefined
  contentType?: string | undefined
  startPosition?: number | undefined
  userData?: unknown
}

export interface KeySystemProtection {
  /** Address of the licence server, which is not asked when the licence is stored. */
  serverURL?: string
  /** In base64. */
  serverCertificate?: string
  /** "persistent-license" keeps the licence in the decryption module. */
  sessionType?: string
  /** Id of the session that stored the licence. */
  sessionId?: string
  audioRobustness?: string
  videoRobustness?: string
  /** 0 or more prefers this key system. */
  priority?: number
  withCredentials?: boolean
  httpRequestHeaders?: Record<string, string>
}

/** What plays, as the player tells it to the user. */
export interface ContentData {
  id?: string
  type?: VideoType
  title?: string
  summary?: string
  shortSummary?: string
  genre?: string | string[]
  productionDate?: string
  /** ISO 3166, three letters. */
  productionCountries?: string[]
  /** In milliseconds for a recording. */
  duration?: number
  csa?: CsaLevel
  covers?: Cover[]
  contributors?: Partial<Record<ContributorsType, Person[]>>
  episodeNumber?: number
  season?: { episodesCount?: number; number: number; serieTitle: string }
  audioDescription?: boolean
  hearingImpaired?: boolean
  channelInfo?: { name?: string; logos?: { square?: string } }
  /** Start of a live programme, in seconds since the epoch. */
  diffusionDate?: number
  recordStatus?: RecordStatus
  recordStartTime?: number
  /** In milliseconds since the epoch. */
  recordEndTime?: number
}

/** `format` is "COVER", "BANNER_1", "RATIO_16_9" or "RATIO_4_3". */
export type Cover = { format: string; url?: string }
export type Person = { firstName?: string; lastName?: string }

export interface ChannelData {
  id: string
  name?: string
  /** The number that the user types for the channel. */
  zappingNumber?: number
  logos?: { default?: string; square?: string }
  /** False when the user has not subscribed to it. */
  hasAccess?: boolean
  currentProgram?: ContentData
  nextProgram?: ContentData
}

export interface Playlist {
  type: PlaylistType
  title?: string
  items: PlaylistItem[]
}

export interface PlaylistItem {
  /** Its duration, unlike that of other contents, is in minutes. */
  content: ContentData
  stream: PlayerStream | (() => PlayerStream | Promise<PlayerStream>)
  startTime?: number
}

export interface TrackInfo {
  mediaType: MediaType
  /** Position in the engine's list, by which the track is selected. */
  index: number
  id: string
  /** As the stream writes it: "fre", "qaa". */
  lang: string
  kind: AudioKind | TextKind | string
  selected: boolean
  /** Only tracks that a cast receiver reports have one. */
  name?: string
}

/** What is not set is the stream's own. */
export interface SubtitleStyle {
  font?: SubtitleFonts | string | undefined
  fontSize?: SubtitleSize | string | undefined
  fontColor?: Colors | string | undefined
  backgroundColor?: Colors | string | undefined
}

/** What ended a playback. */
export interface PlayerErrorInfo {
  /** 1 network, 3 media, 6 content protection. */
  category: number
  code: number
  /** The name of the code; "BAD_HTTP_STATUS" is followed by "_MANIFEST" or "_CONTENT". */
  message: string | undefined
  /** In the words of the engine or of the decryption module. */
  extMessage: string
  data: unknown
}

export interface BitrateLevel {
  id: string
  name?: string
  label?: string
  /** kbit/s. */
  value: number
}

/** A button of the host's own in the control bar or in the header. */
export interface HostAction {
  id: string
  controlBar?: ControlBarZone
  position?: ControlBarZonePosition
  /** Address of the icon. `html` is the icon's markup, which wins if both are given. */
  url?: string
  html?: string
  ariaLabel?: string
  clickHandler?: (event: Event) => void
}

/** What the information panel shows, by breakpoint. */
export type InfoDisplayConfiguration = Partial<Record<Breakpoint | 'default', InfoDisplay>>
export interface InfoDisplay {
  contributorOrder?: ContributorsType[]
  /** 0 is no limit, here and below. */
  contributorMaxCategory?: number
  contributorMaxPerson?: Partial<Record<ContributorsType, number>>
  displayShortSummary?: boolean
}

export interface MessageBoxOptions {
  type?: MessageType
  /** Stands in place of the icon. */
  title?: string
  /** Markup, as is `shortContent`, which small players show. */
  content: string
  shortContent?: string
  button1?: MessageBoxButton
  button2?: MessageBoxButton
  closeBtn?: boolean
  closeBtnCb?: () => void
  defaultButton?: boolean
  /** Covers the whole player. */
  fullscreen?: boolean
}
export interface MessageBoxButton {
  label: string
  aria?: string
  highlight?: boolean
  cb?: () => void
}

/** A title that a cast receiver knows how to find. */
export interface CastRequest {
  entity: string
  credentials?: string
  /** Seconds. */
  currentTime?: number
  customData?: object
}

export interface AdClip {
  id: string
  clipThroughUrl: string
  duration?: number
}
