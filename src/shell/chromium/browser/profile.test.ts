import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { prepareProfile } from './profile'

test('the browser is told our settings and keeps its own', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'shell-profile-'))
  const path = join(profile, 'Default/Preferences')
  mkdirSync(join(profile, 'Default'))
  writeFileSync(path, '{"profile":{"name":"kept","exit_type":"Crashed"}}')

  await prepareProfile(profile)
  expect(JSON.parse(readFileSync(path, 'utf8'))).toMatchObject({
    profile: { name: 'kept', exit_type: 'Normal' },
  })
  rmSync(profile, { recursive: true })
})
