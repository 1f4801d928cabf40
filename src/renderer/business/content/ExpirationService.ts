import type { Configuration } from '@/configuration'
import { i18n } from '@/i18n'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { tell } from '../dialogs'
import { ExpirationChecker } from './ExpirationChecker'
import { isRented, rentalRemaining, renewalOf, ticketRemaining } from './renewal-rules'

/** What the service asks of the window. */
export interface Library {
  /** The state's own video: a refresh replaces it. */
  findVideo(id: string): Video | undefined
  isConnected(): boolean
  renewLicense(video: Video): Promise<void>
}

/**
 * Watches over the user's rights: announces the end of rentals and tickets, and has the licences of bought titles
 * renewed in time. It changes no video itself.
 */
export class ExpirationService {
  private static readonly instance: ExpirationService = new ExpirationService()

  static getInstance(): ExpirationService {
    return ExpirationService.instance
  }

  config: NonNullable<Configuration['DRM']> = {}
  private library: Library = {
    findVideo: () => undefined,
    isConnected: () => false,
    renewLicense: () => Promise.resolve(),
  }
  /** By video. */
  readonly videoRentCheckers = new Map<string, ExpirationChecker>()
  readonly videoTicketValidityCheckers = new Map<string, ExpirationChecker>()

  constructor() {
    if (ExpirationService.instance) {
      throw new Error('The ExpirationService is a singleton class and cannot be created!')
    }
  }

  setLibrary(library: Library): void {
    this.library = library
  }

  /** One video after the other, so that renewals reach the platform one by one. The user is told once. */
  async checkLicenceExpiration(videos: Video[], updateLicenseInfo = true): Promise<void> {
    log.info(`ExpirationService - checkLicenceExpiration for ${videos.length} content(s)`)
    const waiting: Video[] = []
    for (const video of videos) {
      try {
        if (await this.checkLicence(video, updateLicenseInfo)) waiting.push(video)
      } catch (error) {
        log.error('updateLicenseInfo failed', error)
      }
    }
    // Their household can have left meanwhile.
    if (!waiting.some(({ id }) => this.library.findVideo(id))) return
    tell(i18n.t('RENEW_LICENCE_OFFLINE_ALERT'))
  }

  checkTicketValidity(videos: Video[]): void {
    for (const { id, maxWatchingDate } of videos) {
      if (!maxWatchingDate) continue
      const remaining = () => {
        const video = this.library.findVideo(id)
        return video && !video.ticketExpired ? ticketRemaining(video) : undefined
      }
      const announce = () => bus.$emit(Events.TICKET_EXPIRED, id)
      // What has ended is not shown first.
      if (remaining() === 0) announce()
      else if (remaining()) watch(this.videoTicketValidityCheckers, id, remaining, announce)
    }
  }

  /** After the machine has slept, with which the timers stood still. */
  checkAgain(): void {
    for (const checkers of [this.videoRentCheckers, this.videoTicketValidityCheckers]) {
      for (const checker of checkers.values()) checker.check()
    }
  }

  /** Nothing is watched over any more. */
  reset(): void {
    for (const checkers of [this.videoRentCheckers, this.videoTicketValidityCheckers]) {
      for (const checker of checkers.values()) checker.cancel()
      checkers.clear()
    }
  }

  removeExpirationChecker({ id }: Video): void {
    for (const checkers of [this.videoRentCheckers, this.videoTicketValidityCheckers]) {
      checkers.get(id)?.cancel()
      checkers.delete(id)
    }
  }

  /** True when a renewal waits for a connection. */
  private async checkLicence({ id }: Video, updateLicenseInfo: boolean): Promise<boolean> {
    const current = () => this.library.findVideo(id)
    const before = current()
    const { licenseSessionId, licenseExpirationDate } = before?.offline ?? {}
    if (before && updateLicenseInfo && licenseSessionId && licenseExpirationDate === -1) {
      await DownloadService.getInstance().updateLicenseInfo(before)
    }
    const video = current()
    if (!video) return false

    if (isRented(video) && video.isTicket) {
      const remaining = () => {
        const rental = current()
        return rental && rentalRemaining(rental)
      }
      if (remaining() !== undefined) {
        watch(this.videoRentCheckers, id, remaining, () => bus.$emit(Events.VIDEO_EXPIRED, id))
      }
      return false
    }
    const renewal = renewalOf(video, this.library.isConnected(), this.config)
    if (renewal === 'now') await this.library.renewLicense(video)
    return renewal === 'needsConnection'
  }
}

/** One checker for each video, whoever asks. */
function watch(
  checkers: Map<string, ExpirationChecker>,
  id: string,
  remaining: () => number | undefined,
  onEnd: () => void,
): void {
  const checker = checkers.get(id) ?? new ExpirationChecker(remaining, onEnd)
  checkers.set(id, checker)
  checker.check()
}
