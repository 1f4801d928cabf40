/**
 * A small application of its own process: lets one instance run, keeps a word in its page's storage, and tells on
 * standard output what happens to it.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createShell } from '..'
import type { ChromiumWindow } from '../window/ChromiumWindow'

/**
 * Each event is one JSON array on its own line: `tell('ready', 'kept')` prints ["ready","kept"].
 */
const tell = (...words: unknown[]) => process.stdout.write(`${JSON.stringify(words)}\n`)
const folder = process.env['TEST_FOLDER']
const shell = await createShell(folder ? { folder } : {})

shell.app.on('second-start', (argv) => tell('second-start', ...argv.filter((part) => part !== '--headless')))
shell.app.on('all-windows-closed', () => shell.app.quit())
shell.app.on('will-quit', () => tell('will-quit'))
shell.app.on('page-process-gone', ({ killed }) => {
  tell('page-process-gone', killed)
  shell.app.exit(1)
})

if (await shell.app.requestSingleInstanceLock()) {
  // Only the instance with the lock gets here, so a refused start never overwrites the number of
  // the running one.
  writeFileSync(join(shell.app.getPath('home'), 'process-id'), String(process.pid))
  const window = shell.createWindow({ pageShell: true }) as ChromiumWindow
  await window.load('/index.html')
  // This must listen before the script below runs, because the script sends its word at once.
  shell.messages.on('kept', (_, word) => tell('ready', word))
  // The old word is sent before the new one is stored: a fresh profile gives null, and a later
  // start with the same profile gives "kept".
  await window.page?.devTools.send('Runtime.evaluate', {
    expression: `shell.send('kept', localStorage.word); localStorage.word = 'kept'`,
  })
  process.on('message', (message) => {
    if (message === 'close') window.close()
    if (message === 'crash') window.page?.devTools.send('Page.crash').catch(() => undefined)
    if (message === 'relaunch') shell.app.relaunch()
  })
} else {
  tell('refused')
  shell.app.exit(0)
}
