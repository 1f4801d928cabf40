import { Action, State } from './enumerations'
import { MetricType } from './metrics'
import { MetricsFactory, type PlayerFailure } from './MetricsFactory'
import type { MetricsSession } from './MetricsSession'

/** The events that the engine and a video element have in common. */
export type PlaybackEvent = 'play' | 'playing' | 'seeking' | 'seeked' | 'waiting' | 'pause'

const states: Partial<Record<PlaybackEvent, State>> = {
  playing: State.PLAYING,
  seeking: State.SEEKING,
  seeked: State.PLAYING,
  waiting: State.BUFFERING,
  pause: State.PAUSED,
}
const actions: Partial<Record<PlaybackEvent, Action>> = {
  play: Action.PLAY,
  seeking: Action.SEEK,
  pause: Action.PAUSE,
}

/** Listens to one player for its whole life, and records what it does in the current session. */
export abstract class MetricsCollector {
  protected session: MetricsSession | undefined
  private isPaused = true
  /** Index of the picture's quality in the session's `qualities`. */
  private quality = NaN

  abstract getPlayerId(): string
  abstract getPlayerVersion(): string
  /** Stops listening to the player. */
  abstract reset(): void

  /** Seconds. */
  protected abstract readonly position: number

  start(session: MetricsSession): void {
    this.session = session
    this.isPaused = true
    this.quality = NaN
    this.addState(State.STARTING)
  }

  stop(): void {
    if (this.isMeasuring) this.addAction(Action.STOP)
    this.addState(State.STOPPED)
    this.session = undefined
  }

  /** There is a session, and no error has ended its playback. */
  protected get isMeasuring(): boolean {
    return this.session?.getSession().onError === false
  }

  protected onPlayback(event: PlaybackEvent): void {
    if (!this.isMeasuring) return
    if (event === 'play' || event === 'playing') this.isPaused = false
    if (event === 'pause') this.isPaused = true
    // A paused film stays paused after a seek.
    const state = event === 'seeked' && this.isPaused ? State.PAUSED : states[event]
    const action = actions[event]
    if (state) this.enter(state)
    if (action && this.session?.hasPlayed) this.addAction(action)
  }

  /** Called before the film first plays, to record its tracks. */
  protected onFirstPlaying(): void {}

  protected onQuality(index: number, previousIndex = this.quality): void {
    this.session?.addMetric(MetricsFactory.createQualityMetric('video', previousIndex, index, this.position))
    this.quality = index
  }

  protected onFailure(failure: PlayerFailure): void {
    const { session } = this
    if (!session) return
    if (failure.stop) session.updateSession({ onError: true })
    const { bearer } = session.getSession()
    session.addMetric(MetricsFactory.createErrorMetric(failure, this.position, bearer))
  }

  protected addAction(action: Action, addInfos?: string): void {
    this.session?.addMetric(MetricsFactory.createActionMetric(action, addInfos, this.position))
  }

  private enter(state: State): void {
    const last = this.session?.getLastMetric(MetricType.STATE)?.state
    // Waiting is part of a seek.
    if (state === State.BUFFERING && last === State.SEEKING) return
    if (state === State.PLAYING && !this.session?.hasPlayed) this.onFirstPlaying()
    this.addState(state)
  }

  private addState(state: State): void {
    this.session?.addMetric(MetricsFactory.createStateMetric(state, this.position))
  }
}
