/*
 * Plays one film at a time in a given video element, building a fresh `Stream` for each load. The
 * notifier, the licence filters, the keys and the merged configuration belong to the engine and
 * are handed to each stream in turn. Starts are kept in order by promises: `ended` holds back a
 * stream until the former one has closed, and `leaving` does the same between two engines on one
 * element. The track and quality getters give an empty list or -1 while there is no stream.
 */
import type { RequestKeySystemAccess } from '../licences/key-system'
import { mergeConfiguration } from './configuration'
import { DebugPanel } from './debug-panel'
import { EngineNotifier } from './events'
import { Stream } from './stream'
import { StreamLicence, VideoKeys, type LicenceFilters } from './stream-licence'
import { Subtitles } from './subtitles'
import type {
  AudioTrack,
  DashCore,
  EngineConfiguration,
  EngineEvents,
  EngineListener,
  LoadRequest,
  MediaEngine,
  Quality,
  TextTrack,
} from './types'

/** A promise that never settles, for a `play` that can't begin or is interrupted. */
const never = () => new Promise<never>(() => undefined)

/** Settles when the element's last engine has released its keys, and another engine can use the element. */
const leaving = new WeakMap<HTMLVideoElement, Promise<unknown>>()

export interface DashEngineOptions {
  video: HTMLVideoElement
  container: HTMLElement
  requestKeySystemAccess: RequestKeySystemAccess
  /** Of dash.js. */
  version: string
  logLevel: number
  onDestroy: () => void
}

export class DashEngine implements MediaEngine {
  readonly version: string
  readonly isLive = false
  readonly ads = { activate: () => undefined }
  readonly core: DashCore
  readonly debugPanel: DebugPanel
  configuration: EngineConfiguration = {}

  private readonly events = new EngineNotifier()
  private readonly filters: LicenceFilters = { request: [], response: [] }
  private readonly video: HTMLVideoElement
  private readonly keys: VideoKeys
  private stream: Stream | undefined
  /** The last load, until `reset`: so a load notices when it has been overtaken. */
  private loading: { startTime: number } | undefined
  /** Settles when the last stream has closed its licence. No other stream may start before. */
  private ended: Promise<unknown>

  constructor(private readonly options: DashEngineOptions) {
    const { video, version, requestKeySystemAccess } = options
    this.video = video
    this.version = version
    // An engine made while another is still leaving this element makes its first load wait for
    // that one.
    this.ended = leaving.get(video) ?? Promise.resolve()
    this.keys = new VideoKeys(video, requestKeySystemAccess)
    // The panel reads `version` in its constructor, so that field has to be set before.
    this.debugPanel = new DebugPanel(this, video)
    // An arrow function, because inside the getter below `this` would be `core` and not the
    // engine. It looks up the stream at each call and so follows every load.
    const videoTrack = () => this.stream?.videoTrack
    this.core = {
      type: 'dash',
      setManifestUrl: () => undefined,
      get videoTrack() {
        return videoTrack()
      },
    }
  }

  configure(changes: EngineConfiguration): void {
    this.configuration = mergeConfiguration(this.configuration, changes)
    this.stream?.configure(this.configuration)
  }

  get logLevel(): number {
    return this.options.logLevel
  }

  set logLevel(level: number) {
    this.options.logLevel = level
    this.stream?.log(level)
  }

  /**
   * Resolves when the stream calls `resolve`. A load that is overtaken while it waits stays
   * pending: its `loading` object is no longer the current one, so it returns without making a
   * stream.
   */
  load({ url, startTime = 0 }: LoadRequest): Promise<void> {
    this.reset()
    const loading = (this.loading = { startTime })
    return new Promise((resolve) => {
      void this.ended.then(() => {
        if (loading !== this.loading) return
        // Read only after the wait, so that calls to `configure` made in the meantime still count.
        const { video, events, configuration, filters, keys } = this
        this.stream = new Stream({
          video,
          events,
          configuration,
          subtitles: new Subtitles(video, this.options.container),
          // Uses the configuration as it was when the stream started, even if `configure` has
          // replaced it since.
          licence: (onProblem) => new StreamLicence(keys, configuration.drm ?? {}, filters, onProblem),
        })
        this.stream.log(this.logLevel)
        // The start time is read this late because `currentTime` may have changed it during the
        // wait: after a load at 0, setting 90 opens the film at 90, and -5 opens it at 0.
        this.stream.open(url, Math.max(0, loading.startTime), resolve)
      })
    })
  }

  async play(): Promise<void> {
    // Without a film the element would remember the call, and start the next film by itself.
    if (!this.stream || this.stream.hasFailed) return never()
    // Only a refusal by the browser's autoplay rules reaches the caller; after any other rejection
    // the promise never settles.
    return this.video.play().catch((error: DOMException) => {
      if (error.name === 'NotAllowedError') throw error
      return never()
    })
  }

  pause(): void {
    this.video.pause()
  }

  /**
   * Without a stream `ended` stays as it is, so a second reset does not shorten the wait for the
   * first. A failed end is reported and then counts as settled, or no later load could start.
   */
  reset(): void {
    this.loading = undefined
    const { stream } = this
    this.stream = undefined
    if (stream) this.ended = stream.end().catch(reportError)
  }

  /**
   * The keys are released only after the stream has ended. The caller sees a failed release,
   * whereas the promise in `leaving` swallows it, so that the next engine can still start.
   */
  destroy(): Promise<void> {
    this.options.onDestroy()
    this.debugPanel.show(false)
    this.reset()
    const left = this.ended.then(() => this.keys.release())
    leaving.set(this.video, left.catch(reportError))
    return left
  }

  get currentTime(): number {
    return this.stream?.currentTime ?? this.video.currentTime
  }

  /**
   * Seeks in a running stream, moves the start of a load that still waits, and does nothing when
   * neither exists.
   */
  set currentTime(time: number) {
    if (this.stream) this.stream.seek(time)
    else if (this.loading) this.loading.startTime = time
  }

  get duration(): number {
    // The element's duration is NaN until its metadata is there; that becomes 0.
    return this.video.duration || 0
  }

  get seekRange(): { start: number; end: number } {
    return { start: 0, end: this.duration }
  }

  get audioTracks(): AudioTrack[] {
    return this.stream?.audioTracks ?? []
  }

  get selectedAudioTrack(): number {
    return this.stream?.selectedAudioTrack ?? -1
  }

  set selectedAudioTrack(position: number) {
    if (this.stream) this.stream.selectedAudioTrack = position
  }

  get textTracks(): TextTrack[] {
    return this.stream?.textTracks ?? []
  }

  get selectedTextTrack(): number {
    return this.stream?.selectedTextTrack ?? -1
  }

  set selectedTextTrack(position: number) {
    if (this.stream) this.stream.selectedTextTrack = position
  }

  get qualities(): Quality[] {
    return this.stream?.qualities ?? []
  }

  addLicenceRequestFilter(filter: LicenceFilters['request'][number]): void {
    this.filters.request.push(filter)
  }

  addLicenceResponseFilter(filter: LicenceFilters['response'][number]): void {
    this.filters.response.push(filter)
  }

  on<Name extends keyof EngineEvents>(name: Name, listener: EngineListener<Name>): void {
    this.events.on(name, listener)
  }

  off<Name extends keyof EngineEvents>(name: Name, listener: EngineListener<Name>): void {
    this.events.off(name, listener)
  }
}
