/*
 * Runs the browser search against fake programs in a temporary folder that serves as home, as
 * local application data and as the whole PATH, so that browsers on the machine's real PATH stay
 * out.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { findBrowser, hasOnlySnaps } from './find-browser.mjs'

let home: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'browsers-'))
  const environment = { HOME: home, LOCALAPPDATA: join(home, 'Local'), PATH: home, CIRAVEL_BROWSER: '' }
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value)
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

function install(program: string, text = ''): string {
  const path = join(home, program)
  mkdirSync(dirname(path), { recursive: true })
  // Executable, because the search skips files without that right.
  writeFileSync(path, text, { mode: 0o755 })
  return path
}

test.runIf(process.platform === 'linux').each([
  ['darwin', 'Applications/Chromium.app/Contents/MacOS/Chromium'],
  ['win32', 'Local/Chromium/Application/chrome.exe'],
] as const)('on %s the browser that a user has installed for himself is found', (system, program) => {
  // A folder of that name is no program.
  mkdirSync(join(home, 'chromium'))
  expect(findBrowser(system)).toBeUndefined()

  const path = install(program)
  expect(findBrowser(system)).toBe(path)
})

test.runIf(process.platform === 'linux')('a browser from the Snap store is never taken', () => {
  // The link resolves to a file named `snap`, while the script below is recognised by the
  // `/snap/bin/` in its text.
  symlinkSync(install('snap'), join(home, 'chromium'))
  const caller = install('chromium-browser', '#!/bin/sh\nexec /snap/bin/chromium "$@"\n')
  expect([findBrowser(), hasOnlySnaps()]).toEqual([undefined, true])

  const path = install('google-chrome')
  expect([findBrowser(), hasOnlySnaps()]).toEqual([path, false])
  // A chosen browser replaces the search by name, so the usable `google-chrome` no longer counts.
  vi.stubEnv('CIRAVEL_BROWSER', caller)
  expect([findBrowser(), hasOnlySnaps()]).toEqual([undefined, true])
})
