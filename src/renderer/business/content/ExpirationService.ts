import type { Configuration } from '@/configuration'
import { i18n } from '@/i18n'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { tell } from '../dialogs'
import { ExpirationChecker } from './ExpirationChecker'
import { isRented, renewableDays, rentalRemaining, renewalOf, ticketRemaining } from './renewal-rules'

/** What the service asks of the window. */
export interface Library {
  /** The state's current object: a refresh of the library replaces it. */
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
  /** By the video's `id`. */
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

  /**
   * Checks one video after the other, so that the platform gets one renewal at a time. One message tells of all
   * licences that can't be renewed without a connection.
   */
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
    // The household may have signed out meanwhile: the library no longer has its videos.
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
      // At once, not by a timer: otherwise the library would show the video for a moment.
      if (remaining() === 0) announce()
      else if (remaining()) watch(this.videoTicketValidityCheckers, id, remaining, announce)
    }
  }

  /** To be called after the machine has slept: timers stand still meanwhile. */
  checkAgain(): void {
    for (const checkers of [this.videoRentCheckers, this.videoTicketValidityCheckers]) {
      for (const checker of checkers.values()) checker.check()
    }
  }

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

  /** True when the licence must be renewed, but there is no connection. */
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
    const days = renewableDays(video)
    if (days !== undefined) log.info(`ExpirationService - Licence validity for video ${id} is ${days} days`)
    const renewal = renewalOf(days, this.library.isConnected(), this.config)
    if (renewal === 'now') await this.library.renewLicense(video)
    return renewal === 'needsConnection'
  }
}

/** Reuses the video's checker: with a second one the end would be announced twice. */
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
