import { MediaPlayer, type MediaInfo, type MediaPlayerClass } from 'dashjs'
import { fixedSettings, toDashSettings } from './configuration'
import { fromDashError, type DashError } from './dash-errors'
import { toDeclaredTrack } from './dash-tracks'
import { causeOf, EngineError } from '../errors'
import type { EngineNotifier } from './events'
import { keepLastSeconds } from './last-seconds'
import { findProtectedTracks } from './protected-tracks'
import { watchRequests } from './requests'
import { Seeks } from './seeks'
import type { StreamLicence } from './stream-licence'
import type { Subtitles } from './subtitles'
import { findPreferred, toAudioTracks, toTextTracks } from './tracks'
import type { AudioTrack, EngineConfiguration, Quality, TextTrack } from './types'

/** Events of the video element that are handed on as they come. */
const relayed = ['play', 'pause', 'playing', 'waiting'] as const
/** Handed on only once the film stands at its start: before, the player would save a position that nobody has seen. */
const relayedInPlace = ['seeking', 'seeked', 'timeupdate'] as const

export interface StreamParts {
  video: HTMLVideoElement
  events: EngineNotifier
  configuration: EngineConfiguration
  subtitles: Subtitles
  licence: (onProblem: (error: EngineError) => void) => StreamLicence
}

/** One loaded film, from its manifest to its end. It has a dash.js player of its own, so that nothing outlives it. */
export class Stream {
  /** Where a failed film stopped; the element itself may have gone back to 0. */
  stoppedAt: number | undefined

  private readonly player: MediaPlayerClass = MediaPlayer().create()
  private readonly licence: StreamLicence
  private readonly relaying = new AbortController()
  private readonly seeks: Seeks
  private state: 'loading' | 'loaded' | 'playable' | 'ended' = 'loading'
  private readonly awaited = new Set(['allTextTracksAdded', 'streamInitialized'])
  private startTime = 0
  /** Where the film was sent while it was loading: dash.js has to take it to its start first. */
  private sentTo: number | undefined
  private isUnderWay = false
  /** "ended" was sent, and the film has not played since. */
  private isOver = false
  private onPlayable: () => void = () => undefined

  constructor(private readonly parts: StreamParts) {
    this.licence = parts.licence((error) => this.fail(error))
    this.seeks = new Seeks(this.player, parts.video, this.relaying.signal)
  }

  /** `onPlayable` is called once, unless the stream fails or ends before. */
  open(url: string, startTime: number, onPlayable: () => void): void {
    this.startTime = startTime
    this.onPlayable = onPlayable
    this.relay()
    try {
      this.start(url)
    } catch (error) {
      this.fail(error)
    }
  }

  private start(url: string): void {
    const { player } = this
    const { video, configuration, subtitles } = this.parts
    // dash.js defines its protection events only when it is asked for its own controller. Ours then replaces that.
    player.initialize(undefined, undefined, false)
    player.getProtectionController()
    player.attachProtectionController(
      findProtectedTracks((tracks) => this.state !== 'ended' && this.licence.open(tracks)),
    )
    player.updateSettings(fixedSettings)
    this.configure(configuration)
    player.setCustomInitialTrackSelectionFunction((tracks) => this.chooseInitialTrack(tracks))
    watchRequests(player, video, {
      warn: (error) => this.emitFailure('warning', error),
      fail: (error) => this.fail(error),
    })
    keepLastSeconds(player, video)
    player.on('error', ({ error }: { error: DashError }) => {
      const failure = fromDashError(error)
      if (failure.isFatal) this.fail(failure.error)
      else this.emitFailure('warning', failure.error)
    })
    for (const part of this.awaited) player.on(part, () => this.onPartReady(part))
    player.on('qualityChangeRendered', ({ mediaType, newRepresentation }) => {
      if (mediaType !== 'video' || this.state === 'ended') return
      this.parts.events.emit('qualitychanged', { currentLevel: { bandwidth: newRepresentation.bandwidth } })
    })
    // dash.js has its own clock for the end. If that is first, it stops the element, which then never sends "ended".
    player.on('playbackEnded', ({ isLast }: { isLast: boolean }) => {
      // The player may end the stream at once, while dash.js still handles this event.
      if (isLast) queueMicrotask(() => this.tellEnd())
    })
    player.attachView(video)
    subtitles.attachTo(player)
    player.attachSource(url, this.startTime)
  }

