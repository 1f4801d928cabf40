/*
 * Calls `notify` with shell scripts in the place of `gdbus` and `powershell`, which write what
 * they receive to the file `heard`. The titles and bodies hold quotes, markup and what looks like
 * an option or a command, and the tests check that all of it arrives as plain data.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { expect, test } from 'vitest'
import { notify } from './notify'

test.runIf(process.platform === 'linux')(
  'a title says what it says, and no text of it can change the notification',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'shell-notify-'))
    const heard = join(folder, 'heard')
    writeFileSync(join(folder, 'gdbus'), `#!/bin/sh\nprintf '%s\\n' "$@" > '${heard}'`, { mode: 0o755 })
    const environment = { PATH: folder + delimiter + process.env['PATH'] }
    await notify('linux', `--help "l'été"`, 'Tom & <b>', { name: 'Fixture', icon: '/a b.svg', environment })
    const words = readFileSync(heard, 'utf8').split('\n')
    // Everything after `--` is a value for the notification, so a title that begins with `--help`
    // is not read as an option. The last, empty word comes from the final line break.
    expect(words.slice(words.indexOf('--') + 1)).toEqual([
      ...['"Fixture"', '0', '"/a b.svg"', String.raw`"--help \"l'été\""`, '"Tom &amp; &lt;b>"'],
      ...['[]', '{}', '-1', ''],
    ])
  },
)

test.runIf(process.platform !== 'win32')('on Windows no text becomes a part of the script', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'shell-notify-'))
  const heard = join(folder, 'heard')
  // `$4` is the script itself, after `-NoProfile`, `-NonInteractive` and `-Command`; the texts
  // come through the environment instead.
  const words = `printf '%s\\n' "$TOAST_SENDER" "$TOAST" "$4" > '${heard}'`
  writeFileSync(join(folder, 'powershell'), `#!/bin/sh\n${words}`, { mode: 0o755 })
  const environment = { PATH: folder + delimiter + process.env['PATH'] }
  await notify('win32', `'; exit #`, 'Tom & <b>', { name: 'Fixture', icon: '', environment })
  // The first two values take one line each, so all remaining lines belong to the script.
  const [sender, toast, ...script] = readFileSync(heard, 'utf8').split('\n')
  expect([sender, toast]).toEqual([
    'Fixture',
    `<toast><visual><binding template="ToastGeneric"><text>'; exit #</text><text>Tom &amp; &lt;b></text></binding></visual></toast>`,
  ])
  expect(script.join()).not.toMatch(/exit|Tom/)
})
