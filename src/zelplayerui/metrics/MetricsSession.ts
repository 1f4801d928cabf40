import { Emitter } from '@/emitter'
import { log } from '../log'
import type { MetricsFilter, SorvelMetadata } from '../types'
import { Action, State } from './enumerations'
import { type Metric, type MetricOf, MetricType, type NewMetric } from './metrics'

export interface TrackDescription {
  mediaType: 'video' | 'audio'
  codec: string
  mimeType: string
  /** Only of the picture; `bitrate` is in bit/s. */
  qualities?: { width: number; height: number; bitrate: number }[]
}

/** What is known of the playback as a whole. Dates are in milliseconds since the epoch, the rest is in seconds. */
export interface SessionDescription extends Omit<SorvelMetadata, 'sessionId' | 'serverUrl'> {
  id: string
  uri: string
  userAgent: string
  playerType: string
  playerVersion: string
  /** Infinite for a live stream; not a number before it is known. */
  duration: number
  /** The picture first, then the sound. */
  tracks: TrackDescription[]
  state: State
  /** An error has ended the playback. */
  onError: boolean
  startDate: number
  startBufferingDate?: number
  startPlayingDate?: number
  endDate?: number
  /** Where the playback was last. */
  maxPosition?: number
}

type Given = Pick<SessionDescription, 'id' | 'uri' | 'userAgent' | 'playerType' | 'playerVersion'>

/** One playback, from its load to its end, with everything that happened on the way. */
export class MetricsSession extends Emitter<{ 'metric-added': [metric: Metric] }> {
  private readonly description: SessionDescription
  private readonly metrics: Metric[] = []

  constructor(given: Given & Partial<SessionDescription>) {
    super()
    const start = { duration: NaN, tracks: [], state: State.INIT, onError: false, startDate: Date.now() }
    this.description = { ...start, ...given }
  }

  getSession(): Readonly<SessionDescription> {
    return this.description
  }

  updateSession(changes: Partial<SessionDescription>): void {
    Object.assign(this.description, changes)
  }

  /** Seconds. */
  updateCurrentPosition(position: number): void {
    this.description.maxPosition = position
  }

  get hasPlayed(): boolean {
    return this.description.startPlayingDate !== undefined
  }

  /** Ignores a seek before the film first plays, and a state that is the same as before. */
  addMetric(added: NewMetric): void {
    const metric: Metric = { ...added, date: Date.now() }
    if (metric.type === MetricType.STATE) {
      if (!this.enter(metric)) return
    } else if (metric.type === MetricType.ACTION && metric.action === Action.SEEK) {
      if (!this.hasPlayed) return
      // The player is already at the target; the metric needs the place before the seek.
      metric.position = this.description.maxPosition ?? metric.position
    }
    if (metric.type === MetricType.STATE || metric.type === MetricType.QUALITY) {
      const previous = this.getLastMetric(metric.type)
      if (previous) previous.endDate = metric.date
    }
    this.metrics.push(metric)
    log.debug('zelplayer [metrics] add metric', metric)
    log.debug('zelplayer [metrics] metrics', this.metrics)
    this.emit('metric-added', metric)
  }

  getMetrics<Type extends MetricType>(
    type: Type,
    { first = 0, last = 0 }: MetricsFilter = {},
  ): MetricOf<Type>[] {
    const all = this.metrics.filter((metric): metric is MetricOf<Type> => metric.type === type)
    const isLimited = first + last > 0 && first + last < all.length
    return isLimited ? [...all.slice(0, first), ...all.slice(all.length - last)] : all
  }

  /** Of any type when none is given. */
  getLastMetric<Type extends MetricType>(type?: Type): MetricOf<Type> | undefined {
    return this.metrics.findLast((metric): metric is MetricOf<Type> => !type || metric.type === type)
  }

  private enter({ state, date }: MetricOf<'State'>): boolean {
    const { description } = this
    if (state === this.getLastMetric(MetricType.STATE)?.state) return false
    if (state === State.SEEKING && !this.hasPlayed) return false
    if (state === State.BUFFERING) description.startBufferingDate ??= date
    if (state === State.PLAYING) description.startPlayingDate ??= date
    if (state === State.STOPPED && this.hasPlayed) description.endDate = date
    description.state = state
    return true
  }
}
