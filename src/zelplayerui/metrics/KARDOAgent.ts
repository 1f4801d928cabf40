/*
 * Ties the parts of the measurement together: a collector turns the player's events into metrics
 * of a session, and a reporter passes on what the session holds through a sender. The collector
 * lasts from `init` to `reset`, whereas each `start` opens a new session and hands the same one to
 * collector and reporter. `init` has to come before `start`; otherwise the start ends in a logged
 * error and nothing is measured. While no session is open, `stop` and `updateNetworkCondition` do
 * nothing.
 */
import type { MediaEngine } from '@/lib/media-engine'
import type { KardoAgentConfig, SorvelMetadata } from '../types'
import { PlayerType } from './enumerations'
import type { MetricsCollector } from './MetricsCollector'
import { MetricsCollectorEngine } from './MetricsCollectorEngine'
import { MetricsCollectorZelPlayer, type ZelPlayer } from './MetricsCollectorZelPlayer'
import { MetricsFactory } from './MetricsFactory'
import { MetricsSender } from './MetricsSender'
import { MetricsSession } from './MetricsSession'
import { SorvelReporter } from './SorvelReporter'
import { agentVersion } from './version'

/** A collector on the developer's own machine. */
const DEFAULT_URL = 'http://127.0.0.1:3004/metrics'

/** Measures what a player plays, one film after the other, and reports it to the operator. */
export class KARDOAgent {
  private readonly sender: MetricsSender
  private readonly reporter: SorvelReporter
  private collector: MetricsCollector | undefined
  private session: MetricsSession | undefined
  private video: HTMLVideoElement | undefined

  static getVersion(): string {
    return agentVersion
  }

  constructor(private readonly config: KardoAgentConfig) {
    this.sender = new MetricsSender(config.metricsPostTimeout)
    this.reporter = new SorvelReporter(this.sender, {
      interval: config.recurrentMetricsInterval ?? 300,
      isRealTime: config.sendRealTimeEvents ?? false,
      filters: config.eventsFilter,
    })
  }

  init(video: HTMLVideoElement, type: typeof PlayerType.ENGINE, player: MediaEngine): void
  init(video: HTMLVideoElement, type: typeof PlayerType.ZELPLAYER, player: ZelPlayer): void
  init(video: HTMLVideoElement, type: PlayerType, player: MediaEngine | ZelPlayer): void {
    this.video = video
    // The overloads pair each type with its player, which is why the casts hold.
    this.collector =
      type === PlayerType.ENGINE
        ? new MetricsCollectorEngine(player as MediaEngine)
        : new MetricsCollectorZelPlayer(player as ZelPlayer, video)
  }

  /** Called before a film is loaded. Errors are only logged, so that the film plays. */
  start(uri: string, metadata: SorvelMetadata = {}): void {
    try {
      // A film that is still being measured gets its end recorded before the next session replaces
      // it.
      this.stop()
      this.open(uri, metadata)
    } catch (error) {
      console.error(error)
      // Without a session, later calls for this film have no effect.
      this.session = undefined
    }
  }

  stop(): void {
    if (!this.session) return
    // The collector goes first, because it still adds the stop action and the stopped state to the
    // session that the reporter is about to leave.
    this.collector?.stop()
    this.reporter.stop()
    this.session = undefined
  }

  /** Records the network over which the film comes from now on. */
  updateNetworkCondition(macAddress: string | undefined, bearer: string | undefined): void {
    // Overwrites both values even when they are undefined, so an unknown network clears the one
    // before. Only a known bearer also becomes a metric.
    this.session?.updateSession({ macAddress, bearer })
    if (!bearer) return
    const position = this.video?.currentTime ?? NaN
    this.session?.addMetric(MetricsFactory.createBearerMetric(bearer, macAddress, position))
  }

  /** Called when the player ends. */
  reset(): void {
    this.stop()
    this.collector?.reset()
  }

  /**
   * Takes out the two fields that are no part of a session's description; the rest goes into it.
   */
  private open(uri: string, { sessionId, serverUrl, ...metadata }: SorvelMetadata): void {
    const { collector } = this
    if (!collector) throw new Error('The metrics have no player')
    // The computed fields follow the spread and so win over it. Without a given id, one is made
    // from the time and the random digits after "0.", so 0.4821 adds "-4821".
    this.session = new MetricsSession({
      ...metadata,
      id: sessionId ?? `${Date.now()}-${String(Math.random()).slice(2)}`,
      uri,
      pfsSessionId: metadata.pfsSessionId ?? sessionIdOf(uri),
      userAgent: navigator.userAgent,
      playerType: collector.getPlayerId(),
      playerVersion: collector.getPlayerVersion(),
    })
    // Comes before the collector starts, so a known bearer precedes the starting state in the
    // session.
    this.updateNetworkCondition(metadata.macAddress, metadata.bearer)
    // An empty address from the film counts as none and gives way to the configuration. An empty
    // one in the configuration is kept, and then the sender sends nothing.
    this.sender.setUrl(serverUrl || (this.config.serverUrl ?? DEFAULT_URL))
    collector.start(this.session)
    this.reporter.start(this.session)
  }
}

/** The platform's session id, which some addresses contain; the last one counts. */
function sessionIdOf(uri: string): string | undefined {
  // "?SID=a&x=1&SID=b" gives "b"; without a match the result is undefined.
  return [...uri.matchAll(/[?&]SID=([^&]+)/g)].at(-1)?.[1]
}
