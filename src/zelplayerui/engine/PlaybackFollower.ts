import { type EngineFailureEvent, ErrorCodes } from '@/lib/media-engine'
import { type EngineHandlers, listenToEngine } from '@/lib/media-engine/listen'
import { MediaType, PlayerState } from '../enumerations'
import { BusEvents, ContentEvents, ZelPlayerUiEvents } from '../events'
import { log } from '../log'
import type { PlayerErrorInfo } from '../types'
import { adHandlers } from './ad-handlers'
import type { Playback } from './playback'
import { durationOf, positionIn } from './positions'
import { tracksOf } from './tracks'

const BAD_HTTP_STATUS = 1001
/** Seconds of progress after which a film counts as playing again, even when the engine does not say so. */
const PROGRESS = 0.1
const DURATION_INTERVAL = 1000

/** Keeps the player store in step with the engine, and tells the bus what the engine reports. */
export class PlaybackFollower {
  /** A film is loaded and has not ended. */
  isInitialized = false
  /** The film has come to its end, and can be played again from there. */
  private isOver = false
  /** Where the film stood when it had to wait. */
  private waitedAt = NaN
  private durationTimer: ReturnType<typeof setInterval> | undefined
  /** Set from the error of a film until the film is stopped or another begins. */
  private failureTimer: ReturnType<typeof setTimeout> | undefined
  private readonly stopListening: () => void

  constructor(private readonly playback: Playback) {
    const handlers = { ...this.createHandlers(), ...adHandlers(playback) }
    const endings = [logged(handlers), handlers].map((each) => listenToEngine(playback.engine, each))
    this.stopListening = () => endings.forEach((end) => end())
  }

  /** Another film begins, at this second. */
  begin(startTime: number): void {
    this.leaveFilm()
    const { playerStore } = this.playback
    playerStore.currentTime = startTime
    playerStore.duration = Infinity
    playerStore.playerState = PlayerState.BUFFERING
    playerStore.isPlayingAds = false
    playerStore.currentAdClip = undefined
  }

  /** The film is over, whatever the reason. */
  end(): void {
    this.leaveFilm()
    const { playerStore } = this.playback
    playerStore.playerState = PlayerState.STOPPED
    playerStore.isPlayingAds = false
    playerStore.currentAdClip = undefined
  }

  destroy(): void {
    this.leaveFilm()
    this.stopListening()
  }

  private createHandlers(): EngineHandlers {
    const { engine, video, playerStore, bus } = this.playback
    /** Ignores the event during advertising, which has a state of its own, and once the film is over. */
    const inFilm = (act: () => void) => () => {
      if (!playerStore.isPlayingAds && !this.isOver) act()
    }
    /** Begins a film again that is over. Only `play` and `seeking` do that. */
    const takingOn = (act: () => void) => () => {
      if (this.isOver) this.enterFilm()
      inFilm(act)()
    }
    const enter = (state: PlayerState) => {
      playerStore.playerState = state
      this.waitedAt = NaN
    }
    return {
      loaded: () => {
        this.enterFilm()
        bus.emit(ZelPlayerUiEvents.PLAYER_LOADED_METADATA)
      },
      timeupdate: () => this.onTimeUpdate(),
      ended: () => {
        bus.emit(ContentEvents.VIDEO_END)
        // A listener may have begun the next film.
        if (!this.isInitialized) return
        this.end()
        this.isOver = true
      },
      play: takingOn(() => (playerStore.playerState = PlayerState.PLAY)),
      pause: inFilm(() => {
        playerStore.playerState = PlayerState.PAUSED
        this.followDuration()
      }),
      playing: inFilm(() => {
        enter(PlayerState.PLAYING)
        clearInterval(this.durationTimer)
      }),
      waiting: inFilm(() => enter(PlayerState.BUFFERING)),
      seeking: takingOn(() => enter(PlayerState.BUFFERING)),
      seeked: inFilm(() => {
        bus.emit(ZelPlayerUiEvents.PLAYER_SEEKED, positionIn(engine))
        enter(video.paused ? PlayerState.PAUSED : PlayerState.PLAYING)
      }),
      trackschanged: () => {
        bus.emit(BusEvents.PLAYER_TRACKS_CHANGED)
        playerStore.audioTracks = tracksOf(engine, MediaType.Audio)
        playerStore.textTracks = tracksOf(engine, MediaType.Text)
        playerStore.textEnabled = engine.selectedTextTrack >= 0
      },
      error: (event) => this.onError(event),
      warning: ({ code, message, data }) => {
        log.warn('PlayerService - onPlayerWarning: ', code, message, data)
        if (code === BAD_HTTP_STATUS && data.type === 'MANIFEST' && data.status === 403) {
          bus.emit(ZelPlayerUiEvents.PLAYER_LIVE_MANIFEST_UPDATE)
        }
      },
    }
  }

  private onTimeUpdate(): void {
    const { engine, playerStore } = this.playback
    const time = positionIn(engine)
    if (playerStore.playerState !== PlayerState.STOPPED) {
      playerStore.currentTime = time
      playerStore.duration = durationOf(engine)
    }
    if (playerStore.playerState !== PlayerState.BUFFERING) return
    if (Number.isNaN(this.waitedAt)) this.waitedAt = time
    else if (time > this.waitedAt + PROGRESS) {
      this.waitedAt = NaN
      playerStore.playerState = PlayerState.PLAYING
    }
  }

  /** Waits for the engine's other listeners to get the error, because `stop` resets the engine. */
  private onError({ category, code, message, data }: EngineFailureEvent): void {
    this.leaveFilm()
    const name = ErrorCodes[code]
    const info: PlayerErrorInfo = {
      category,
      code,
      message: code === BAD_HTTP_STATUS && data?.type ? `${name}_${data.type}` : name,
      extMessage: message,
      data,
    }
    log.error('PlayerService - onPlayerError: ', info)
    this.failureTimer = setTimeout(() => {
      this.playback.bus.emit(BusEvents.PLAYER_ERROR, info)
      // A listener may have begun the next film.
      if (this.failureTimer) this.playback.stop()
    })
  }

  private enterFilm(): void {
    this.isInitialized = true
    this.isOver = false
    this.followDuration()
    this.playback.playerStore.canGoToPip = true
  }

  private leaveFilm(): void {
    clearTimeout(this.failureTimer)
    this.failureTimer = undefined
    clearInterval(this.durationTimer)
    this.isInitialized = this.isOver = false
    this.playback.playerStore.canGoToPip = false
  }

  /** The duration can change while the film is paused, when the engine sends no `timeupdate`. */
  private followDuration(): void {
    const { engine, playerStore } = this.playback
    clearInterval(this.durationTimer)
    playerStore.duration = durationOf(engine)
    this.durationTimer = setInterval(() => (playerStore.duration = durationOf(engine)), DURATION_INTERVAL)
  }
}

/** A line of the log for each of the events, under the name that its handler would have. */
function logged(handlers: EngineHandlers): EngineHandlers {
  const line = (name: string) => () =>
    log.debug(`PlayerService - on${name.charAt(0).toUpperCase()}${name.slice(1)}`)
  return Object.fromEntries(Object.keys(handlers).map((name) => [name, line(name)]))
}
