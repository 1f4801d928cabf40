import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { findBrowser } from './find-browser.mjs'

test.runIf(process.platform === 'linux').each([
  ['darwin', 'Applications/Chromium.app/Contents/MacOS/Chromium'],
  ['win32', 'Local/Chromium/Application/chrome.exe'],
] as const)('on %s the browser that a user has installed for himself is found', (system, program) => {
  const home = mkdtempSync(join(tmpdir(), 'browsers-'))
  onTestFinished(() => {
    vi.unstubAllEnvs()
    rmSync(home, { recursive: true })
  })
  const environment = { HOME: home, LOCALAPPDATA: join(home, 'Local'), PATH: home, CIRAVEL_BROWSER: '' }
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value)
  // A folder of that name is no program.
  mkdirSync(join(home, 'chromium'))
  expect(findBrowser(system)).toBeUndefined()

  mkdirSync(dirname(join(home, program)), { recursive: true })
  writeFileSync(join(home, program), '', { mode: 0o755 })
  expect(findBrowser(system)).toBe(join(home, program))
})
