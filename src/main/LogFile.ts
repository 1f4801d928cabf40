import { closeSync, fstatSync, mkdirSync, openSync, renameSync, writeSync } from 'node:fs'
import { dirname } from 'node:path'
import { createLogger, type Logger, type LogRecord } from '@/log'

/** Bytes after which the file is kept as "log.old.txt" and a new one begins. */
const SIZE_LIMIT = 5_242_880

/** Where a line was made. */
export type ProcessKind = 'main' | 'renderer'

/**
 * The log of all processes: a file that keeps the lines of earlier runs, and the console. Each line is on disk when
 * `write` returns, so a crash loses none.
 */
export class LogFile {
  /** For the lines of the main process itself. */
  readonly logger: Logger = createLogger((record) => this.write('main', record))
  private file: number | undefined
  private size = 0
  private readonly secrets: string[] = []

  constructor(
    readonly path: string,
    private readonly sizeLimit = SIZE_LIMIT,
  ) {
    this.tryDisk(() => {
      mkdirSync(dirname(path), { recursive: true })
      this.open()
    })
  }

  write(kind: ProcessKind, record: LogRecord): void {
    const text = this.withoutSecrets(record.text)
    const line = `[${timestamp(new Date(record.time))}] [${kind}][${record.level}] ${text}\n`
    process.stdout.write(line)
    this.tryDisk(() => this.append(line))
  }

  /** From now on this text is left out of every line. */
  keepOut(secret: string | undefined): void {
    if (secret) this.secrets.push(secret)
  }

  close(): void {
    if (this.file !== undefined) closeSync(this.file)
    this.file = undefined
  }

  /** A full, vanished or read-only disk must not stop the application; the console has the lines all the same. */
  private tryDisk(step: () => void): void {
    try {
      step()
    } catch (error) {
      process.stderr.write(`log file: ${String(error)}\n`)
    }
  }

  private open(): void {
    this.file = openSync(this.path, 'a')
    this.size = fstatSync(this.file).size
  }

  private append(line: string): void {
    if (this.file === undefined) return
    if (this.size >= this.sizeLimit) {
      this.close()
      this.tryDisk(() => renameSync(this.path, this.path.replace(/\.txt$/, '.old.txt')))
      this.open()
    }
    this.size += writeSync(this.file, line)
  }

  private withoutSecrets(text: string): string {
    const open = this.secrets.reduce((rest, secret) => rest.replaceAll(secret, '***'), text)
    return open.replace(/\b(Bearer\s+)[\w.~+/=-]+/gi, '$1***')
  }
}

/** Local time to the millisecond. */
function timestamp(date: Date): string {
  const two = (value: number) => String(value).padStart(2, '0')
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join('-')
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(two).join(':')
  return `${day} ${time}.${String(date.getMilliseconds()).padStart(3, '0')}`
}
