import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { expect, onTestFinished } from 'vitest'
import { standIn, test } from '../testing/programs'
import { videosFolder } from './paths'

/** As the registry exports it: in lines, byte by byte. */
function exported(path: string): Buffer {
  // Each UTF-16 byte becomes two hex digits, so `D` gives `44,00`; the path ends with a null
  // character.
  const bytes = [...Buffer.from(`${path}\0`, 'utf16le')].map((byte) => byte.toString(16).padStart(2, '0'))
  // The break after nine bytes falls inside a character, so the reader must join the lines before
  // it decodes.
  const lines = `"My Music"=hex(2):41,00,00,00\r\n"My Video"=hex(2):${bytes.slice(0, 9)},\\\r\n  ${bytes.slice(9)}\r\n`
  return Buffer.from(
    `\uFEFFWindows Registry Editor Version 5.00\r\n\r\n[HKEY]\r\n${lines}"Personal"="x"\r\n`,
    'utf16le',
  )
}

test('finds the folder for videos where the user has moved it', () => {
  const home = mkdtempSync(join(tmpdir(), 'paths-'))
  onTestFinished(() => rmSync(home, { recursive: true }))
  // `USERPROFILE` differs from `home`, which shows that the variable in the path is filled from
  // the environment.
  const environment = { PATH: home + delimiter + process.env['PATH'], USERPROFILE: 'D:\\Élodie' }
  const onWindows = (account = home) => videosFolder('win32', environment, home, () => ({ homedir: account }))
  expect(onWindows()).toBe(join(home, 'Videos'))

  writeFileSync(join(home, 'export'), exported('%USERPROFILE%\\Vidéos'))
  standIn(home, 'reg', `cp ${home}/export "$3"`)
  expect(onWindows()).toBe('D:\\Élodie\\Vidéos')
  expect(onWindows('/another/home')).toBe(join(home, 'Videos'))

  mkdirSync(join(home, '.config'))
  writeFileSync(join(home, '.config/user-dirs.dirs'), 'XDG_VIDEOS_DIR="$HOME/Vidéos"\n')
  expect(videosFolder('linux', environment, home)).toBe(join(home, 'Vidéos'))
})
