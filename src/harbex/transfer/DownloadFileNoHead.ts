import { FRAGMENT_ERRORS } from '../constants'
import type { HttpAnswer } from '../platform'
import { attempt } from './attempt'
import { Retries } from './Retries'
import { noStats, Transfer } from './Transfer'
import { HttpStatusFailure, TransferFailure } from './TransferFailure'

/**
 * Fetches a file with one GET. When the line breaks, the next GET asks for the rest. If the answer is not certain to be
 * the rest of the same file, the file begins anew.
 */
export class DownloadFileNoHead extends Transfer {
  /** Of the answer that began the file. */
  private headers: HttpAnswer['headers'] = {}
  /** False once a request for the rest was answered with something else. */
  private canGoOn = true

  protected override fetch(signal: AbortSignal): Promise<void> {
    const { http, write, timeout, noCache, retryTimeout, maxDownloadRetry, maxDownloadChunkInternetRetry } =
      this.options
    const rules = { network: maxDownloadChunkInternetRetry, other: maxDownloadRetry, pause: retryTimeout }
    const retries = new Retries(rules, this.passage)
    return retries.run(async (turn) => {
      const rest = this.askForRest()
      try {
        await attempt({
          http,
          write,
          address: this.address,
          request: {
            timeout,
            signal: turn,
            headers: { ...(noCache && { 'cache-control': 'no-cache' }), ...rest },
          },
          passage: this.passage,
          path: this.partPath,
          wholeName: this.path,
          wholeSize: () => this.stats.file_size,
          placeOf: (answer) => (rest && answer.status === 206 ? this.goOn(answer) : this.begin(answer)),
          onWritten: (length) => {
            this.stats.available += length
            this.stats.downloaded += length
            retries.progress(this.stats.available)
          },
        })
        // If the length is missing or differs, the fragment may not be whole.
        if (this.stats.downloaded !== this.stats.file_size) throw wrongSize()
      } catch (failure) {
        if (rest && !isOfLine(failure)) this.canGoOn = false
        throw failure
      }
    }, signal)
  }

  private askForRest(): Record<string, string> | undefined {
    const { available, file_size } = this.stats
    if (!this.canGoOn || available === 0 || !(available < file_size)) return undefined
    const { etag } = this.headers
    const isStrong = typeof etag === 'string' && etag.startsWith('"')
    return { range: `bytes=${available}-`, ...(isStrong && { 'if-range': etag }) }
  }

  private begin({ headers }: HttpAnswer): number {
    const size = sizeOf(headers)
    if (size === 0 && !this.options.mayBeEmpty) throw wrongSize()
    this.headers = headers
    this.passage.canLeave = this.canGoOn && headers['accept-ranges'] === 'bytes'
    this.stats = { ...noStats(), file_size: size }
    return 0
  }

  private goOn({ headers }: HttpAnswer): number {
    const { available, file_size } = this.stats
    const isRest = headers['content-range'] === `bytes ${available}-${file_size - 1}/${file_size}`
    if (!isRest || versionOf(headers) !== versionOf(this.headers)) throw wrongSize()
    return available
  }
}

/** Not a number when it is unknown. Some hosts answer with the first part of a file, although nobody asked for a part. */
function sizeOf(headers: HttpAnswer['headers']): number {
  const range = headers['content-range']
  return Number(range ? /^bytes 0-\d+\/(\d+)$/.exec(String(range))?.[1] : headers['content-length'])
}

const versionOf = (headers: HttpAnswer['headers']) => headers['etag'] ?? headers['last-modified']

/** Whether only the line has failed: a busy host, or a proxy that cannot reach it, says nothing about the file. */
function isOfLine(failure: unknown): boolean {
  if (failure instanceof HttpStatusFailure) return failure.status >= 500
  return !(failure instanceof TransferFailure) || failure.retryKind === 'INTERNET'
}

const wrongSize = () => new TransferFailure(FRAGMENT_ERRORS.CHUNK_SIZE_ERROR, 'CHUNK_SIZE_ERROR')
