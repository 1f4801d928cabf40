import { OfflineStatus } from '@/constants'
import type { DownloadStatsRecord } from '@/harbex/controllers/DownloadStats'
import type { DownloadInfo, StopReason } from '@/harbex/storage/records'
import { i18n } from '@/i18n'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import type { EngineDownloads } from './engine'
import { JexNotification } from './JexNotification'
import { computeProgression } from './progress'
import { verdictOnEnd } from './verdict'

/** Milliseconds between two pushes of the engine. */
const INTERVAL = 1000
/** Every fifth push is logged. */
const LOGGED = 5

/** In these states a download stands still: after a push with one of them the engine has nothing new to tell. */
const standing: unknown[] = [OfflineStatus.Stopped, OfflineStatus.Error, OfflineStatus.Broken]

export interface StatusChange {
  id: string
  status: OfflineStatus
  /** The engine's error name. */
  details?: string
}

/** In percent, for the whole video and for each representation. */
export interface DownloadProgress {
  downloadProgress: number
  downloadProgressById: Record<string, number>
}

interface Changes {
  setOfflineStatus(change: StatusChange): Promise<void>
  setDownloadProgress(id: string, progress: DownloadProgress): Promise<void>
}

/** Follows one download, and records its progress, its status and its end. */
export class DownloadProgressListener {
  private pushes = 0
  /** The engine tells its end by both ways. */
  private hasEnded = false

  constructor(
    private readonly downloads: Pick<EngineDownloads, 'subscribe' | 'unsubscribe'>,
    private readonly changes: Changes,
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
      const video = this.hasEnded ? undefined : this.video()
      if (video) hear(video, error, news)
    }
  }

  private progress({ id, downloadProgress, offline }: Video, record: DownloadStatsRecord): void {
    this.logNowAndThen(record)
    const percents = Object.entries(record.progressByIdPercent)
    const { downloaded, left, errors } = record
    const progress = {
      downloadProgress: computeProgression({ downloaded, left: left + errors }) ?? downloadProgress,
      downloadProgressById: Object.fromEntries(
        percents.map(([name, percent]) => [name, parseFloat(percent)]),
      ),
    }
    this.changes.setDownloadProgress(id, progress).catch(logFailure)
    // The engine repeats the status with each push.
    if (record.status && record.status !== offline.status) this.setStatus(id, record.status, record)
    if (standing.includes(record.status)) this.end()
  }

  private setStatus(id: string, status: OfflineStatus, { details, httpStatus }: StopReason): void {
    if (status === OfflineStatus.Unknown) return
    if (status === OfflineStatus.Error && verdictOnEnd({ details, httpStatus }) !== 'refused') {
      bus.$emit(Events.DOWNLOAD_INTERRUPTED, { id, details, httpStatus })
      return
    }
    this.changes.setOfflineStatus({ id, status, details }).catch(logFailure)
  }

  private finish(video: Video, info: DownloadInfo): void {
    const { status, downloaded, left } = info
    // The licence itself stays out of the log.
    const { expirationDate } = info.persistent as { expirationDate?: number }
    log.info('_onFinish: ', { status, downloaded, left, persistent: { expirationDate } })
    this.setStatus(video.id, status, info)
    if (status === OfflineStatus.Finished) {
      JexNotification.displayNotification(video.title, i18n.t('DOWNLOAD_FINISHED_NOTIFICATION'))
      bus.$emit(Events.VIDEO_DOWNLOAD_END, video, Date.now() - video.downloadDate)
    }
    this.end()
  }

  private fail({ id }: Video, error: unknown): void {
    log.error('The progress of a download: ', error)
    this.setStatus(id, OfflineStatus.Error, error as StopReason)
    this.end()
  }

  private end(): void {
    this.hasEnded = true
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

function logFailure(error: unknown): void {
  log.error('What the engine reports of a download was not recorded: ', error)
}
