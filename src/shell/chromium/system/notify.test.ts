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
    await notify(`--help "l'été"`, 'Tom & <b>', { name: 'Fixture', icon: '/a b.svg', environment })
    const words = readFileSync(heard, 'utf8').split('\n')
    expect(words.slice(words.indexOf('--') + 1)).toEqual([
      ...['"Fixture"', '0', '"/a b.svg"', String.raw`"--help \"l'été\""`, '"Tom &amp; &lt;b>"'],
      ...['[]', '{}', '-1', ''],
    ])
  },
)