  configure(configuration: EngineConfiguration): void {
    this.player.updateSettings(toDashSettings(configuration))
    this.keepBelowCap()
  }

  /** Applies a new cap at once: dash.js waits until it has another reason to change the quality. */
  private keepBelowCap(): void {
    if (!this.isListed) return
    const current = this.player.getCurrentRepresentationForType('video')
    const allowed = this.player.getRepresentationsByType('video')
    if (!current || !allowed.length || allowed.some(({ id }) => id === current.id)) return
    const best = allowed.reduce((one, other) => (other.bandwidth > one.bandwidth ? other : one))
    this.player.setRepresentationForTypeById('video', best.id)
  }

  log(level: number): void {
    this.player.updateSettings({ debug: { logLevel: level } })
  }

  /** Sends no events from now on; resolves when everything is released. To be called once. */
  async end(): Promise<void> {
    const { video, subtitles } = this.parts
    this.mute()
    // Closed before any `await`: whoever removes or renews the licence next must not find it open.
    const closed = this.licence.close()
    // Wait for "pause", or the next stream would relay it. The wait also lets dash.js finish if one of its own events
    // has led here: it still needs what `destroy` takes away.
    const paused =
      video.paused || new Promise((resolve) => video.addEventListener('pause', resolve, { once: true }))
    video.pause()
    await paused
    this.player.destroy()
    subtitles.remove()
    await closed
  }

  get hasFailed(): boolean {
    return this.stoppedAt !== undefined
  }

  seek(time: number): void {
    if (this.state === 'playable') this.seeks.seek(time)
    else this.sentTo = time
  }

  /** Where the film stands, or will stand in a moment. */
  get currentTime(): number {
    return this.stoppedAt ?? this.sentTo ?? this.seeks.wanted ?? this.parts.video.currentTime
  }

  get audioTracks(): AudioTrack[] {
    const tracks = this.tracksOf('audio').map((info) => toDeclaredTrack(this.player, info))
    return toAudioTracks(tracks, this.selectedAudioTrack)
  }

  get selectedAudioTrack(): number {
    if (!this.isListed) return -1
    return this.tracksOf('audio').indexOf(this.player.getCurrentTrackFor('audio')!)
  }

  set selectedAudioTrack(position: number) {
    const track = this.tracksOf('audio')[position]
    if (!track) return
    this.player.setCurrentTrack(track, true)
    this.parts.events.emit('trackschanged', { emittedBy: 'setAudio' })
  }

  get textTracks(): TextTrack[] {
    const tracks = this.tracksOf('text').map((info) => toDeclaredTrack(this.player, info))
    return toTextTracks(tracks, this.selectedTextTrack)
  }

  get selectedTextTrack(): number {
    return this.isListed ? this.player.getCurrentTextTrackIndex() : -1
  }

  set selectedTextTrack(position: number) {
    if (!this.isListed || position >= this.tracksOf('text').length) return
    this.parts.subtitles.select(this.player, Math.max(-1, position))
    this.parts.events.emit('trackschanged', { emittedBy: 'setSubtitle' })
  }

  get qualities(): Quality[] {
    if (!this.isListed) return []
    return this.player
      .getRepresentationsByTypeUnfiltered('video')
      .map(({ width, height, bandwidth }) => ({ width, height, bandwidth }))
  }

