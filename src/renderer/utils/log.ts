import { createLogger, LOG_CHANNEL, type Logger } from '@/log'
import { GivenUp } from './given-up'

const lines = createLogger((record) => {
  console[record.level](record.text)
  window.shell?.send(LOG_CHANNEL, record)
})

/** The window's lines: shown in the developer console, and written to the log file by the main process. */
export const log: Logger = {
  ...lines,
  /** What ends because its user has left is no failure, whichever action reports it. */
  error: (...values) => lines[values.some((value) => value instanceof GivenUp) ? 'info' : 'error'](...values),
}
