import type { Emitter } from '@/emitter'
import {
  createMediaEngines,
  type EngineConfiguration,
  type MediaEngine,
  type MediaEngines,
} from '@/lib/media-engine'
import { mergeConfiguration } from '@/lib/media-engine/configuration'
import { type AudioKind, MediaType, PlayerState, type TextKind } from '../enumerations'
import type { BusTable } from '../events'
import { log } from '../log'
import type { KARDOAgent } from '../metrics'
import type { ConfigStore } from '../player/ConfigStore'
import type { PlayerStore } from '../player/PlayerStore'
import type { KardoAgentConfig, PlayerStream, TrackInfo } from '../types'
import { zelplayeruiVersion } from '../version'
import { holdHiddenAds } from './ad-handlers'
import { baseConfiguration, maxBitrate, maxBitrateOf } from './configuration'
import { PlaybackFollower } from './PlaybackFollower'
import { listenToDebugKey } from './debug-key'
import { positionIn, startOf } from './positions'
import { PreferredTracks } from './PreferredTracks'
import {
  completeLicenceRequest,
  completeLicenceResponse,
  drmConfiguration,
  withoutHeaderValues,
} from './protection'
import { tracksOf } from './tracks'

/** One for the whole page, because it listens to the keys that switch the engines' log. */
let pageEngines: MediaEngines | undefined

/** Controls the media engine for the rest of the player. */
export class PlayerService {
  readonly preferredTracks = new PreferredTracks()
  private video: HTMLVideoElement | undefined
  private container: HTMLElement | undefined
  private engines: MediaEngines | undefined
  private engine: MediaEngine | undefined
  private follower: PlaybackFollower | undefined
  /** Called when the engine goes. */
  private endings: (() => void)[] = []
  private agent: KARDOAgent | undefined
  private protection: PlayerStream['protData']
  /** The host's configuration, which overrides any other at each load. */
  private userConfiguration: EngineConfiguration = {}
  /** The user's limit in kbit/s; -1 is none. */
  private chosenMaxBitrate = -1

  constructor(
    private readonly playerStore: PlayerStore,
    private readonly configStore: ConfigStore,
    private readonly bus: Emitter<BusTable>,
  ) {}

  setHtmlElements(video: HTMLVideoElement, container: HTMLElement): void {
    this.video = video
    this.container = container
  }

  /** Throws when the browser cannot play. */
  createPlayer(engines: MediaEngines = (pageEngines ??= createMediaEngines())): void {
    const { video, container, playerStore, bus } = this
    if (!video || !container) throw 'No video element !!'
    this.engines = engines
    const engine = engines.create(video.id, container)
    const playback = { engine, video, playerStore, bus, stop: () => this.stop() }
    try {
      engine.debugPanel.title = `zelplayerui v${zelplayeruiVersion()} / ${engine.debugPanel.title}`
      engine.configure(baseConfiguration)
      engine.addLicenceRequestFilter((request) => completeLicenceRequest(request, this.protection))
      engine.addLicenceResponseFilter(completeLicenceResponse)
      this.follower = new PlaybackFollower(playback)
    } catch (error) {
      void engine.destroy()
      throw error
    }
    this.engine = engine
    this.endings = [listenToDebugKey(engines), holdHiddenAds(playback, this.configStore)]
  }

  /** Adds `changes` to the host's configuration, for the film that plays and for every later one. */
  setConfig(changes: EngineConfiguration): void {
    this.userConfiguration = mergeConfiguration(this.userConfiguration, changes)
    this.engine?.configure(this.userConfiguration)
    this.limitBitrate()
  }

  /** Measures the films from the next `load` on. A failure is only logged, and the films play. */
  async setKARDOConfig(config: KardoAgentConfig): Promise<void> {
    const { engine, video } = this
    if (!config.enable || !engine || !video) return
    try {
      const { KARDOAgent, PlayerType } = await import('../metrics')
      if (engine !== this.engine) return
      this.agent = new KARDOAgent(config)
      this.agent.init(video, PlayerType.ENGINE, engine)
    } catch (error) {
      log.error('PlayerService - playbacks are not measured: ', error)
    }
  }

  /** Resolves when the film can be played; a failure is an event. */
  load(stream: PlayerStream): Promise<void> {
    const { url, adsUrl, startTime, protData, sorvelMetadata } = stream
    log.info('PlayerService - load stream: ', withoutHeaderValues(stream))
    this.protection = protData
    this.follower?.begin(startTime ?? 0)
    const configuration = {
      autostart: false,
      ...(protData && { drm: drmConfiguration(protData) }),
      ...this.preferredTracks.configuration,
    }
    // Before the engine loads, so that the end of the former film is recorded in that film's session.
    this.agent?.start(url, sorvelMetadata)
    this.running.configure(mergeConfiguration(configuration, this.userConfiguration))
    if (this.configStore.isBitrateLevelEnabled) {
      this.setMaxBitrate(this.configStore.currentBitrateLevel?.value || -1)
    } else this.limitBitrate()
    return this.running.load({ url, ...(adsUrl && { mastUrl: adsUrl }), ...(startTime && { startTime }) })
  }

