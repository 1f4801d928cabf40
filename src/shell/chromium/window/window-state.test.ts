/*
 * Checks the keeper against a real file in a fresh temporary folder: first what it reads from good
 * and bad texts, then what it writes when the place changes. Both tests share that one file, and
 * the second calls the listener by hand in place of a real window.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { ShellWindow } from '../../types'
import { createWindowState } from './window-state'

const defaults = { width: 1024, height: 731 }
const path = join(mkdtempSync(join(tmpdir(), 'shell-state-')), 'window-state.json')

test.each([
  [
    'a whole file',
    '{"x":-1200,"y":40,"width":900,"height":600}',
    { x: -1200, y: 40, width: 900, height: 600 },
  ],
  ['a file cut short', '{"x":10,"y":40,"wid', defaults],
  ['a file of another kind', 'null', defaults],
  ['sizes that no window has', '{"x":10,"y":40,"width":0,"height":600}', defaults],
])('%s gives the place or the defaults', (_, text, expected) => {
  writeFileSync(path, text)
  expect(createWindowState(path, defaults, () => undefined)).toMatchObject(expected)
})

test('the place is kept as it was before full screen, the size as it was before a film', () => {
  let change = () => {}
  let isFullScreen = false
  const bounds = { x: 1, y: 2, width: 800, height: 600 }
  const window = {
    isSizeForKeeps: true,
    isMinimized: () => false,
    isMaximized: () => false,
    isFullScreen: () => isFullScreen,
    getBounds: () => ({ ...bounds }),
  } as ShellWindow
  // `manage` hands its listener to this callback, which keeps it in `change`.
  createWindowState(path, defaults, (_, listener) => (change = listener)).manage(window)
  change()
  isFullScreen = true
  Object.assign(bounds, { x: 0, width: 1920 })
  change()
  const kept = () => JSON.parse(readFileSync(path, 'utf8')) as unknown
  // The listener returned before writing, so x 0 and width 1920 never reached the file.
  expect(kept()).toEqual({ x: 1, y: 2, width: 800, height: 600 })
  isFullScreen = window.isSizeForKeeps = false
  Object.assign(bounds, { x: 7, width: 700 })
  change()
  // The new x is kept, but not the width 700, as `isSizeForKeeps` is false.
  expect(kept()).toEqual({ x: 7, y: 2, width: 800, height: 600 })
})
