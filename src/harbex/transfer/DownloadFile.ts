/*
 * Chooses between a fetch by range and the plain GET of the base class. A HEAD request comes
 * first, and only a host that announces byte ranges, a size above zero and a version gets the
 * range request, made by a single chunk over the whole file. If that host then gives no parts
 * after all, the plain GET takes over, and the transfer may no longer leave the line.
 */
import { FRAGMENT_ERRORS } from '../constants'
import { firstAnswer } from './attempt'
import { Chunk } from './Chunk'
import { DownloadFileNoHead } from './DownloadFileNoHead'
import { NetworkFailure } from './NetworkFailure'
import { NoParts, versionOf } from './parts'
import { Retries } from './Retries'
import { HttpStatusFailure, TransferFailure } from './TransferFailure'

/**
 * Asks for a file's size first, then fetches it by range, so that it can go on with what a killed run has left. Hosts
 * without ranges are asked for all of it.
 */
export class DownloadFile extends DownloadFileNoHead {
  protected override async fetch(signal: AbortSignal): Promise<void> {
    const { size, version } = await this.ask(signal)
    try {
      // The await is needed here: without it a rejection would pass by the catch below, and
      // NoParts would end the transfer.
      if (size && version) return await this.fetchParts(size, version, signal)
    } catch (failure) {
      if (!(failure instanceof NoParts)) throw failure
      this.hasRefused = true
    }
    await super.fetch(signal)
  }

  private async fetchParts(size: number, version: string, signal: AbortSignal): Promise<void> {
    const { http, write, timeout, retryTimeout, maxDownloadRetry, maxDownloadChunkRetry } = this.options
    this.stats.file_size = size

    const chunk = new Chunk(this.address, {
      http,
      write,
      passage: this.passage,
      destFile: this.partPath,
      wholeName: this.path,
      startPosition: 0,
      endPosition: size - 1,
      size,
      version,
      timeout,
      retryTimeout,
      maxDownloadRetry,
      maxDownloadInternetRetry: maxDownloadChunkRetry,
      // Every attempt reports this anew, so the values are set and not added. With 400 of 1000
      // bytes on disk, available starts at 400 and downloaded at 0; 600 more make 1000 and 600,
      // and at the end downloaded is set to 1000, too.
      onOffset: (offset) => {
        this.stats.available = offset
        this.stats.downloaded = 0
      },
      onDownload: (length) => {
        this.stats.available += length
        this.stats.downloaded += length
      },
    })
    await chunk.start(signal)
    this.stats.downloaded = this.stats.available
  }

  /** Nothing is known of a file that the host does not give in parts. */
  private async ask(signal: AbortSignal): Promise<{ size?: number; version?: string | undefined }> {
    const { http, timeout, retryTimeout, maxDownloadRetry, maxDownloadChunkInternetRetry } = this.options
    const rules = { network: maxDownloadChunkInternetRetry, other: maxDownloadRetry, pause: retryTimeout }
    let answer = {}
    await new Retries(rules, this.passage).run(async (turn) => {
      const ask = () => http.request(this.address, { method: 'HEAD', timeout, signal: turn })
      // Passing troubles such as ETIMEDOUT become a timeout of the kind INTERNET. Final ones,
      // whose codes begin with "net::", go on unchanged.
      const { status, headers, body } = await firstAnswer(ask, this.passage).catch((cause: unknown) => {
        if (!(cause instanceof NetworkFailure) || cause.isFinal) throw cause
        throw new TransferFailure(FRAGMENT_ERRORS.TIMEOUT, 'INTERNET', cause)
      })
      body.drop()
      if (status >= 400) throw new HttpStatusFailure(status)
      if (headers['accept-ranges'] !== 'bytes') return
      // Without a content-length the size is NaN, which counts as unknown, and the plain GET
      // follows.
      answer = { size: Number(headers['content-length']), version: versionOf(headers) }
    }, signal)
    return answer
  }
}
