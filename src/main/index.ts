/** The main script: puts the application together and starts it. */
import { createShell } from '@/shell/chromium'
import { start } from './start'

/** No `await` at the top level: chunks that are loaded later import this script, and would wait for its end. */
async function main(): Promise<void> {
  const startedAt = new Date()

  // Writing fails when the program that reads the output has ended. The application goes on all the same.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => undefined)

  /** A parent process with a channel ends and restarts the application. */
  const starter = process.send?.bind(process)
  const shell = await createShell(
    starter && { relaunch: () => new Promise((resolve) => starter('relaunch', () => resolve())) },
  )
  process.once('disconnect', () => shell.app.quit())
  // The parent process can have ended while this script was loading.
  if (starter && !process.connected) return shell.app.quit()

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
