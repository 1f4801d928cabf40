import { appendFile } from 'node:fs/promises'
import path from 'node:path'
import { patiently } from '@/patiently'
import { removeFile } from '@/remove-dir'
import { settingsFolderOf } from './folders'
import { linesOf } from './json-pieces'
import type { LinkSave } from './records'

/**
 * The fragments of a running download as they finish, one record to a line. Replacing `downloaded.json` takes long; a
 * line in this log records a fragment at once. The file exists only while the download runs, or after it was killed or
 * ran out of space.
 */
export class FragmentLog {
  private readonly file: string
  private gathered = ''
  private current: Promise<unknown> = Promise.resolve()
  private next: Promise<void> | undefined

  constructor(id: string) {
    this.file = path.join(settingsFolderOf(id), 'downloaded.log')
  }

  /** Resolves when the record is on disk. Records that come during a write go together into the next one. */
  append(record: LinkSave): Promise<void> {
    // The line break comes first: a full disk may have cut the line before.
    this.gathered += `\n${JSON.stringify(record)}`
    this.next ??= this.write()
    return this.next
  }

  private async write(): Promise<void> {
    await this.current
    const lines = this.gathered
    this.gathered = ''
    this.next = undefined
    const write = patiently(() => appendFile(this.file, lines))
    this.current = write.catch(() => undefined)
    await write
  }

  /** All records but the damaged ones. */
  async read(): Promise<unknown[]> {
    const records: unknown[] = []
    try {
      for await (const line of linesOf(this.file)) records.push(...parsed(line))
    } catch {
      // There is no log.
    }
    return records
  }

  /** To be called when `downloaded.json` holds every record. */
  async remove(): Promise<void> {
    await this.next?.catch(() => undefined)
    await this.current
    await removeFile(this.file).catch(() => undefined)
  }
}

function parsed(line: string): unknown[] {
  try {
    return [JSON.parse(line)]
  } catch {
    return []
  }
}
