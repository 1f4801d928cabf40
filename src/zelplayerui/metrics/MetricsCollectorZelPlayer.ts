/*
 * Derives metrics from the events of a video element and, where the player has a DASH core, from
 * its quality changes. Each video event first passes a check of the playback rate: at ordinary
 * speed it goes on to the base class, while at other speeds only the start of winding and a play
 * are recorded, as actions. The tracks and the duration enter the session once the metadata are
 * there. After `reset` the collector is spent, and a new one is needed to listen again.
 */
import { Action } from './enumerations'
import { MetricsCollector, type PlaybackEvent } from './MetricsCollector'
import type { TrackDescription } from './MetricsSession'
import { FAILED_REQUEST, talvekErrorOfZelPlayer } from './talvek-errors'

interface QualityChange {
  mediaType: string
  oldQuality: number
  newQuality: number
}

/** What a player has to offer that works on a video element without the media engine. */
export interface ZelPlayer {
  getVersion(): string
  isLive(): boolean
  /** Seconds. */
  getDuration(): number
  getTracks(type: 'video' | 'audio'): TrackDescription[]
  /** Undefined where the platform plays the stream by itself. */
  getDashCore():
    | Record<'on' | 'off', (name: 'qualityChangeRendered', listener: (change: QualityChange) => void) => void>
    | undefined
}

const playbackEvents = ['play', 'playing', 'seeking', 'seeked', 'waiting', 'pause'] as const

/** Measures a `ZelPlayer`. It sends no events for errors: its owner passes them to `playerError`. */
export class MetricsCollectorZelPlayer extends MetricsCollector {
  /**
   * Its signal removes all listeners of the video at once. An aborted signal stays aborted.
   */
  private readonly listening = new AbortController()
  /**
   * Kept so that `reset` unsubscribes from the same object that the constructor subscribed to.
   */
  private readonly dashCore: ReturnType<ZelPlayer['getDashCore']>
  /** The film is being wound forward or back, which has been recorded. */
  private isWinding = false

  constructor(
    private readonly player: ZelPlayer,
    private readonly video: HTMLVideoElement,
  ) {
    super()
    const { signal } = this.listening
    for (const name of playbackEvents) video.addEventListener(name, () => this.onVideo(name), { signal })
    video.addEventListener('loadedmetadata', () => this.describe(), { signal })
    const onTime = () => this.session?.updateCurrentPosition(this.position)
    video.addEventListener('timeupdate', onTime, { signal })
    this.dashCore = player.getDashCore()
    this.dashCore?.on('qualityChangeRendered', this.onQualityChange)
  }

  getPlayerId(): string {
    return 'ZelPlayer'
  }

  getPlayerVersion(): string {
    return this.player.getVersion()
  }

  reset(): void {
    this.listening.abort()
    this.dashCore?.off('qualityChangeRendered', this.onQualityChange)
  }

  playerError(error: {
    name: string
    code: number
    message: string
    stop: boolean
    data?: { url?: string }
  }): void {
    const { name, code, message, stop, data } = error
    // Other errors may carry an address too, but it is reported only for a failed request.
    const url = code === FAILED_REQUEST ? data?.url : undefined
    this.onFailure({ name, code, message, stop, url, ocode: talvekErrorOfZelPlayer(code, stop) })
  }

  protected get position(): number {
    return this.video.currentTime
  }

  /**
   * An arrow function in a field keeps `this` and is one and the same function for `on` and `off`.
   * Fields are set right after `super()`, so the constructor can already use it. Changes of the
   * sound's quality are skipped.
   */
  private readonly onQualityChange = ({ mediaType, oldQuality, newQuality }: QualityChange) => {
    if (mediaType === 'video') this.onQuality(newQuality, oldQuality)
  }

  private onVideo(event: PlaybackEvent): void {
    const { playbackRate, seeking } = this.video
    // Rates from 0 to 1 are ordinary playback, slow motion included; 8 or -8 means winding.
    if (playbackRate >= 0 && playbackRate <= 1) {
      this.isWinding = false
      // Waiting during a seek belongs to the seek. The base class sees that only from a recorded
      // seeking state, which does not exist before the film first plays.
      if (event !== 'waiting' || !seeking) this.onPlayback(event)
    } else if (this.isMeasuring && this.session?.hasPlayed) {
      // Winding may bring many seeks, of which only the first is recorded. The next event at
      // ordinary speed clears the mark, so that winding again counts anew.
      if (event === 'seeking' && !this.isWinding) {
        this.isWinding = true
        this.addAction(playbackRate > 1 ? Action.FFWD : Action.FBWD)
      } else if (event === 'play') {
        this.addAction(Action.PLAY)
      }
    }
  }

  private describe(): void {
    const { player } = this
    const duration = player.isLive() ? Infinity : player.getDuration()
    // Only the first picture track is kept, and it comes before the sound, as the session's
    // description requires.
    const tracks = [...player.getTracks('video').slice(0, 1), ...player.getTracks('audio')]
    this.session?.updateSession({ duration, tracks })
  }
}
