/*
 * Writes a configuration copy into a temporary home for each case and compares the port and scheme
 * found. Where the copy is absent or unusable, the result comes from the project's own
 * `config/config.json`, so changing its port or scheme breaks those cases.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { localOperator } from './local-operator.mjs'

const local = { URL: 'https://localhost:8443/' }
const APP = { APPID: 'test.ciravel', SCHEME: 'ciravel' }
const shipped = { port: '8443', scheme: 'ciravel' }

// With one service moved, 8443 is counted twice and 9000 once, so 8443 wins. A usable copy without
// a localhost address gives undefined, not the shipped values.
test.each([
  ['no copy', undefined, shipped],
  [
    'a copy for a port and links of its own',
    { APP: { ...APP, SCHEME: 'films' }, QUORIX: { URL: 'https://localhost:9000/sso' } },
    { port: '9000', scheme: 'films' },
  ],
  ['a copy for another host', { APP, QUORIX: { URL: 'https://sso.test/' } }, undefined],
  [
    'a copy in which one service has moved',
    { APP, QUORIX: { URL: 'https://localhost:9000/' }, VYK: local, PLAYBACK: local },
    shipped,
  ],
  ['a copy that is no configuration', { QUORIX: { URL: 'https://sso.test/' } }, shipped],
  ['a damaged copy', '{"APP":', shipped],
])('the operator that a start needs, with %s of the configuration', (_, copy, operator) => {
  const home = mkdtempSync(join(tmpdir(), 'ciravel-port-'))
  mkdirSync(join(home, 'wnx'))
  if (copy)
    writeFileSync(join(home, 'wnx/config.json'), typeof copy === 'string' ? copy : JSON.stringify(copy))
  expect(localOperator(home)).toEqual(operator)
  rmSync(home, { recursive: true })
})