  isPlaybackInitialized(): boolean {
    return this.follower?.isInitialized ?? false
  }

  /** Rejects when the browser refuses to start. */
  play(): Promise<void> {
    return this.running.play()
  }

  pause(): void {
    this.engine?.pause()
  }

  isPaused(): boolean {
    return this.video?.paused ?? true
  }

  /** Ends the film; the engine can load another. */
  stop(): void {
    // `playerState` may be that of a cast receiver, while a film is still loaded here.
    if (this.playerStore.playerState === PlayerState.STOPPED && !this.isPlaybackInitialized()) return
    this.follower?.end()
    // Before `reset`, while the engine still knows where the film stands.
    this.agent?.stop()
    this.engine?.reset()
  }

  /** Ends the engine; `createPlayer` makes another. */
  reset(): Promise<void> | undefined {
    this.follower?.destroy()
    for (const end of this.endings.splice(0)) end()
    this.agent?.reset()
    const destroyed = this.engine?.destroy()
    this.engine = this.follower = this.agent = undefined
    this.chosenMaxBitrate = -1
    return destroyed
  }

  /** Seconds since the beginning, as everywhere in the player; during a seek, its target. */
  getCurrentTime(): number {
    return positionIn(this.running)
  }

  seek(position: number): void {
    const engine = this.running
    engine.currentTime = position + startOf(engine)
  }

  /** The user's limit in kbit/s; -1 is none. The host's own limit holds in any case. */
  setMaxBitrate(limit: number): void {
    log.debug(`PlayerService - Set max bitrate to ${limit} kbps`)
    this.chosenMaxBitrate = limit
    this.limitBitrate()
  }

  /** For live streams. */
  updateManifestUrl(url: string): void {
    this.running.core.setManifestUrl(url)
  }

  /** For all engines of the page, also those that are still to come. */
  setLogLevel(level: number): void {
    if (this.engines) this.engines.logLevel = level
  }

  showDebug(shown: boolean, element: HTMLElement | null): void {
    this.running.debugPanel.show(shown, element ?? undefined)
    this.playerStore.displayDebug = shown
  }

  /** The user has clicked the advertisement that plays. */
  adClick(): void {
    if (this.playerStore.isPlayingAds) this.running.ads.activate()
  }

  getTracksForType(type: MediaType): TrackInfo[] {
    return this.engine ? tracksOf(this.engine, type) : []
  }

  getSelectedTrackForType(type: MediaType): TrackInfo | undefined {
    return this.getTracksForType(type).find(({ selected }) => selected)
  }

  selectTrack({ mediaType, index }: TrackInfo): void {
    if (mediaType !== MediaType.Audio && mediaType !== MediaType.Text) return
    if (mediaType === MediaType.Audio) this.running.selectedAudioTrack = index
    else this.running.selectedTextTrack = index
    this.preferredTracks.remember(mediaType, this.running)
  }

  isTextEnabled(): boolean {
    return (this.engine?.selectedTextTrack ?? -1) >= 0
  }

  /** Shows the track that is selected, or else the first one. */
  enableText(enabled: boolean): void {
    const engine = this.running
    if (!enabled) {
      engine.selectedTextTrack = -1
      this.preferredTracks.remember(MediaType.Text, engine)
    } else if (!this.isTextEnabled() && engine.textTracks.length > 0) {
      engine.selectedTextTrack = 0
    }
    this.playerStore.textEnabled = this.isTextEnabled()
  }

  setDefaultAudioLanguage(lang: string | undefined, kind?: AudioKind): void {
    this.preferredTracks.prefer(MediaType.Audio, lang, kind)
  }

  setDefaultTextLanguage(lang: string | undefined, kind?: TextKind): void {
    this.preferredTracks.prefer(MediaType.Text, lang, kind)
  }

  /** Sets the lower of the host's and the user's limit, after anything else that was configured. */
  private limitBitrate(): void {
    const own = maxBitrateOf(this.userConfiguration) ?? -1
    const limits = [this.chosenMaxBitrate, own].filter((each) => Number.isFinite(each) && each !== -1)
    const limit = limits.length > 0 ? Math.min(...limits) : -1
    log.debug(`PlayerService - Set config streaming.abr.maxBitrate.video to ${limit} kbps`)
    this.engine?.configure(maxBitrate(limit))
  }

  private get running(): MediaEngine {
    if (!this.engine) throw new Error('The player has no engine')
    return this.engine
  }
}
