import type { HttpAnswer } from '../platform'
import { attempt } from './attempt'
import { askFor, isPart, isRefusal, versionOf, type Part } from './parts'
import { NoFailure } from './Passage'
import { Retries } from './Retries'
import { noStats, Transfer } from './Transfer'
import { wrongSize } from './TransferFailure'

/**
 * Fetches a file with one GET. When it breaks off, the next GET asks for the rest, if that is certain to be of the same
 * file. Otherwise the file begins anew.
 */
export class DownloadFileNoHead extends Transfer {
  /** Bytes of the whole file. Not a number when the host doesn't say, nothing when the file tells its own end. */
  private size: number | undefined
  /** Of the file that was begun. */
  private version: string | undefined
  /** The host has announced parts, and not given one: the transfer stays on the line. */
  protected hasRefused = false

  protected override fetch(signal: AbortSignal): Promise<void> {
    const { http, write, timeout, noCache, retryTimeout, maxDownloadRetry, maxDownloadChunkInternetRetry } =
      this.options
    const rules = { network: maxDownloadChunkInternetRetry, other: maxDownloadRetry, pause: retryTimeout }
    const retries = new Retries(rules, this.passage)
    return retries.run(async (turn) => {
      const rest = this.rest()
      let received = 0
      try {
        await attempt({
          http,
          write,
          address: this.address,
          request: {
            timeout,
            signal: turn,
            headers: { ...(noCache && { 'cache-control': 'no-cache' }), ...(rest && askFor(rest)) },
          },
          passage: this.passage,
          path: this.partPath,
          wholeName: this.path,
          isWhole: (length) => this.isWhole(length),
          placeOf: (answer) =>
            rest && answer.status === 206 ? placeOfRest(answer, rest) : this.begin(answer),
          onWritten: (length) => {
            received += length
            this.stats.available += length
            this.stats.downloaded += length
            retries.progress(this.stats.available)
          },
        })
        if (!this.isWhole(this.stats.downloaded)) throw wrongSize()
        this.stats.file_size = this.stats.downloaded
      } catch (failure) {
        if (!rest || !isRefusal(failure, received)) throw failure
        this.hasRefused = true
        this.version = undefined
        throw new NoFailure()
      }
    }, signal)
  }

  private rest(): Part | undefined {
    const { available: start, file_size: size } = this.stats
    const isBegun = start > 0 && start < size
    return isBegun && this.version ? { start, size, version: this.version } : undefined
  }

  private begin(answer: HttpAnswer): number {
    const { headers, status, wasPacked } = answer
    this.size = wasPacked && status === 200 ? undefined : sizeOf(headers)
    this.version = wasPacked ? undefined : versionOf(headers)
    this.passage.canLeave = !this.hasRefused && !!this.version && headers['accept-ranges'] === 'bytes'
    this.stats = { ...noStats(), file_size: this.size || 0 }
    return 0
  }

  private isWhole(length: number): boolean {
    return length === (this.size ?? length) && (length > 0 || this.options.mayBeEmpty)
  }
}

function placeOfRest(answer: HttpAnswer, rest: Part): number {
  if (!isPart(answer, rest)) throw wrongSize()
  return rest.start
}

/** Some hosts answer with the first part of a file, although nobody asked for a part. */
function sizeOf(headers: HttpAnswer['headers']): number {
  const range = headers['content-range']
  return Number(range ? /^bytes 0-\d+\/(\d+)$/.exec(String(range))?.[1] : headers['content-length'])
}
