import { FRAGMENT_ERRORS } from '../constants'
import { attempt } from './attempt'
import { Retries } from './Retries'
import { noStats, Transfer } from './Transfer'
import { TransferFailure } from './TransferFailure'

/** Fetches a file with one GET. Every attempt begins with its first byte. */
export class DownloadFileNoHead extends Transfer {
  protected override fetch(signal: AbortSignal): Promise<void> {
    const { http, timeout, noCache, retryTimeout, maxDownloadRetry, maxDownloadChunkInternetRetry } =
      this.options
    const retries = new Retries({
      network: maxDownloadChunkInternetRetry,
      other: maxDownloadRetry,
      pause: retryTimeout,
    })
    return retries.run(async () => {
      const stats = (this.stats = noStats())
      await attempt({
        http,
        address: this.address,
        request: { timeout, signal, ...(noCache && { headers: { 'cache-control': 'no-cache' } }) },
        path: this.partPath,
        flags: 'w',
        onAnswer: ({ headers }) => (stats.file_size = Number(headers['content-length'])),
        onWritten: (length) => {
          stats.available += length
          stats.downloaded += length
        },
      })
      // Without a length, or with another one, nobody can tell whether the fragment is whole.
      if (stats.downloaded !== stats.file_size) {
        throw new TransferFailure(FRAGMENT_ERRORS.CHUNK_SIZE_ERROR, 'CHUNK_SIZE_ERROR')
      }
    }, signal)
  }
}
