import type { Configuration } from '@/configuration'
import { AuthentState } from '@/constants'
import { IPCEvents } from '@/ipcevents'
import { http } from '@/renderer/business/http/HttpClient'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import { type BusHandler } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { on, subscribeAll, type Unsubscribe } from '@/renderer/utils/subscriptions'
import { inTexts, rootPath, writeHit, type HitParameters, type HitType } from './AnalyticsHit'
import { StatsQueue, type StoredHit } from './StatsQueue'
import { TaggingPlan, type TaggingPlanEntry } from './TaggingPlan'

/** What the measurement asks of the window. */
export interface Surroundings {
  path(): string
  fullPath(): string
  /** Only "yes" counts: nothing is collected before the user has answered. */
  hasConsent(): boolean
  state(): AuthentState
  afterNavigation(tell: (path: string) => void): Unsubscribe
}

/** Hits of one request, and requests of one round: the protocol takes no more at a time. */
const BATCH = 20
const PASSES = 11
const LONGEST_MESSAGE = 250

/** Measures how the application is used, with the user's consent and never without it. */
export class StatsService {
  private static readonly instance: StatsService = new StatsService()

  static getInstance(): StatsService {
    return StatsService.instance
  }

  /** Identifies this run of the window. */
  readonly cid = crypto.randomUUID()
  /** The hash that identifies the signed-in user. */
  uid: string | undefined

  config: NonNullable<Configuration['STATS']> = {}

  /** Read once: each read blocks the page, and every hit needs the version. */
  private version?: string
  private surroundings?: Surroundings
  private readonly queue = new StatsQueue()
  private isReady = false
  private hasAskedForUser = false
  private release?: Unsubscribe
  private flush?: Promise<void>

  constructor() {
    if (StatsService.instance) {
      throw new Error('The StatsService is a singleton class and cannot be created!')
    }
  }

  subscribeEvents(surroundings: Surroundings): void {
    this.surroundings = surroundings
    log.info('StatsService - subscribeEvents')
    const online = () => surroundings.state() !== AuthentState.Offline && this.sendWaiting()
    this.release = subscribeAll([
      on(IPCEvents.APP_READY, ({ time }) => this.onLaunched(time)),
      () => surroundings.afterNavigation((path) => this.onNavigation(path)),
      ...TaggingPlan.map((entry) => on(entry.name, this.handlerOf(entry))),
      on(Events.CONNECTING, (left) => {
        if (left !== AuthentState.Offline || !navigator.onLine) return
        log.info('StatsService - Connected event from offline')
        this.sendWaiting()
      }),
      // Each sign-in tries to identify the user, even if the last try failed.
      on(Events.CONNECTED, () => {
        this.hasAskedForUser = false
        return this.identify()
      }),
      on(Events.DISCONNECTED, () => {
        this.uid = undefined
        this.hasAskedForUser = false
      }),
      on(Events.EXCEPTION_DISPLAYED, (kind, text) =>
        this.collect({ ec: 'or_error', ea: kind, el: text.slice(0, LONGEST_MESSAGE) }),
      ),
      () => {
        window.addEventListener('online', online)
        return () => window.removeEventListener('online', online)
      },
    ])
  }

  unsubscribeEvents(): void {
    this.release?.()
    log.info('StatsService - unsubscribeEvents')
  }

  /** `time` is when it happened, if that was not now. */
  collect(data: HitParameters, eventType: HitType = 'event', time?: number): void {
    const { surroundings } = this
    if (!surroundings || !this.isWanted) return
    if (navigator.onLine && surroundings.state() !== AuthentState.Offline) {
      if (surroundings.state() === AuthentState.Connected) void this.identify()
      const visitor = this.uid ? { uid: this.uid } : { cid: this.cid }
      this.post('collect', writeHit(data, eventType, { ...this.origin(), visitor }, time)).catch(report)
    } else {
      this.queue.add({ data: inTexts(data), eventType, uid: this.uid ?? this.cid }).catch(report)
    }
  }

  sendWaiting(): void {
    if (navigator.onLine) this.batchStats().catch(report)
  }

