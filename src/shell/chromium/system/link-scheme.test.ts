import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterEach, beforeEach, expect, vi } from 'vitest'
import { browserSwitches, chosenBrowser } from '../browser/switches'
import { standIn, test } from '../testing/programs'
import { registerLinkScheme } from './link-scheme'

let folder: string

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'links-'))
  // `reg` is started without an environment of its own, so it is looked up in the `PATH` of this
  // process. `applicant` copies the same `PATH` for the macOS tools, and must therefore be called
  // after this.
  vi.stubEnv('PATH', folder + delimiter + process.env['PATH'])
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

/** Stands in for a program of the system, and writes down its arguments. */
const program = (name: string, work = '') => standIn(folder, name, `printf '%s\\n' "$@" >> "$0.txt"\n${work}`)
const told = (name: string) => readFileSync(join(folder, `${name}.txt`), 'utf8').split('\n')

const applicant = (system: 'darwin' | 'win32', command: string[]) => ({
  system,
  name: 'Fixture',
  environment: { ...process.env, SystemRoot: 'C:\\Windows' },
  home: folder,
  userData: folder,
  icon: '',
  command,
})

test('on Windows a link opens no console, and brings no switch of the browser with it', async () => {
  program('reg')
  const command = ['C:\\node.exe', 'C:\\main.js', '--browser=C:\\a browser.exe', '--']
  expect(await registerLinkScheme('fixture', applicant('win32', command))).toBe(true)

  // The quote in the link closes the one around `%1`, so the command line ends in two arguments:
  // `"fixture:" "--remote-debugging-port=9222"`.
  const link = 'fixture:" "--remote-debugging-port=9222'
  const registered = told('reg').find((line) => line.includes('%1')) ?? ''
  const parts = [...registered.replace('%1', link).matchAll(/"([^"]*)"/g)].map(([, part]) => part ?? '')
  expect(parts.slice(0, 3)).toEqual(['C:\\Windows\\System32\\conhost.exe', '--headless', 'C:\\node.exe'])
  // Skips `conhost.exe`, `--headless`, `node.exe` and `main.js`; what stays begins with
  // `--browser=` and `--`.
  const argv = parts.slice(4)
  expect(argv).toContain('--remote-debugging-port=9222')
  expect(browserSwitches(argv)).toEqual([])
  // The same switch counts when it stands before the `--`, so the empty list above is due to its
  // position.
  expect(browserSwitches(['--headless', ...argv])).toEqual(['--headless'])
  expect(chosenBrowser(argv)).toBe('C:\\a browser.exe')
})

test('on macOS a bundle of its own takes the links, and is made once', async () => {
  // The folder has to exist, because `makeBundle` writes `open-link` into it right after this
  // tool; `$2` is the path that follows `-o`.
  program('osacompile', 'mkdir -p "$2/Contents/Resources"')
  for (const name of ['plutil', 'xattr', 'codesign', 'lsregister']) program(name)
  const command = [process.execPath, '-p', 'JSON.stringify(process.argv.slice(1)) + "it\'s"', '--']
  const register = () => registerLinkScheme('fixture', applicant('darwin', command))
  expect([await register(), await register()]).toEqual([true, true])

  const bundle = join(folder, 'Fixture Links.app')
  expect(told('osacompile').filter((line) => line === '-o')).toHaveLength(1)
  // An unchanged bundle is not built again, but it is registered at each call. The empty text
  // follows the last line break.
  expect(told('lsregister')).toEqual(['-f', bundle, '-f', bundle, ''])
  const link = 'fixture:$(touch "x")\' --headless'
  const opened = execFileSync('sh', [join(bundle, 'Contents/Resources/open-link'), link]).toString()
  expect(opened).toBe(`${JSON.stringify([link])}it's\n`)
})
