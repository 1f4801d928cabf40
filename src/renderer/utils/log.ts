import { createLogger, LOG_CHANNEL } from '@/log'

/** The window's lines: shown in the developer console, and written to the log file by the main process. */
export const log = createLogger((record) => {
  console[record.level](record.text)
  window.shell?.send(LOG_CHANNEL, record)
})
