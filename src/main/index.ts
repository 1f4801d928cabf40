/** The main script: puts the application together and starts it. */
import { createShell } from '@/shell/chromium'
import { start } from './start'

/** Nothing is awaited outside it: parts that are loaded later can share modules with this script. */
async function main(): Promise<void> {
  const startedAt = new Date()

  // Whoever started the application, and read its lines, can end before it.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => undefined)

  /** Where the application was started over a channel, its starter takes it along and starts it again. */
  const starter = process.send?.bind(process)
  const shell = await createShell(
    starter && { relaunch: () => new Promise((resolve) => starter('relaunch', () => resolve())) },
  )
  process.once('disconnect', () => shell.app.quit())

  const target = process.env['BUILD_TARGET']
  await start(shell, {
    startedAt,
    pages: {
      main: '/index.html',
      splash: target ? `/splash.html?target=${encodeURIComponent(target)}` : '/splash.html',
    },
    loadDownloadBackEnd: async () => {
      const { createDownloadBackEnd } = await import('./download-back-end')
      return createDownloadBackEnd(shell)
    },
    onUncaught: (report) => process.on('uncaughtException', report),
  })
}

void main()
