/*
 * Reads bounds once, spreads them into the keeper that it returns, and after `manage` rewrites the
 * file whenever the window's place changes in its normal state.
 */
import { readFileSync } from 'node:fs'
import { replaceFile } from '@/replace-file'
import type { Bounds, ShellWindow, WindowStateKeeper } from '../../types'

const MIN_SIZE = 100

/** Remembers a window's place and size in a file. Whatever is wrong with the file, the defaults hold. */
export function createWindowState(
  path: string,
  defaults: { width: number; height: number },
  onPlaceChanged: (window: ShellWindow, listener: () => void) => void,
): WindowStateKeeper {
  const state = readState(path) ?? defaults
  // The last size worth keeping; it outlives changes made while `isSizeForKeeps` is false, so 800
  // stays when a film narrows the window to 700.
  let { width, height } = state
  return {
    ...state,
    manage(window) {
      onPlaceChanged(window, () => {
        if (window.isMinimized() || window.isMaximized() || window.isFullScreen()) return
        const bounds = window.getBounds()
        if (window.isSizeForKeeps) ({ width, height } = bounds)
        try {
          replaceFile(path, JSON.stringify({ ...bounds, width, height }))
        } catch {
          // The next start uses the former place.
        }
      })
    },
  }
}

function readState(path: string): Bounds | undefined {
  try {
    const state = JSON.parse(readFileSync(path, 'utf8')) as Partial<Bounds> | null
    const { x, y, width, height } = state ?? {}
    // Also refuses a missing value, which is `undefined`, and fractions. Negative places pass,
    // such as x -1200.
    if (![x, y, width, height].every(Number.isSafeInteger)) return undefined
    const bounds = { x, y, width, height } as Bounds
    return bounds.width >= MIN_SIZE && bounds.height >= MIN_SIZE ? bounds : undefined
  } catch {
    return undefined
  }
}
