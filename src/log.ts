/** Log lines, as both processes make them; the main process writes them all to one file. */

export type LogLevel = 'error' | 'warn' | 'info' | 'debug'

/** `time` in milliseconds since the epoch. */
export type LogRecord = { level: LogLevel; time: number; text: string }

/** The channel on which a page's records reach the main process. */
export const LOG_CHANNEL = 'log'

/** Values of one line follow each other; errors come with their stack, other objects as JSON. */
export type Logger = { [Level in LogLevel]: (...values: unknown[]) => void }

export function createLogger(write: (record: LogRecord) => void): Logger {
  const line =
    (level: LogLevel) =>
    (...values: unknown[]) =>
      write({ level, time: Date.now(), text: toText(values) })
  return { error: line('error'), warn: line('warn'), info: line('info'), debug: line('debug') }
}

function toText(values: unknown[]): string {
  return values
    .map(valueText)
    .reduce((line, text) => (line === '' || /\s$/.test(line) ? line + text : `${line} ${text}`), '')
}

function valueText(value: unknown): string {
  if (typeof value === 'string') return value
  if (value instanceof Error) return value.stack ?? String(value)
  try {
    return JSON.stringify(value) ?? String(value)
  } catch {
    return String(value)
  }
}
