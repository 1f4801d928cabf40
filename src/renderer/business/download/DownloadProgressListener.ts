import { OfflineStatus } from '@/constants'
import type { DownloadStatsRecord } from '@/harbex/controllers/DownloadStats'
import type { DownloadInfo } from '@/harbex/storage/records'
import { i18n } from '@/i18n'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import type { EngineDownloads } from './engine'
import { JexNotification } from './JexNotification'
import { computeProgression } from './progress'

/** Milliseconds between two pushes of the engine. */
const INTERVAL = 1000
/** Every fifth push is logged. */
const LOGGED = 5

/** In these states a download stands still: after a push with one of them the engine has nothing new to tell. */
const standing: unknown[] = [OfflineStatus.Stopped, OfflineStatus.Error, OfflineStatus.Broken]

/** Follows one download and tells the window of its progress, its status and its end. */
export class DownloadProgressListener {
  private pushes = 0

  constructor(
    private readonly downloads: Pick<EngineDownloads, 'subscribe' | 'unsubscribe'>,
    /** The state's current object: a refresh replaces it. None once the video has another download. */
    private readonly video: () => Video | undefined,
    /** Called when the download stands still: no more pushes will come. */
    private readonly onEnd: () => void,
  ) {}

  async subscribeDownloadProgress(downloadId: string): Promise<void> {
    await this.downloads.subscribe(
      downloadId,
      INTERVAL,
      this.hearing((video, error, record) =>
        record ? this.progress(video, record) : error && this.fail(video, error),
      ),
      this.hearing((video, error, info) =>
        info ? this.finish(video, info) : error && this.fail(video, error),
      ),
    )
  }

  unsubscribeDownloadProgress(downloadId: string): Promise<void> {
    return this.downloads.unsubscribe(downloadId)
  }

  private hearing<News>(hear: (video: Video, error: unknown, news: News) => void) {
    return (error: unknown, news: News): void => {
      const video = this.video()
      if (video) hear(video, error, news)
    }
  }

  private progress({ id, downloadProgress }: Video, record: DownloadStatsRecord): void {
    this.logNowAndThen(record)
    bus.$emit(Events.OFFLINE_DOWNLOAD, {
      id,
      progress: computeProgression(record) ?? downloadProgress,
      progressById: Object.fromEntries(
        Object.entries(record.progressByIdPercent).map(([name, percent]) => [name, parseFloat(percent)]),
      ),
    })
    if (!record.status) return
    bus.$emit(Events.OFFLINE_STATUS, { id, status: record.status, details: record.details })
    if (standing.includes(record.status)) this.onEnd()
  }

  private finish(video: Video, { status, details, downloaded, left }: DownloadInfo): void {
    log.info('_onFinish: ', { status, downloaded, left })
    bus.$emit(Events.OFFLINE_STATUS, { id: video.id, status, details })
    if (status === OfflineStatus.Finished) {
      JexNotification.displayNotification(video.title, i18n.t('DOWNLOAD_FINISHED_NOTIFICATION'))
      bus.$emit(Events.VIDEO_DOWNLOAD_END, video, Date.now() - video.downloadDate)
    }
    this.onEnd()
  }

  private fail({ id }: Video, error: unknown): void {
    log.error('The progress of a download: ', error)
    const { details } = error as { details?: string }
    bus.$emit(Events.OFFLINE_STATUS, { id, status: OfflineStatus.Error, details })
    this.onEnd()
  }

  private logNowAndThen(record: DownloadStatsRecord): void {
    if (++this.pushes < LOGGED && record.left > 0) return
    this.pushes = 0
    const { downloadedBytesTotal, downloaded, errors, left, speedBytes, status, progressPercentage } = record
    const shown = { downloadedBytesTotal, downloaded, errors, left, speedBytes, status, progressPercentage }
    log.info('Progress: ', shown)
  }
}
