/*
 * Turns a running session into records for the sender. `start` subscribes to the session's metrics
 * and sets the timer; both lead to `reportSession`, which sends the state of the whole session
 * afresh, while `reportMetric` sends a single event. `hasReported` holds single events back until
 * the first session record has gone out, and `stop` sends the last record.
 */
import type { MetricsFilters } from '../types'
import { State } from './enumerations'
import { type Metric, MetricType } from './metrics'
import type { MetricsSender } from './MetricsSender'
import type { MetricsSession } from './MetricsSession'
import { errorEntry, pictureOf, profilEntry, sessionRecord, usageEntry } from './session-record'

const EventType = {
  SESSION: '/has/session/',
  REALTIME_ERROR: '/has/realtime/error',
  REALTIME_PROFIL: '/has/realtime/profil',
  REALTIME_USE: '/has/realtime/use',
} as const

export interface ReporterOptions {
  /** Seconds between two records of a session; 0 or less is none. */
  interval: number
  /** Each action, change of quality and error also has a record of its own, at once. */
  isRealTime: boolean
  filters: MetricsFilters | undefined
}

/** Reports a session when its film first plays, then at intervals, and at its end. */
export class SorvelReporter {
  private session: MetricsSession | undefined
  private unsubscribe: (() => void) | undefined
  private timer: ReturnType<typeof setInterval> | undefined
  private hasReported = false

  constructor(
    private readonly sender: MetricsSender,
    private readonly options: ReporterOptions,
  ) {}

  /**
   * Expects the session before it to have been stopped, as the timer and the subscription held
   * here are overwritten.
   */
  start(session: MetricsSession): void {
    this.session = session
    this.hasReported = false
    this.unsubscribe = session.on('metric-added', (metric) => this.onMetric(session, metric))
    const { interval } = this.options
    // The interval counts from `start`, not from the first play: with 60 and a film that plays
    // after 0.5 s, records go out at 0.5 s and 60 s.
    if (interval > 0) this.timer = setInterval(() => this.reportSession(session), interval * 1000)
  }

  stop(): void {
    clearInterval(this.timer)
    this.unsubscribe?.()
    // Sent even if the film has not played. Clearing `session` afterwards makes a second `stop`
    // send nothing.
    if (this.session) this.reportSession(this.session)
    this.session = undefined
  }

  private onMetric(session: MetricsSession, metric: Metric): void {
    if (!this.hasReported && metric.type === MetricType.STATE && metric.state === State.PLAYING) {
      this.reportSession(session)
      // Set before the real-time check below, so the metric that opened the reporting passes it
      // too; being a state, it has no record of its own.
      this.hasReported = true
    }
    if (this.options.isRealTime && this.hasReported) this.reportMetric(session, metric)
  }

  private reportSession(session: MetricsSession): void {
    this.send(EventType.SESSION, sessionRecord(session, this.options.filters))
  }

  private reportMetric(session: MetricsSession, metric: Metric): void {
    const clientSessionId = session.getSession().id
    const picture = pictureOf(session)
    if (metric.type === MetricType.ACTION) {
      this.send(EventType.REALTIME_USE, { clientSessionId, event: usageEntry(metric) })
    } else if (metric.type === MetricType.ERROR) {
      // Quality changes hold indexes, so without a picture to look bitrates up in they are
      // skipped. States and bearers send nothing here.
      this.send(EventType.REALTIME_ERROR, { clientSessionId, event: errorEntry(metric) })
    } else if (metric.type === MetricType.QUALITY && picture) {
      this.send(EventType.REALTIME_PROFIL, { clientSessionId, event: profilEntry(metric, picture) })
    }
  }

  private send(type: string, payload: object): void {
    this.sender.send([Date.now(), type, payload])
  }
}