  /** Sends the hits that waited for the network. One round at a time, so that no hit is sent twice. */
  batchStats(): Promise<void> {
    this.flush ??= this.sendAll().finally(() => (this.flush = undefined))
    return this.flush
  }

  private async sendAll(): Promise<void> {
    for (let pass = 0; pass < PASSES; pass++) {
      const waiting = await this.queue.all()
      // The user can have taken his consent back.
      if (waiting.length === 0 || !this.isWanted) return
      log.info('StatsService - batchStats')
      const batch = waiting.slice(0, BATCH)
      const text = batch.map((entry) => this.writeStored(entry)).join('\n')
      if (this.isDevelopment) return log.info('StatsService::batchStats : ', text)
      await this.post('batch', text)
      await this.queue.remove(batch.map(([key]) => key))
      if (waiting.length <= BATCH) return
    }
    throw new Error('batch stats called too many times.')
  }

  private writeStored([key, { data, eventType, uid }]: [string, StoredHit]): string {
    return writeHit(data, eventType, { ...this.origin(), visitor: { uid } }, Number(key))
  }

  private async post(path: 'collect' | 'batch', body: string): Promise<void> {
    const { GA_SERVER_URL } = this.config
    if (!GA_SERVER_URL) return
    if (this.isDevelopment) return log.info('StatsService::sendData : ', body)
    await http.send({ method: 'POST', url: `${GA_SERVER_URL}/${path}`, body, responseType: 'text' })
  }

  private onLaunched(startedAt: number | undefined): void {
    this.isReady = true
    if (startedAt) this.collect({ plt: Date.now() - startedAt }, 'timing')
    this.collect({ dp: this.surroundings?.fullPath(), dt: document.title }, 'pageview')
  }

  /** Waits for the next turn, when the new screen has set `document.title`. */
  private onNavigation(path: string): void {
    if (!this.isReady) return
    setTimeout(() => this.collect({ dp: rootPath(path), dt: document.title }, 'pageview'))
  }

  private handlerOf(entry: TaggingPlanEntry): BusHandler<TaggingPlanEntry['name']> {
    return (...[data, timing]: unknown[]) => {
      const { label, ticket, time } = describe(entry.isPrivate ? undefined : data)
      const page = { dp: rootPath(this.surroundings?.path() ?? ''), dt: document.title }
      const own =
        entry.timingLabel === undefined
          ? { ec: entry.zone ?? 'main', ea: entry.action, cd61: 'clic', el: label }
          : { utc: 'wnx', utv: entry.timingLabel, utt: timing, utl: label }
      this.collect({ ...page, ...own, ...ticket }, entry.timingLabel === undefined ? 'event' : 'timing', time)
    }
  }

  /** Asks for the user's hash, once for each sign-in and only with his consent. */
  private async identify(): Promise<void> {
    const { USER_GID_URL: url } = this.config
    if (this.uid || this.hasAskedForUser || !url || !this.isWanted) return
    this.hasAskedForUser = true
    try {
      const { data } = await http.send({ url, withCredentials: true })
      const id = (data as { USER_EXTERNAL_ID_HASH?: unknown } | undefined)?.USER_EXTERNAL_ID_HASH
      if (typeof id === 'string' && this.surroundings?.state() === AuthentState.Connected) this.uid = id
    } catch (error) {
      report(error)
    }
    this.isReady = true
  }

  private origin() {
    this.version ??= RemoteService.appVersion ?? ''
    return { version: this.version, trackingId: this.config.GA_SERVICE_ID ?? '' }
  }

  private get isWanted(): boolean {
    return this.surroundings?.hasConsent() === true && !this.config.DISABLE
  }

  private get isDevelopment(): boolean {
    return this.origin().version.includes('-dev')
  }
}

/** Labels a video with its `videoId` and ticket, anything else with the value itself. */
function describe(data: unknown): { label: unknown; ticket?: { cd63: string }; time?: number } {
  if (typeof data !== 'object' || data === null) return { label: data }
  const { videoId, ticketId, time } = data as { videoId?: string; ticketId?: string; time?: number }
  return {
    label: videoId || data,
    ...(videoId && ticketId && { ticket: { cd63: ticketId } }),
    ...(time !== undefined && { time }),
  }
}

function report(error: unknown): void {
  log.error('StatsService - ', error)
}
