import type { Dispatcher } from 'undici'
import type { HttpBody } from '../platform'

/** Bytes that gather while nobody reads; then the connection pauses. */
const HELD = 256 * 1024

interface Reader {
  size: number
  resolve: (blocks: Buffer[]) => void
  reject: (reason: Error) => void
}

/**
 * An answer's body on its way in. Fragments come by the thousand, so it does without a stream: blocks gather here until
 * there are enough of them to write.
 */
export class ReceivedBody implements HttpBody {
  private blocks: Buffer[] = []
  private length = 0
  private reader: Reader | undefined
  private heardAt = performance.now()
  private isPaused = false
  /** Nothing more will come in. */
  private isOver = false
  private failure: Error | undefined

  constructor(private readonly controller: Dispatcher.DispatchController) {}

  get hasEnded(): boolean {
    return this.isOver && !this.failure && this.length === 0
  }

  get silentSince(): number {
    return this.reader && !this.isPaused ? this.heardAt : performance.now()
  }

  read(size: number): Promise<Buffer[]> {
    this.heardAt = performance.now()
    return new Promise((resolve, reject) => {
      this.reader = { size, resolve, reject }
      this.serve()
    })
  }

  pause(): void {
    this.isPaused = true
    if (!this.isOver) this.controller.pause()
  }

  resume(): void {
    this.isPaused = false
    this.heardAt = performance.now()
    this.serve()
  }

  drop(): void {
    if (!this.isOver) this.controller.abort(new Error('The rest is not wanted'))
  }

  add(block: Buffer): void {
    this.heardAt = performance.now()
    this.blocks.push(block)
    this.length += block.length
    this.serve()
  }

  end(failure?: Error): void {
    this.isOver = true
    this.failure = failure
    this.serve()
  }

  private serve(): void {
    const { reader } = this
    if (!reader) {
      if (this.length >= HELD) this.controller.pause()
    } else if (this.length >= reader.size || this.isOver) {
      this.reader = undefined
      // The reader first gets what came before a failure.
      if (this.failure && this.length === 0) return reader.reject(this.failure)
      reader.resolve(this.blocks)
      this.blocks = []
      this.length = 0
    } else if (!this.isPaused) {
      this.controller.resume()
    }
  }
}
