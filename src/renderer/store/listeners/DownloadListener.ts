/*
 * Reacts to changes around the downloads and to the status that each one reports. A lost network
 * or a suspended machine pauses them all with a flag; a returning network, a wake-up, the end of
 * maintenance or another download folder resumes the flagged ones. Status changes go to `follow`,
 * which explains an error, moves the queue on, releases the power blocker and settles the backup.
 */
import { watch } from 'vue'
import { AuthentState, OfflineStatus } from '@/constants'
import { i18n } from '@/i18n'
import type { StatusChange } from '@/renderer/business/download/DownloadProgressListener'
import { PowerSaveBlockerService } from '@/renderer/business/download/PowerSaveBlockerService'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { afterDownload } from '@/renderer/store/contents/backup-rules'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { escapeMarkup } from '@/renderer/utils/markup'
import { on } from '@/renderer/utils/subscriptions'
import { BusListener } from './BusListener'

/**
 * Compared with the `details` of a failed download, and used again as the `errorType` of its
 * message.
 */
const NO_SPACE_LEFT = 'NO_SPACE_LEFT_ERROR'

/** Starts what follows from the state of downloads, network and machine: messages, backups, the next download. */
export class DownloadListener extends BusListener {
  protected readonly table = [
    on(Events.NETWORK_ONLINE_STATUS, (online) => {
      log.info('[DownloadListener] _onNETWORK_ONLINE_STATUS', online)
      return online ? this.goOn() : this.standStill()
    }),
    on(Events.POWER_SUSPEND, () => {
      log.info('[DownloadListener] _onPowerSuspend')
      return this.standStill()
    }),
    on(Events.POWER_RESUME, () => {
      log.info('[DownloadListener] _onPowerResume')
      return this.goOn()
    }),
    // The user can be asleep, and read only in the morning that it is over.
    on(Events.VYK_MAINTENANCE_EXIT, () => this.goOn()),
    // Downloads can have waited for a folder that is away.
    () =>
      watch(
        () => this.store.getters['Parameters/getGlobalParameters'].download.folder,
        () => this.goOn(),
      ),

    on(Events.DOWNLOAD_INTERRUPTED, (end) => this.store.dispatch('Contents/interrupted', end)),
    on(Events.OFFLINE_STATUS, (change) =>
      this.follow(change).catch((error: unknown) => log.error('[DownloadListener] ', error)),
    ),
  ]

  /**
   * Works as a pair with `goOn`: this pause asks for the flag, and `goOn` resumes what is flagged.
   */
  private standStill(): Promise<void> {
    return this.store.dispatch('Contents/pauseAll', { flagForResume: true })
  }

  private goOn(): Promise<void> {
    return this.store.dispatch('Contents/resumeFlagged')
  }

  /**
   * The order matters: the queue moves on before the backup is awaited, so a long conversion does
   * not hold back the next download.
   */
  private async follow({ id, status, details }: StatusChange): Promise<void> {
    // A refresh can have replaced the video.
    const video = this.store.getters['Contents/getVideoFromId'](id)
    if (!video) return
    if (status === OfflineStatus.Error) this.explain(video, details)
    if (status === OfflineStatus.Finished || status === OfflineStatus.Error) {
      if (status === OfflineStatus.Finished) void this.store.dispatch('Contents/removeReplaced', { id })
      // A video with `resumeFlag` set gives its place to no other, as it is itself due to go on.
      if (!video.resumeFlag) this.startNext()
      // Read after `startNext`, so that a download which the store already counts as started keeps
      // the power blocker in place.
      const running = this.store.getters['Contents/getDownloadStartedVideos']
      if (running.length === 0) PowerSaveBlockerService.getInstance().release()
      await this.backUp(video, status === OfflineStatus.Finished ? 'whole' : 'failed')
    }
    // A download that the user pauses makes room for the next.
    const isOffline = this.store.getters['Authentication/authenticationState'] === AuthentState.Offline
    // Without the flag check, pausing everything could start a waiting download for each one that
    // stops. In the offline mode the queue stays still as well.
    if (status === OfflineStatus.Stopped && !video.resumeFlag && !isOffline) this.startNext()
  }

  private startNext(): void {
    // Callers do not wait for the queue, so a failure is logged here and does not interrupt
    // `follow`.
    this.store
      .dispatch('Contents/updateDownloadQueue')
      .catch((error: unknown) => log.error('[DownloadListener] ', error))
  }

  private async backUp(ended: Video, end: 'whole' | 'failed'): Promise<void> {
    const { id } = ended
    const next = afterDownload(ended, end)
    // The step is chosen from the video that ended, but applied to the one that the store holds
    // now. If there is no step or no such video, nothing is done.
    const video = this.store.getters['Contents/getVideoFromId'](id)
    if (!next || !video) return
    // Only 'convert' starts work on the files; any other step is itself the status to store.
    if (next === 'convert') await this.store.dispatch('Contents/moveAndBackupVideos', video)
    else await this.store.dispatch('Contents/updateVideoBackupStatus', { id, status: next })
  }

  /**
   * A full disk gets a message without a choice; any other failure, also one without details,
   * offers to resume or begin anew. The bus event follows in both cases.
   */
  private explain(video: Video, details?: string): void {
    if (details === NO_SPACE_LEFT) {
      const content = i18n.t('DOWNLOAD_ERROR_NO_SPACE_LEFT')
      void MessageOverlayService.getInstance().alertOnce({
        content,
        html: true,
        errorType: NO_SPACE_LEFT,
      })
    } else {
      this.ask(video)
    }
    bus.$emit(Events.VIDEO_DOWNLOAD_ERROR, video, details)
  }

  /** Offers to resume the download, or to begin it anew. */
  private ask(video: Video): void {
    // The title is escaped because the popin renders its content as HTML.
    ModalPopinService.getInstance().popin({
      content: i18n.t('DOWNLOAD_ERROR_RESUME', { VIDEO: escapeMarkup(video.title) }),
      html: true,
      button1: { label: i18n.t('RESUME'), cb: () => this.store.dispatch('Contents/resume', { video }) },
      button2: {
        label: i18n.t('DOWNLOAD_REMOVE_RETRY'),
        cb: () => this.store.dispatch('Contents/removeAndDownload', { video }),
      },
    })
  }
}
