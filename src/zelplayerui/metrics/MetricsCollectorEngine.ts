/*
 * Translates the events of the media engine into metrics of the current session. The constructor
 * subscribes once for the collector's whole life; playback, quality and failures then go through
 * the handlers of the base class, which record nothing while there is no session. When a film has
 * loaded, its tracks are written into the session, and later quality changes are looked up in that
 * description. The choice of sound and subtitles is recorded when the film first plays and after
 * that at each change.
 */
import type { EngineFailureEvent, EngineListener, MediaEngine } from '@/lib/media-engine'
import { listenToEngine } from '@/lib/media-engine/listen'
import { Action } from './enumerations'
import { errorName } from './error-codes'
import { MetricsCollector, type PlaybackEvent } from './MetricsCollector'
import type { TrackDescription } from './MetricsSession'
import { talvekErrorOfEngine } from './talvek-errors'

const BAD_HTTP_STATUS = 1001

type Track = MediaEngine['textTracks' | 'audioTracks'][number]

export class MetricsCollectorEngine extends MetricsCollector {
  /**
   * A field, not a method, because `listenToEngine` returns the function that ends the listening.
   */
  readonly reset: () => void

  constructor(private readonly engine: MediaEngine) {
    super()
    const onPlayback: EngineListener<PlaybackEvent> = ({ type }) => this.onPlayback(type)
    this.reset = listenToEngine(engine, {
      loaded: () => this.describe(),
      play: onPlayback,
      playing: onPlayback,
      seeking: onPlayback,
      seeked: onPlayback,
      waiting: onPlayback,
      pause: onPlayback,
      // Keeps the place that a later seek is recorded from: with the last update at 40 s and a
      // jump to 100 s, the metric gets `position` 40 and `newPosition` 100.
      timeupdate: () => this.session?.updateCurrentPosition(this.position),
      qualitychanged: ({ currentLevel }) => this.onBandwidth(currentLevel.bandwidth),
      trackschanged: ({ emittedBy }) => {
        // Choices made before the film first plays are no changes; `onFirstPlaying` records their
        // outcome once. Track changes from other sources than the two setters are ignored.
        if (!this.session?.hasPlayed) return
        if (emittedBy === 'setAudio') this.addAudioChange()
        if (emittedBy === 'setSubtitle') this.addSubtitleChange()
      },
      error: (event) => this.onEngineFailure(event, true),
      warning: (event) => this.onEngineFailure(event, false),
    })
  }

  getPlayerId(): string {
    return 'dash.js'
  }

  getPlayerVersion(): string {
    return this.engine.version
  }

  protected get position(): number {
    return this.engine.currentTime
  }

  protected override onFirstPlaying(): void {
    this.addAudioChange()
    this.addSubtitleChange()
  }

  /**
   * The picture has to be the first track, because `onBandwidth` looks for the qualities there.
   * They keep the engine's order, so their indexes agree with it.
   */
  private describe(): void {
    const { isLive, duration, qualities, core, audioTracks } = this.engine
    const picture: TrackDescription = {
      mediaType: 'video',
      codec: core.videoTrack?.codec ?? '',
      mimeType: core.videoTrack?.mimeType ?? '',
      qualities: qualities.map(({ width, height, bandwidth }) => ({ width, height, bitrate: bandwidth })),
    }
    const sound = audioTracks.map(({ codec, mimeType }) => ({ mediaType: 'audio' as const, codec, mimeType }))
    this.session?.updateSession({ duration: isLive ? Infinity : duration, tracks: [picture, ...sound] })
  }

  /**
   * Finds the index by equal bandwidth: with 1000000 and 3000000 described, 3000000 gives 1. A
   * bandwidth that is not described gives -1; of two equal ones the first counts.
   */
  private onBandwidth(bandwidth: number): void {
    const qualities = this.session?.getSession().tracks[0]?.qualities ?? []
    this.onQuality(qualities.findIndex(({ bitrate }) => bitrate === bandwidth))
  }

  private addAudioChange(): void {
    const { audioTracks, selectedAudioTrack } = this.engine
    const track = audioTracks[selectedAudioTrack]
    // With no track selected, the action is recorded without details.
    this.addAction(Action.CHANGE_AUDIO, track && `id:${track.id};${describeTrack(track)}`)
  }

  private addSubtitleChange(): void {
    const { textTracks, selectedTextTrack } = this.engine
    const track = textTracks[selectedTextTrack]
    this.addAction(Action.CHANGE_SUBT, track && describeTrack(track))
  }

  /**
   * An error ends the measuring of playback until the next session, a warning does not. The
   * address goes along only for a bad HTTP status.
   */
  private onEngineFailure({ category, code, message, data }: EngineFailureEvent, stop: boolean): void {
    this.onFailure({
      name: errorName(code),
      code,
      ocode: talvekErrorOfEngine(category, code, stop, data?.code),
      message,
      stop,
      url: code === BAD_HTTP_STATUS ? data?.uri : undefined,
    })
  }
}

/**
 * Gives, for instance, "lang:fr;kind:main". Empty parts are left out, except the language, and
 * only the first accessibility entry counts.
 */
function describeTrack({ language, kind, accessibility: [accessibility] }: Track): string {
  const parts = [
    `lang:${language}`,
    kind && `kind:${kind}`,
    accessibility && `accessibility:${accessibility}`,
  ]
  return parts.filter(Boolean).join(';')
}
