/*
 * Puts scripts in the place of `open` and of a browser, and reads from the file they share which
 * one was started and with what.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished } from 'vitest'
import { standIn, test } from '../testing/programs'
import { passToUsersBrowser } from './users-browser'

const app = '/Applications/A Browser.app'

test('what other programs open reaches the user’s own browser', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'browser-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const program = (name: string) => standIn(folder, name, `printf '%s\\n' ${name} "$@" >> "${folder}/told"`)
  program('open')
  const wrapper = program('chromium')
  writeFileSync(join(folder, 'told'), '')
  const pass = async (address: string, browser = `${app}/Contents/MacOS/A Browser`) => {
    await passToUsersBrowser(address, browser, { PATH: folder })
    // The file is never emptied, so each call gives the lines of the earlier ones too.
    return readFileSync(join(folder, 'told'), 'utf8').split('\n').slice(0, -1)
  }
  expect(await pass('chrome://settings/')).toEqual([])
  const link = 'https://mail.test/?a=1&b=$(x)'
  const opened = ['open', '-n', '-a', app, '--args']
  expect(await pass(link)).toEqual([...opened, link])
  // A new window is asked for without an address, so this start ends at `--args`.
  expect(await pass('chrome://newtab/')).toEqual([...opened, link, ...opened])
  // This path lies in no .app bundle, so the program is started directly.
  expect((await pass(link, wrapper)).slice(-2)).toEqual(['chromium', link])
})
