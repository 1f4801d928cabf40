/** What a player needs of the media engine. Tests give the player another `MediaEngine`. */
import type { LicenceRequest } from '../licences/licence-request'
import type { ErrorData } from '../errors'

/** Everything that belongs to all engines of the page. */
export interface MediaEngines {
  /**
   * An engine on the video element with this id. Throws when the browser cannot play protected streams. Subtitles are
   * drawn into the first element of `container` that has the class `SUBTITLE_LAYER`.
   */
  create(videoElementId: string, container: HTMLElement): MediaEngine
  readonly version: string
  /** 0 none, 1 error, 2 warning, 3 info, 4 more, 5 debug. Ctrl+Alt+Shift+V switches between 5 and 0. */
  logLevel: number
}

export interface MediaEngine {
  readonly version: string
  /** The merged configuration; not to be changed. */
  readonly configuration: EngineConfiguration
  /** Merges objects key by key, replaces lists and bytes, and clears what is given as `undefined`. Acts at once. */
  configure(changes: EngineConfiguration): void

  /**
   * Prepares a stream without starting it; resolves when it can be played. A load that fails, or is overtaken by
   * `reset` or another `load`, stays pending: failures are "error" events.
   */
  load(request: LoadRequest): Promise<void>
  /** Rejects only when the browser refuses the start; stays pending when something interrupts it. */
  play(): Promise<void>
  pause(): void
  /** Ends the stream and closes its licence. No event comes any more. Ready for `load`. */
  reset(): void
  /** Resolves when nothing is left of the engine. */
  destroy(): Promise<void>

  /** Seconds from the beginning of the film; writing seeks. */
  currentTime: number
  readonly duration: number
  readonly isLive: boolean
  readonly seekRange: { start: number; end: number }
  readonly core: DashCore

  readonly audioTracks: AudioTrack[]
  /** Position in `audioTracks`; -1 before a stream is loaded. */
  selectedAudioTrack: number
  readonly textTracks: TextTrack[]
  /** Position in `textTracks`; -1 is off. */
  selectedTextTrack: number
  readonly qualities: Quality[]

  /** Sees each licence request before it is sent, and may change it. A stored licence needs none. */
  addLicenceRequestFilter(filter: (request: FilteredLicenceRequest) => void): void
  addLicenceResponseFilter(filter: (response: FilteredLicenceResponse) => void): void

  on<Name extends keyof EngineEvents>(name: Name, listener: EngineListener<Name>): void
  off<Name extends keyof EngineEvents>(name: Name, listener: EngineListener<Name>): void

  logLevel: number
  readonly debugPanel: { title: string; show(shown: boolean, element?: HTMLElement): void }
  readonly ads: { activate(): void }
}

export interface LoadRequest {
  url: string
  /** Address of an advertising manifest; none is played. */
  mastUrl?: string
  /** Seconds. */
  startTime?: number
}

/** This engine always plays with its own pipeline, never with the platform's. */
export interface DashCore {
  readonly type: 'dash'
  /** For live streams only, which this engine does not play. */
  setManifestUrl(url: string): void
  readonly videoTrack: { codec: string; mimeType: string } | undefined
}

interface Track {
  /** As the manifest writes it: "fre", "qaa". */
  language: string
  kind: string
  roles: string[]
  /** "visuallyImpaired", "hardOfHearing", or the manifest's own value. */
  accessibility: string[]
  active: boolean
  codec: string
  mimeType: string
}

export interface AudioTrack extends Track {
  /** Position in the list. */
  id: number
  /** Its label in the manifest; may be empty. */
  name: string
}

export interface TextTrack extends Track {
  /** Never empty, and no other text track of the stream has it. */
  name: string
}

export interface Quality {
  width: number
  height: number
  /** Bits per second. */
  bandwidth: number
}

export type FilteredLicenceRequest = LicenceRequest & { drm: string; responseType: 'arraybuffer' }
/** Comes as bytes; a filter may leave a text, as some key systems want it. */
export type FilteredLicenceResponse = { drm: string; data: BufferSource | string }

export interface TrackPreference {
  kind?: string | undefined
  role?: string | undefined
  accessibility?: string | undefined
}

export interface DrmConfiguration {
  /** Licence address by key system; may be empty when a stored licence is used. */
  servers?: Record<string, string>
  advanced?: Record<string, KeySystemOptions>
  /** Which system to take when several are given. */
  drmAgentType?: 'widevine' | 'playready'
}

export interface KeySystemOptions {
  serverCertificate?: Uint8Array<ArrayBuffer>
  /** Licences are kept by the decryption module. */
  persistentStateRequired?: boolean
  /** Stored licences to play with. */
  sessionIds?: string[]
  audioRobustness?: string
  videoRobustness?: string
}

/** Keys that the engine does not know are kept and have no effect. */
export interface EngineConfiguration {
  drm?: DrmConfiguration | undefined
  autostart?: boolean
  /** ISO 639: "fre", "fra" and "fr" are the same. Without a text language no subtitles are shown. */
  preferredAudioLanguage?: string | undefined
  preferredTextLanguage?: string | undefined
  preferredAudioKind?: TrackPreference | undefined
  preferredTextKind?: TrackPreference | undefined
  abr?: { enabled?: boolean; [key: string]: unknown }
  dashConfiguration?: { streaming?: StreamingConfiguration; errors?: Record<string, unknown> }
  [key: string]: unknown
}

export interface StreamingConfiguration {
  /** kbit/s; -1 is none. */
  abr?: { maxBitrate?: { video?: number }; [key: string]: unknown }
  /** Seconds to load ahead. */
  buffer?: {
    stableBufferTime?: number
    bufferTimeAtTopQuality?: number
    bufferTimeAtTopQualityLongForm?: number
    [key: string]: unknown
  }
  gaps?: { jumpGaps?: boolean; smallGapLimit?: number }
  /** Milliseconds after which a request is given up and made again. */
  fragmentRequestTimeout?: number
  cacheInitSegments?: boolean
  [key: string]: unknown
}

export interface EngineFailureEvent {
  category: number
  code: number
  message: string
  data: ErrorData
}

/** What comes with each event beside its `type`. */
export interface EngineEvents {
  /** Once for each load, when duration and tracks can be read. */
  loaded: object
  trackschanged: { emittedBy: 'load' | 'setAudio' | 'setSubtitle' }
  play: object
  pause: object
  playing: object
  waiting: object
  seeking: object
  seeked: object
  timeupdate: object
  ended: object
  /** Of the picture only. */
  qualitychanged: { currentLevel: { bandwidth: number } }
  /** Ends the playback; one for each load at most. */
  error: EngineFailureEvent
  /** A request has failed and is made again. */
  warning: EngineFailureEvent

  // Of live streams and advertising, which this engine does not play.
  endoflivereached: object
  adBreaksLoaded: object
  adTimeUpdated: object
  adBreakStarted: object
  adBreakEnded: object
  adStarted: { id: string; clickThroughUrl: string }
  adLoaded: { duration: number }
  adEnded: object
  adplay: object
  adpause: object
  adActivated: { clickThroughUrl: string }
}

export type EngineEvent<Name extends keyof EngineEvents> = EngineEvents[Name] & { type: Name }
export type EngineListener<Name extends keyof EngineEvents> = (event: EngineEvent<Name>) => void
