import { DELIVERY_MODE } from '@/constants'
import { callShellSync, RemoteService } from '@/renderer/business/remote/RemoteService'
import type { User } from '@/renderer/model/authentication/User'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import { StatsService } from '../stats/StatsService'
import { libraryContext, type LibraryGetters } from './library-context'
import { failureText, splitPropertyIfNeeded, type VykLogRecord } from './VykLogRecord'

const ORIGIN = 'WNX'

/** Longest text that is sent in one field, in UTF-16 units. */
const DEFAULT_MAX_SIZE = 500

/** Sends the records to the platform. */
interface PlatformLog {
  logError(user: User, record: object): Promise<void>
}

/**
 * Reports errors to the platform's log. Nobody waits for a report: one that cannot be sent is dropped after a line in
 * the local log.
 */
export class VykLoggerService {
  private static instance: VykLoggerService | undefined

  static getInstance(): VykLoggerService {
    return (VykLoggerService.instance ??= new VykLoggerService())
  }

  private readonly enabled: boolean
  private readonly maxSize: number
  private getters: LibraryGetters = {}
  private platform: PlatformLog | undefined
  private counter = 1
  private user: User | undefined

  constructor() {
    if (VykLoggerService.instance) {
      throw new Error('The VykLoggerService is a singleton class and cannot be created!')
    }
    const { DISABLE_VYK_LOG, DATA_MAX_SIZE } = RemoteService.config?.VYK ?? {}
    this.enabled = !DISABLE_VYK_LOG
    this.maxSize = DATA_MAX_SIZE || DEFAULT_MAX_SIZE
  }

  /** The state store, whose library each record sums up. */
  setStore({ getters }: { getters: LibraryGetters }): void {
    this.getters = getters
  }

  setPlatform(platform: PlatformLog): void {
    this.platform = platform
  }

  /** From now on `log` reports for this user, and numbers his records from 1. */
  initSession(user: User): void {
    this.counter = 0
    this.user = user
  }

  releaseSession(): void {
    this.counter = 0
    this.user = undefined
  }

  /** Reports for the signed-in user; does nothing without one. */
  log(record: VykLogRecord, video?: Video): void {
    this.logForUser(record, this.user, video)
  }

  logForUser(record: VykLogRecord, user: User | undefined, video?: Video): void {
    if (!this.enabled || !user) return
    const version = RemoteService.appVersion ?? ''
    const { errorCode, detail, message, data, status, urlOnError } = record
    const whole: Record<string, unknown> = {
      ...{ errorCode, detail, message, data, status, urlOnError },
      nbInSession: ++this.counter,
      origin: ORIGIN,
      version,
      widevine: RemoteService.widevineVersion,
      chromium: engineVersion(),
      ...visitor(),
      ...(video && orderOf(video, urlOnError)),
    }
    splitPropertyIfNeeded(whole, 'data', this.maxSize)
    splitPropertyIfNeeded(whole, 'detail', this.maxSize)
    whole['context'] = JSON.stringify(libraryContext(this.getters, user))
    splitPropertyIfNeeded(whole, 'context', this.maxSize)

    log.info('VYKLoggerService - Log ', whole)
    // A development build sends nothing to the platform.
    if (!version.includes('-dev')) void this.send(user, whole)
  }

  private async send(user: User, record: VykLogRecord): Promise<void> {
    try {
      await this.platform?.logError(user, record)
    } catch (error) {
      log.error('VykLoggerService - Cannot save log to VYK ', failureText(error))
    }
  }
}

function orderOf(video: Video, urlOnError = '') {
  const isPermanent = video.isDigitalCopy || urlOnError.includes(DELIVERY_MODE.PERMANENT_DOWNLOAD)
  return {
    contentId: video.videoId,
    orderId: video.id,
    purchaseMode: video.commercializationUsage,
    deliveryType: isPermanent ? DELIVERY_MODE.PERMANENT_DOWNLOAD : DELIVERY_MODE.DOWNLOAD,
  }
}

/** The user's identifier in the audience measurement. */
function visitor(): { uid: string } | { cid: string } {
  const { uid, cid } = StatsService.getInstance()
  return uid ? { uid } : { cid }
}

function engineVersion(): string | undefined {
  try {
    return callShellSync('app.versions')?.engine
  } catch {
    return undefined
  }
}