  get videoTrack(): { codec: string; mimeType: string } | undefined {
    const track = this.tracksOf('video')[0]
    return track && toDeclaredTrack(this.player, track)
  }

  private get isListed(): boolean {
    return this.state === 'loaded' || this.state === 'playable'
  }

  private tracksOf(type: 'audio' | 'video' | 'text'): MediaInfo[] {
    return this.isListed ? this.player.getTracksFor(type) : []
  }

  private relay(): void {
    const { video, events } = this.parts
    const { signal } = this.relaying
    for (const name of relayed) video.addEventListener(name, () => events.emit(name, {}), { signal })
    for (const name of relayedInPlace) {
      const relay = () => this.state === 'playable' && events.emit(name, {})
      video.addEventListener(name, relay, { signal })
    }
    video.addEventListener('playing', () => (this.isOver = false), { signal })
    video.addEventListener('ended', () => this.tellEnd(), { signal })
    // After the relays: the "seeked" of the arrival at the start must reach them before the state is "playable".
    video.addEventListener('seeking', () => (this.isUnderWay = true), { signal })
    video.addEventListener('seeked', () => (this.isUnderWay = false), { signal })
    for (const name of ['canplay', 'seeked', 'ended']) {
      video.addEventListener(name, () => this.checkPlayable(), { signal })
    }
  }

  private tellEnd(): void {
    if (this.isOver || this.state === 'ended') return
    this.isOver = true
    this.parts.events.emit('ended', {})
  }

  /** A film is playable when it stands at its start and can go on from there. */
  private checkPlayable(): void {
    const { video } = this.parts
    if (this.state !== 'loaded' || this.isUnderWay || video.seeking) return
    if (video.currentTime < this.startTime - 1) return
    if (video.readyState < HTMLMediaElement.HAVE_FUTURE_DATA && !video.ended) return
    if (this.sentTo !== undefined) {
      this.startTime = Math.min(this.sentTo, video.duration)
      this.sentTo = undefined
      return this.seeks.seek(this.startTime)
    }
    this.state = 'playable'
    this.onPlayable()
  }

  private onPartReady(part: string): void {
    this.awaited.delete(part)
    if (this.awaited.size > 0 || this.state !== 'loading') return
    this.state = 'loaded'
    this.startTime = Math.min(this.startTime, this.parts.video.duration)
    const { preferredTextLanguage, preferredTextKind } = this.parts.configuration
    if (preferredTextLanguage) {
      const preferred = findPreferred(this.textTracks, preferredTextLanguage, preferredTextKind)
      this.parts.subtitles.select(this.player, preferred)
    }
    this.parts.events.emit('trackschanged', { emittedBy: 'load' })
    if (this.state === 'loaded') this.parts.events.emit('loaded', {})
    this.checkPlayable()
  }

  private chooseInitialTrack(infos: MediaInfo[]): MediaInfo[] {
    const { preferredAudioLanguage, preferredAudioKind } = this.parts.configuration
    if (infos[0]?.type !== 'audio' || !preferredAudioLanguage) return infos
    const tracks = toAudioTracks(
      infos.map((info) => toDeclaredTrack(this.player, info)),
      -1,
    )
    const preferred = infos[findPreferred(tracks, preferredAudioLanguage, preferredAudioKind)]
    return preferred ? [preferred] : infos
  }

  private fail(error: unknown): void {
    if (this.state === 'ended') return
    const failure = error instanceof EngineError ? error : new EngineError(8000, causeOf(error))
    this.stoppedAt = this.parts.video.currentTime
    this.mute()
    this.parts.video.pause()
    this.emitFailure('error', failure)
  }

  private mute(): void {
    this.relaying.abort()
    this.state = 'ended'
  }

  private emitFailure(name: 'error' | 'warning', { category, code, message, data }: EngineError): void {
    if (name === 'warning' && this.state === 'ended') return
    this.parts.events.emit(name, { category, code, message, data })
  }
}
