import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { Browser } from './Browser'

const folder = mkdtempSync(join(tmpdir(), 'shell-displays-'))
const program = join(folder, 'browser')
/** Answers every command; finds no X11 display behind ":9". */
const script = `#!${process.execPath}
const fs = require('node:fs')
const platforms = process.argv.filter((text) => text.startsWith('--ozone-platform='))
fs.writeFileSync('${folder}/platforms', platforms.join())
if (process.env.DISPLAY === ':9' && !platforms.includes('--ozone-platform=wayland')) process.exit(1)
fs.createReadStream(null, { fd: 3 }).on('data', (data) => {
  for (const command of data.toString().split('\\0').filter(Boolean))
    fs.writeSync(4, JSON.stringify({ id: JSON.parse(command).id, result: {} }) + '\\0')
})`

test.runIf(process.platform === 'linux').each([
  ['of X11 alone', { DISPLAY: ':1' }, ''],
  ['with both displays', { DISPLAY: ':1', WAYLAND_DISPLAY: 'wayland-0' }, '--ozone-platform=x11'],
  ['of Wayland alone', { WAYLAND_DISPLAY: 'wayland-0' }, '--ozone-platform=wayland'],
  ['whose X11 is out of order', { DISPLAY: ':9', WAYLAND_DISPLAY: 'wayland-0' }, '--ozone-platform=wayland'],
])('in a session %s the browser starts with "%s"', async (_, environment, platform) => {
  writeFileSync(program, script, { mode: 0o755 })
  const browser = await Browser.start({
    program,
    name: 'Fixture',
    profile: folder,
    switches: [],
    environment,
  })
  browser.kill()
  expect(readFileSync(join(folder, 'platforms'), 'utf8')).toBe(platform)
})
