/** The main script: puts the application together and starts it. */
import { createShell } from '@/shell/chromium'
import { createDownloadBackEnd } from './download-engine'
import { start } from './start'
import { withoutUpdates } from './updater'

const startedAt = new Date()

// Whoever started the application, and read its lines, can end before it.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => undefined)

const target = process.env['BUILD_TARGET']

const shell = await createShell()
// Whoever started the application over a channel takes it along.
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
