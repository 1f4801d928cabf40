import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

const run = promisify(execFile)

/**
 * Keeps a window above all others, or no longer. The browser can't; the window managers of X11 desktops can, where
 * `wmctrl` is there to ask them.
 */
export async function keepAbove(on: boolean, processId: number, key: string): Promise<void> {
  if (process.platform !== 'linux' || !process.env['DISPLAY']) return
  const id = await findWindow(processId, key)
  if (id) await run('wmctrl', ['-i', '-r', id, '-b', `${on ? 'add' : 'remove'},above`], { timeout: 5000 })
}

/** The browser makes a window's class of the address with which that was opened, and the key stands there. */
async function findWindow(processId: number, key: string): Promise<string | undefined> {
  const { stdout } = await run('wmctrl', ['-u', '-l', '-p', '-x'], { timeout: 5000 })
  const windows = stdout.split('\n').map((line) => line.split(/\s+/))
  return windows.find(
    ([, , owner, name]) => Number(owner) === processId && name?.includes(`%22${key}%22`),
  )?.[0]
}
