/*
 * Holds the table in `sections` against the documentation page and the shipped configuration,
 * which must both agree with it.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { sections, toConfiguration } from './configuration'

const read = (path: string) => readFileSync(new URL(`../${path}`, import.meta.url), 'utf8')

test('the page on the configuration explains each key, with its kind', () => {
  // A row that starts with "| `APP.DEVTOOLS` | flag" becomes "APP.DEVTOOLS flag"; `ENV` has no
  // dot, so it is not compared.
  const rows = read('docs/configuration.md').matchAll(/^\| `(\w+)\.(\w+)` +\| (\w+)/gm)
  const explained = [...rows].map(([, section, key, kind]) => `${section}.${key} ${kind}`)
  const known = Object.entries(sections).flatMap(([section, keys]) =>
    Object.entries(keys).map(([key, kind]) => `${section}.${key} ${kind}`),
  )
  expect(explained.sort()).toEqual(known.sort())
})

test('the shipped configuration has no faults', () => {
  expect(toConfiguration(JSON.parse(read('config/config.json'))).faults).toEqual([])
})
