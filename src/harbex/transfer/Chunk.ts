import { stat } from 'node:fs/promises'
import type { HttpClient } from '../platform'
import { attempt } from './attempt'
import { askFor, isPart, isRefusal, NoParts } from './parts'
import type { Passage } from './Passage'
import { Retries } from './Retries'
import { wrongSize } from './TransferFailure'
import type { WritePiece } from './write-piece'

export interface ChunkOptions {
  http: HttpClient
  write: WritePiece
  passage: Passage
  destFile: string
  /** What the file is called once it holds the whole range. */
  wholeName: string
  /** First and last byte, both included. */
  startPosition: number
  endPosition: number
  /** Bytes of the whole file at the address. */
  size: number
  /** Of that file: no part of another one joins it. */
  version: string
  timeout: number
  retryTimeout: number
  maxDownloadRetry: number
  maxDownloadInternetRetry: number
  /** Called with the length of every block that was written. */
  onDownload(length: number): void
  /** Called with the length of what an attempt found on disk and keeps. */
  onOffset(length: number): void
}

/** A range of bytes in a file of its own. What an earlier attempt wrote is kept, and the rest appended. */
export class Chunk {
  constructor(
    private readonly address: string,
    private readonly options: ChunkOptions,
  ) {}

  start(signal: AbortSignal): Promise<void> {
    const { maxDownloadInternetRetry, maxDownloadRetry, retryTimeout, passage } = this.options
    const rules = { network: maxDownloadInternetRetry, other: maxDownloadRetry, pause: retryTimeout }
    const retries = new Retries(rules, passage)
    return retries.run((turn) => this.attempt(turn, retries), signal)
  }

  private async attempt(signal: AbortSignal, retries: Retries): Promise<void> {
    const { http, write, passage, destFile, wholeName, timeout } = this.options
    const { startPosition, endPosition, size, version } = this.options
    const length = endPosition - startPosition + 1
    const onDisk = await stat(destFile).then(
      (file) => file.size,
      () => 0,
    )
    // A file that is already as long as the range cannot be trusted to be this range.
    const offset = onDisk >= length ? 0 : onDisk
    const part = { start: startPosition + offset, end: endPosition, size, version }
    this.options.onOffset(offset)
    let received = 0
    try {
      await attempt({
        http,
        write,
        address: this.address,
        request: { timeout, signal, headers: askFor(part) },
        passage,
        path: destFile,
        wholeName,
        isWhole: (size) => size === length,
        placeOf: (answer) => {
          if (!isPart(answer, part)) throw wrongSize()
          return offset
        },
        onWritten: (size) => {
          received += size
          retries.progress(offset + received)
          this.options.onDownload(size)
        },
      })
      if (received !== length - offset) throw wrongSize()
    } catch (failure) {
      throw isRefusal(failure, received) ? new NoParts() : failure
    }
  }
}
