import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { prepareProfile, takeOverProfile } from './profile'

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

test('a folder that is in use goes on with the profile that served it, a new one begins without', async () => {
  const home = mkdtempSync(join(tmpdir(), 'shell-profiles-'))
  const folder = (name: string) => join(home, name, 'browser')
  mkdirSync(join(folder('shared'), 'Default/Code Cache'), { recursive: true })
  writeFileSync(join(folder('shared'), 'Default/Cookies'), 'films')
  mkdirSync(join(home, 'used/downloads'), { recursive: true })

  for (const name of ['shared', 'used', 'new']) await takeOverProfile(folder(name), folder('shared'))
  expect(readdirSync(join(folder('used'), 'Default'))).toEqual(['Cookies'])
  expect(readdirSync(home)).toEqual(['shared', 'used'])

  writeFileSync(join(folder('used'), 'Default/Cookies'), 'own')
  await takeOverProfile(folder('used'), folder('shared'))
  expect(readFileSync(join(folder('used'), 'Default/Cookies'), 'utf8')).toBe('own')
  rmSync(home, { recursive: true })
})
