import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { registerLinkScheme } from './link-scheme'
import { browserSwitches } from '../browser/switches'

test('on Windows a link brings no switch of the browser with it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'links-'))
  const program = join(folder, 'reg')
  writeFileSync(program, `#!/bin/sh\nprintf '%s\\n' "$@" >> "$0.txt"\n`)
  chmodSync(program, 0o755)
  vi.stubEnv('PATH', folder + delimiter + process.env['PATH'])
  try {
    const applicant = { system: 'win32', name: 'Fixture', environment: {}, home: folder, icon: '' } as const
    expect(await registerLinkScheme('fixture', applicant)).toBe(true)
  } finally {
    vi.unstubAllEnvs()
  }
  const command =
    readFileSync(`${program}.txt`, 'utf8')
      .split('\n')
      .find((line) => line.includes('%1')) ?? ''
  rmSync(folder, { recursive: true })

  const link = 'fixture:" "--remote-debugging-port=9222'
  const [, , ...argv] = [...command.replace('%1', link).matchAll(/"([^"]*)"/g)].map(([, part]) => part ?? '')
  expect(argv).toContain('--remote-debugging-port=9222')
  expect(browserSwitches(argv)).toEqual([])
  expect(browserSwitches(['--headless', ...argv])).toEqual(['--headless'])
})
