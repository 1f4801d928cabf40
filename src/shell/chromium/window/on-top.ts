import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { askPowerShell, withNative } from '../system/power-shell'

const run = promisify(execFile)

/**
 * Not on Windows, where `keepAbove` takes a second: by then the splash window has given way to the main window, which
 * would stay on top in its place.
 */
export const canOpenOnTop = process.platform === 'linux'

/**
 * Keeps a window above all others, or no longer. The browser can't; Windows can, and so can the window managers of X11
 * desktops, where `wmctrl` is there to ask them.
 */
export async function keepAbove(on: boolean, processId: number, key: string): Promise<void> {
  if (process.platform === 'win32') return keepForemostAbove(on, processId)
  if (process.platform !== 'linux' || !process.env['DISPLAY']) return
  const id = await findWindow(processId, key)
  if (id) await run('wmctrl', ['-i', '-r', id, '-b', `${on ? 'add' : 'remove'},above`], { timeout: 5000 })
}

/** HWND_TOPMOST and HWND_NOTOPMOST. */
const place = { above: -1, among: -2 }
/** SWP_NOSIZE, SWP_NOMOVE and SWP_NOACTIVATE. */
const ONLY_PLACE = 0x13

/** Windows tells only a process's foremost window: the one that the user has just used, or that has just opened. */
async function keepForemostAbove(on: boolean, processId: number): Promise<void> {
  const window = `(Get-Process -Id ${processId}).MainWindowHandle`
  const where = `[IntPtr](${on ? place.above : place.among})`
  const answer = await askPowerShell(
    withNative(
      'user32',
      'bool SetWindowPos(IntPtr window, IntPtr place, int x, int y, int w, int h, uint flags)',
    ) + `$native::SetWindowPos(${window}, ${where}, 0, 0, 0, 0, ${ONLY_PLACE})`,
    process.env,
  )
  if (answer !== 'True') throw new Error(`Windows refuses: ${answer}`)
}

/** Finds a window by its class, which the browser makes from the window's first address, `key` included. */
async function findWindow(processId: number, key: string): Promise<string | undefined> {
  const { stdout } = await run('wmctrl', ['-u', '-l', '-p', '-x'], { timeout: 5000 })
  const windows = stdout.split('\n').map((line) => line.split(/\s+/))
  return windows.find(
    ([, , owner, name]) => Number(owner) === processId && name?.includes(`%22${key}%22`),
  )?.[0]
}
