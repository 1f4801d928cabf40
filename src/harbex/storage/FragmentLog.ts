import { appendFile, rm } from 'node:fs/promises'
import path from 'node:path'
import { patiently } from '@/patiently'
import { settingsFolderOf } from './folders'
import { linesOf } from './json-pieces'
import type { LinkSave } from './records'

/**
 * The fragments of a running download as they finish, one record to a line. `downloaded.json` is replaced as a whole,
 * which takes its time; this file makes each fragment count at once. It is there only while the download runs, or when
 * it was killed or ran out of space.
 */
export class FragmentLog {
  private readonly file: string
  private gathered = ''
  private current: Promise<unknown> = Promise.resolve()
  private next: Promise<void> | undefined

  constructor(id: string) {
    this.file = path.join(settingsFolderOf(id), 'downloaded.log')
  }

  /** Resolves when the record is on disk. Those that come during a write go with the next one, together. */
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

  /** What can be read of it. */
  async read(): Promise<unknown[]> {
    const records: unknown[] = []
    try {
      for await (const line of linesOf(this.file)) records.push(...parsed(line))
    } catch {
      // There is none.
    }
    return records
  }

  /** When `downloaded.json` holds everything. */
  async remove(): Promise<void> {
    await this.next?.catch(() => undefined)
    await this.current
    await rm(this.file, { force: true }).catch(() => undefined)
  }
}

function parsed(line: string): unknown[] {
  try {
    return [JSON.parse(line)]
  } catch {
    return []
  }
}
