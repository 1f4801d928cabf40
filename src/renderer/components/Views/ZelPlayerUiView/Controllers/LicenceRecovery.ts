import { i18n, type TextKey } from '@/i18n'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { DownloadErrorType } from '@/renderer/model/error/DownloadError'
import { JexError } from '@/renderer/model/error/JexError'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { isMaintenanceError } from '@/renderer/store/session-errors'
import { bus } from '@/renderer/utils/bus'
import { GivenUp } from '@/renderer/utils/given-up'
import { log } from '@/renderer/utils/log'
import { escapeMarkup } from '@/renderer/utils/markup'

interface Means {
  /** Loads the film again with the licence that is there. */
  reload(): Promise<void>
  /** Gets a new licence. `VIDEO_LICENSE_UPDATED` then makes the screen load the film again. */
  renew(): Promise<void>
}

const MAX_RELOAD_ATTEMPT = 3
/** Renewals in a row without a second of film between them. After that a new licence won't help. */
const MAX_RENEWALS = 3

/** Milliseconds that the decryption module has to close a session that is still open. */
const BEFORE_RELOAD = 500
const BEFORE_RENEWAL = 1000

/** When the decryption module refuses a film's licence: loads the film again, renews the licence or closes. */
export class LicenceRecovery {
  private reloads = 0
  private renewals = 0
  private lastTime = 0
  private timer?: ReturnType<typeof setTimeout>
  private isLeft = false

  constructor(
    private readonly video: Video,
    private readonly means: Means,
  ) {}

  /** The film plays on: a later refusal is a new problem and gets its own renewals. */
  onProgress(time: number): void {
    if (Math.abs(time - this.lastTime) < 1) return
    if (this.lastTime > 0) this.renewals = 0
    this.lastTime = time
  }

  destroy(): void {
    this.isLeft = true
    clearTimeout(this.timer)
  }

  /** `cause` is the module's error text. The player stops only after reporting it: a reload has to wait for that. */
  recover(cause = ''): void {
    if (cause.includes('License has expired')) void this.onExpired()
    else if (cause.includes('QuotaExceededError')) this.later(BEFORE_RELOAD, () => this.onQuota())
    else if (['Invalid Session ID', 'InvalidStateError'].some((text) => cause.includes(text))) {
      void this.renewOrClose()
    } else this.later(BEFORE_RENEWAL, () => this.renewOrClose(() => 'PLAYER_VIDEO_LICENSE_ERROR'))
  }

  /** The user's right to the film has ended. */
  onEnd(): void {
    this.close('PLAYER_VIDEO_LICENSE_EXPIRED')
  }

  private async onExpired(): Promise<void> {
    if (!this.video.isPurchased) return this.onEnd()
    // Any other failure does not tell whether he may still watch it.
    await this.renewOrClose((failure) =>
      isInvalidTicket(failure) || String(failure).includes('authentication state is not connected')
        ? 'PLAYER_VIDEO_LICENSE_EXPIRED'
        : 'INTERNAL_ERROR',
    )
  }

  private async onQuota(): Promise<void> {
    if (++this.reloads < MAX_RELOAD_ATTEMPT) await this.means.reload().catch(() => undefined)
    else await this.renewOrClose()
  }

  private async renewOrClose(
    textFor: (failure: unknown) => TextKey = (failure) =>
      isInvalidTicket(failure) ? 'PLAYER_VIDEO_LICENSE_EXPIRED' : 'PLAYER_VIDEO_LICENSE_ERROR',
  ): Promise<void> {
    if (++this.renewals > MAX_RENEWALS) return this.close('PLAYER_VIDEO_LICENSE_ERROR')
    try {
      await this.means.renew()
    } catch (failure) {
      log.error('The licence was not renewed: ', failure)
      // The window leads the user elsewhere: to the screen of the maintenance, or out of his session.
      if (isMaintenanceError(failure) || failure instanceof GivenUp) return
      const text = textFor(failure)
      // Only for a refused right: the statistics count these by their code.
      this.close(text, text === 'PLAYER_VIDEO_LICENSE_EXPIRED' ? codeOf(failure) : undefined)
    }
  }

  private close(text: TextKey, errorType?: string | number): void {
    if (this.isLeft) return
    const content = i18n.t(text, { VIDEO: escapeMarkup(this.video.title) })
    void MessageOverlayService.getInstance().alertOnce({ content, html: true, errorType })
    bus.$emit(Events.PLAYER_CLOSE, { ticketExpired: this.video.id })
  }

  private later(delay: number, act: () => Promise<void>): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void act(), delay)
  }
}

function codeOf(failure: unknown): string | number | undefined {
  return failure instanceof JexError ? failure.details.code : undefined
}

function isInvalidTicket(failure: unknown): boolean {
  return codeOf(failure) === DownloadErrorType.DOWNLOAD_VYK_INVALID_TICKET
}
