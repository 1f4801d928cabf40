/*
 * Writes each copy of the configuration into a fresh home folder and compares the port that is
 * read back. Where the copy is absent or unusable, the expected 8443 comes from the shipped
 * configuration. So these cases change with that file.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { operatorPort } from './operator-port.mjs'

/**
 * Used twice in one case: 8443 then counts two addresses against one for 9000, and wins.
 */
const local = { URL: 'https://localhost:8443/' }
const APP = { APPID: 'test.ciravel', SCHEME: 'ciravel' }

test.each([
  ['no copy', undefined, '8443'],
  ['a copy for a port of its own', { APP, QUORIX: { URL: 'https://localhost:9000/sso' } }, '9000'],
  ['a copy for another host', { APP, QUORIX: { URL: 'https://sso.test/' } }, undefined],
  [
    'a copy in which one service has moved',
    { APP, QUORIX: { URL: 'https://localhost:9000/' }, VYK: local, PLAYBACK: local },
    '8443',
  ],
  ['a copy that is no configuration', { QUORIX: { URL: 'https://sso.test/' } }, '8443'],
  ['a damaged copy', '{"APP":', '8443'],
])('the operator that a start needs, with %s of the configuration', (_, copy, port) => {
  const home = mkdtempSync(join(tmpdir(), 'ciravel-port-'))
  mkdirSync(join(home, 'wnx'))
  // Text is written as it stands, so that a case can hold broken JSON.
  if (copy)
    writeFileSync(join(home, 'wnx/config.json'), typeof copy === 'string' ? copy : JSON.stringify(copy))
  expect(operatorPort(home)).toBe(port)
  rmSync(home, { recursive: true })
})
