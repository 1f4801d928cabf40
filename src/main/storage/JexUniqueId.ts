import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import type { Logger } from '@/log'
import { replaceFile } from '@/replace-file'
import { readIfThere, setAside } from './files'

/**
 * The identifier of this installation, made once and kept in the file "jexid". A first start takes the seed, the
 * previous product generation's identifier, when there is one.
 */
export class JexUniqueId {
  private id: string | undefined
  private readonly path: string

  constructor(
    folder: string,
    private readonly seed: string,
    private readonly log: Logger,
  ) {
    this.path = join(folder, 'jexid')
  }

  getUniqueId(): string {
    return (this.id ??= this.readOrCreate())
  }

  private readOrCreate(): string {
    let kept: string | undefined
    try {
      kept = readIfThere(this.path)
    } catch (error) {
      this.log.error(`JexUniqueId - Cannot read ${this.path}, this run has an identifier of its own:`, error)
      return this.seed || randomUUID()
    }
    if (kept !== undefined && isWhole(kept)) return kept
    if (kept !== undefined) setAside(this.path, this.log)
    return this.create()
  }

  private create(): string {
    const id = this.seed || randomUUID()
    try {
      replaceFile(this.path, id)
    } catch (error) {
      this.log.error('JexUniqueId::createUniqueId - Cannot write file ', error)
    }
    return id
  }
}

/** A write cut short by a crash leaves an empty file or one full of zero bytes. */
const isWhole = (text: string) => text.trim() !== '' && !text.includes('\0')
