/*
 * Runs the transfer of one fragment and turns its outcome into a status, final stats and an event.
 * Starting picks the kind of transfer from the settings and keeps the promise of the run, which
 * stopping later waits for. The status is what the two share: a stop sets it first, and the run,
 * once its transfer has ended, looks at it and stays silent if it was stopped. The stop itself
 * then reports the abort.
 */
import { EventEmitter } from 'node:events'
import { appSettings } from '../appSettings'
import { FRAGMENT_ERRORS, STATUSES, type Status } from '../constants'
import { isDiskFull } from '@/patiently'
import type { ContentType, Link, TransferStats } from '../storage/records'
import { DownloadFile } from './DownloadFile'
import { DownloadFileNoHead } from './DownloadFileNoHead'
import { noStats, type Transfer, type TransferOptions, type TransferTools } from './Transfer'
import { HttpStatusFailure, TransferFailure } from './TransferFailure'

/** One fragment on its way to disk. At its end it emits one event: "end", or "error" with a text. */
export class Download implements Link {
  readonly id: string
  readonly bandwidth: number
  readonly contentType: ContentType
  readonly remoteUrl: string
  readonly localUrl: string
  readonly index: number
  status: Status = STATUSES.CREATED
  /** Zero until the fragment ends, unless its size was asked for first. */
  stats: TransferStats = noStats()
  /** With which the host has refused the fragment for good. */
  httpStatus: number | undefined
  readonly events = new EventEmitter<{ end: [Download]; error: [Download, string] }>()
  private transfer: Transfer | undefined
  private running: Promise<void> | undefined

  constructor(
    link: Link,
    private readonly tools: TransferTools,
  ) {
    this.id = link.id
    this.bandwidth = link.bandwidth
    this.contentType = link.contentType
    this.remoteUrl = link.remoteUrl
    this.localUrl = link.localUrl
    this.index = link.index
  }

  /** Returns at once. */
  start(): void {
    this.running = this.run()
  }

  /** Resolves when nothing is requested or written any more. A running download then emits "error" with "ABORTED". */
  async stop(): Promise<void> {
    // Has to be read before the status changes, since a download that was never started, or has
    // ended, must not report an abort. The new status must in turn be set before the transfer
    // stops, or the run would report the broken transfer as an error of its own.
    const wasRunning = this.status === STATUSES.STARTED
    this.status = STATUSES.STOPPED
    await this.transfer?.stop()
    await this.running
    if (wasRunning) this.report(FRAGMENT_ERRORS.ABORTED)
  }

  /** Bytes of it that have been written so far. */
  get onDisk(): number {
    return this.transfer?.stats.available ?? 0
  }

  /** As for `Transfer`. */
  hurry(onRefusal: () => void): () => void {
    return this.transfer?.hurry(onRefusal) ?? (() => undefined)
  }

  private async run(): Promise<void> {
    this.status = STATUSES.STARTED
    try {
      this.transfer = this.createDownloader(this.remoteUrl, this.localUrl, this.transferOptions())
      // The same object, not a copy: the size and the byte counts that a fetch by range sets in it
      // show here at once. A plain GET puts a new object in its place when the host answers, so
      // the stats are taken again at the end.
      if (this.transfer instanceof DownloadFile) this.stats = this.transfer.stats
      await this.transfer.start()
    } catch (failure) {
      if (this.isStopped()) return
      this.status = STATUSES.ERROR
      if (this.transfer) this.stats = this.transfer.stats
      if (failure instanceof HttpStatusFailure) this.httpStatus = failure.status
      this.report(failureText(failure))
      return
    }
    // A stop may come when the last byte is already written. It still counts as stopped, and no
    // "end" follows the "ABORTED".
    if (this.isStopped()) return
    this.status = STATUSES.FINISHED
    this.stats = this.transfer?.stats ?? this.stats
    this.events.emit('end', this)
  }

  private createDownloader(address: string, path: string, options: TransferOptions): Transfer {
    return appSettings.getSettings().useHeadRequests
      ? new DownloadFile(address, path, options)
      : new DownloadFileNoHead(address, path, options)
  }

  /**
   * Read anew for each run, so changed settings apply from the next start. An empty file counts as
   * whole for text only; video or audio of zero bytes fails as a wrong size.
   */
  private transferOptions(): TransferOptions {
    const settings = appSettings.getSettings()
    return {
      ...this.tools,
      timeout: settings.times.DOWNLOAD_TIMEOUT,
      retryTimeout: settings.times.RETRY_TIMEOUT,
      maxDownloadRetry: settings.MAX_ERRORS_DOWNLOAD_RETRY,
      maxDownloadChunkRetry: settings.MAX_ERRORS_DOWNLOAD_CHUNK_RETRY,
      maxDownloadChunkInternetRetry: settings.MAX_INTERNET_ERRORS_DOWNLOAD_CHUNK_RETRY,
      noCache: settings.noCache,
      mayBeEmpty: this.contentType === 'text',
    }
  }

  private isStopped(): boolean {
    return this.status === STATUSES.STOPPED
  }

  private report(text: string): void {
    // An EventEmitter throws when "error" is emitted and nobody listens.
    if (this.events.listenerCount('error') > 0) this.events.emit('error', this, text)
  }
}

/**
 * The order counts. A full disk is looked for first, as its error may carry a code that would
 * otherwise be the text. A network failure gives its code, such as ETIMEDOUT, and what is no Error
 * gives an empty text.
 */
function failureText(failure: unknown): string {
  if (isDiskFull(failure)) return FRAGMENT_ERRORS.NO_SPACE_LEFT_ERROR
  if (failure instanceof TransferFailure) return failure.message
  if (!(failure instanceof Error)) return ''
  return 'code' in failure && typeof failure.code === 'string' ? failure.code : failure.message
}
