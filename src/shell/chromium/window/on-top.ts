import { execFile } from 'node:child_process'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import type { PageSession } from './PageSession'

const run = promisify(execFile)

/** Cannot be seen in a title, but tells the window from others of the same name. */
const MARK = '\u200b\u200c\u200b'

/**
 * Keeps a page's window above all others, or no longer. The browser can't; the window managers of X11 desktops can,
 * where `wmctrl` is there to ask them.
 */
export async function keepAbove(on: boolean, processId: number, page: PageSession): Promise<void> {
  if (process.platform !== 'linux' || !process.env['DISPLAY']) return
  const setTitle = (expression: string) => page.runInSurface(`document.title = ${expression}`)
  await setTitle(`document.title + '${MARK}'`)
  try {
    const id = await findWindow(processId)
    if (id) await run('wmctrl', ['-i', '-r', id, '-b', `${on ? 'add' : 'remove'},above`], { timeout: 5000 })
  } finally {
    await setTitle(`document.title.replaceAll('${MARK}', '')`)
  }
}

async function findWindow(processId: number): Promise<string | undefined> {
  // The title takes a moment to reach the window manager.
  for (let tries = 0; tries < 10; tries++) {
    const { stdout } = await run('wmctrl', ['-u', '-l', '-p'], { timeout: 5000 })
    const line = stdout.split('\n').find((each) => each.includes(MARK))
    const [id, , owner] = line?.split(/\s+/) ?? []
    if (id && Number(owner) === processId) return id
    await sleep(50)
  }
  return undefined
}
