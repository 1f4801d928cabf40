/** The main script: puts the application together and starts it. */
import { createShell } from '@/shell/chromium'
import { createDownloadBackEnd } from './download-back-end'
import { start } from './start'
import { withoutUpdates } from './updater'

const startedAt = new Date()

// Whoever started the application, and read its lines, can end before it.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => undefined)

const target = process.env['BUILD_TARGET']

/** Where the application was started over a channel, its starter takes it along and starts it again. */
const starter = process.send?.bind(process)
const shell = await createShell(
  starter && { relaunch: () => new Promise((resolve) => starter('relaunch', () => resolve())) },
)
process.once('disconnect', () => shell.app.quit())

await start(shell, {
  startedAt,
  pages: {
    main: '/index.html',
    splash: target ? `/splash.html?target=${encodeURIComponent(target)}` : '/splash.html',
  },
  downloadBackEnd: createDownloadBackEnd(shell),
  createUpdater: ({ log }) => withoutUpdates(log),
  onUncaught: (report) => process.on('uncaughtException', report),
})
