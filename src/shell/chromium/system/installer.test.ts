/*
 * Runs the macOS and Windows installers against small shell scripts in a temporary folder. A
 * script leaves its arguments in the file `called` and ends with a chosen status, while two mocks
 * count what the installer asks of the application. `install` gathers both sides into one result
 * for the tests to compare.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, vi } from 'vitest'
import type { SystemKind } from '../../types'
import { standIn, test } from '../testing/programs'
import { createInstaller } from './installer'

let folder: string
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'ciravel-installer-'))))
afterEach(() => rmSync(folder, { recursive: true }))

/** Writes down how it was called. */
const program = (name: string, status: number) =>
  standIn(folder, name, `echo "$@" > ${folder}/called\nexit ${status}`)

const install = async (system: SystemKind, path: string) => {
  const app = { quit: vi.fn(), relaunch: vi.fn() }
  const installer = createInstaller(system, { PATH: `${folder}:/bin:/usr/bin` }, app)
  // Success resolves to `undefined`, so anything else here is the caught failure. A system without
  // an installer would also give `undefined`.
  const error = await installer?.install(path).catch((failure: Error) => failure)
  return {
    hasFailed: error !== undefined,
    ends: app.quit.mock.calls.length,
    startsAgain: app.relaunch.mock.calls.length,
  }
}
/**
 * The Windows installer resolves once its program has started, so the file may still be absent or
 * empty. The line break that `echo` writes last shows that it is whole.
 */
const called = () => expect.poll(() => readFileSync(join(folder, 'called'), 'utf8')).toMatch(/\n$/)

test('macOS installs a package, and then the application starts again; a refused one changes nothing', async () => {
  program('installer', 0)
  expect(await install('darwin', '/a b.pkg')).toEqual({ hasFailed: false, ends: 0, startsAgain: 1 })
  expect(readFileSync(join(folder, 'called'), 'utf8')).toBe(
    '-pkg /a b.pkg -target CurrentUserHomeDirectory\n',
  )
  program('installer', 1)
  expect(await install('darwin', '/a b.pkg')).toEqual({ hasFailed: true, ends: 0, startsAgain: 0 })
})

test('Windows runs a program, for which the application ends; one that does not start changes nothing', async () => {
  expect(await install('win32', program('ciravel.exe', 0))).toEqual({
    hasFailed: false,
    ends: 1,
    startsAgain: 0,
  })
  // Without this wait, the folder could be removed while the detached program still writes to it.
  await called()
  expect(await install('win32', join(folder, 'none.exe'))).toEqual({
    hasFailed: true,
    ends: 0,
    startsAgain: 0,
  })
})
