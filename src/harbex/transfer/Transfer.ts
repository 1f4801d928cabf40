/** What all ways of fetching one file have in common. */
import { createHash } from 'node:crypto'
import { dirname, join } from 'node:path'
import { removeFile } from '@/remove-dir'
import { FRAGMENT_ERRORS } from '../constants'
import type { HttpClient } from '../platform'
import type { TransferStats } from '../storage/records'
import { withoutQueries } from '../without-queries'
import type { Line } from './Line'
import { Passage } from './Passage'
import { HttpStatusFailure, TransferFailure } from './TransferFailure'
import type { WritePiece } from './write-piece'

/** What every transfer works with. */
export interface TransferTools {
  http: HttpClient
  write: WritePiece
  line: Line
}

export interface TransferOptions extends TransferTools {
  /** Longest silence on the line, milliseconds. */
  timeout: number
  /** Pause before another attempt, milliseconds. */
  retryTimeout: number
  maxDownloadRetry: number
  maxDownloadChunkRetry: number
  maxDownloadChunkInternetRetry: number
  noCache: boolean
  /** Subtitles can have nothing to say for a while. Of picture and sound, an empty file is a broken one. */
  mayBeEmpty: boolean
}

export const noStats = (): TransferStats => ({ available: 0, downloaded: 0, file_size: 0, writeProgress: 0 })

/**
 * Fetches one remote file to one place on disk. Until the file is whole its name begins with a dot, so that the player
 * finds only whole files.
 */
export abstract class Transfer {
  stats = noStats()
  protected readonly partPath: string
  protected readonly passage: Passage
  private readonly abort = new AbortController()
  private running: Promise<void> | undefined

  constructor(
    protected readonly address: string,
    protected readonly path: string,
    protected readonly options: TransferOptions,
  ) {
    this.passage = new Passage(options.line)
    // Always the same name for the same file, so that nothing piles up when the application is killed.
    this.partPath = join(dirname(path), `.${createHash('sha1').update(path).digest('hex').slice(0, 16)}.part`)
  }

  /** Resolves when the whole file is there. Rejects when it is given up, and with "ABORTED" after `stop`. */
  start(): Promise<void> {
    this.running ??= this.run()
    return this.running
  }

  /**
   * Somebody waits for the file, until the function that it gives is called: other transfers leave it the line.
   * `onRefusal` is called whenever the host refuses the file or stays out of reach, also when it is asked again.
   */
  hurry(onRefusal?: () => void): () => void {
    return this.passage.hurry(onRefusal)
  }

  /** Resolves when nothing is requested or written any more. */
  async stop(): Promise<void> {
    this.abort.abort()
    await this.running?.catch(() => undefined)
  }

  /** Writes the file to `partPath` in as many attempts as the options allow, and renames it once it is whole. */
  protected abstract fetch(signal: AbortSignal): Promise<void>

  private async run(): Promise<void> {
    const { signal } = this.abort
    try {
      await this.fetch(signal)
      signal.throwIfAborted()
      this.stats.writeProgress = 1
    } catch (failure) {
      if (failure instanceof HttpStatusFailure) {
        const address = withoutQueries(this.address)
        console.error(`HTTP DOWNLOAD ERROR url: ${address}, statusCode: ${failure.status}`)
      }
      await removeFile(this.partPath).catch(() => undefined)
      throw signal.aborted ? new TransferFailure(FRAGMENT_ERRORS.ABORTED) : failure
    }
  }
}
