import { FRAGMENT_ERRORS } from '../constants'
import { Chunk } from './Chunk'
import { NetworkFailure } from './NetworkFailure'
import { Retries } from './Retries'
import { Transfer } from './Transfer'
import { HttpStatusFailure, TransferFailure } from './TransferFailure'

/** Asks for a file's size first, then fetches it by range, so that a broken line costs only what is missing. */
export class DownloadFile extends Transfer {
  protected override async fetch(signal: AbortSignal): Promise<void> {
    const { http, write, timeout, retryTimeout, maxDownloadRetry, maxDownloadChunkRetry } = this.options
    const { size, hasRanges } = await this.ask(signal)
    this.stats.file_size = size
    if (size === 0) return write({ path: this.partPath, place: 0, blocks: [], wholeName: this.path })

    const chunk = new Chunk(this.address, {
      http,
      write,
      passage: this.passage,
      destFile: this.partPath,
      wholeName: this.path,
      startPosition: 0,
      endPosition: size - 1,
      bytesRangeNotAvailable: !hasRanges,
      timeout,
      retryTimeout,
      maxDownloadRetry,
      maxDownloadInternetRetry: maxDownloadChunkRetry,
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

  private async ask(signal: AbortSignal): Promise<{ size: number; hasRanges: boolean }> {
    const { http, timeout, retryTimeout, maxDownloadRetry, maxDownloadChunkInternetRetry } = this.options
    const rules = { network: maxDownloadChunkInternetRetry, other: maxDownloadRetry, pause: retryTimeout }
    let answer = { size: 0, hasRanges: false }
    await new Retries(rules, this.passage).run(async (turn) => {
      const { status, headers, body } = await http
        .request(this.address, { method: 'HEAD', timeout, signal: turn })
        .catch((cause: unknown) => {
          if (!(cause instanceof NetworkFailure) || cause.isFinal) throw cause
          throw new TransferFailure(FRAGMENT_ERRORS.TIMEOUT, 'INTERNET', cause)
        })
      body.drop()
      if (status >= 400) throw new HttpStatusFailure(status)
      const size = Number(headers['content-length'])
      if (!Number.isInteger(size) || (size === 0 && !this.options.mayBeEmpty)) {
        throw new TransferFailure(FRAGMENT_ERRORS.CHUNK_SIZE_ERROR, 'CHUNK_SIZE_ERROR')
      }
      answer = { size, hasRanges: headers['accept-ranges'] === 'bytes' }
    }, signal)
    return answer
  }
}
