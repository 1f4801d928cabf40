import { LogLevel } from './enumerations'

/** What all players of the page write to the console; silent until a host sets a level. */
export const log = {
  level: LogLevel.NONE,
  error: (...values: unknown[]) => write(LogLevel.ERROR, console.error, values),
  warn: (...values: unknown[]) => write(LogLevel.WARN, console.warn, values),
  info: (...values: unknown[]) => write(LogLevel.INFO, console.info, values),
  debug: (...values: unknown[]) => write(LogLevel.DEBUG, console.debug, values),
}

function write(level: LogLevel, to: (...values: unknown[]) => void, values: unknown[]): void {
  if (level <= log.level) to('zelplayerui', ...values)
}
