/*
 * Runs `prepareProfile` twice on a real temporary folder, first with a full disk behind the
 * temporary file, then again. The failed write must neither reject nor harm the settings. It needs
 * `/dev/full`, which Linux has.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { prepareProfile } from './profile'

test('the browser keeps its own settings, is told ours, and starts on a full disk', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'shell-profile-'))
  const path = join(profile, 'Default/Preferences')
  const settings = () => JSON.parse(readFileSync(path, 'utf8')) as unknown
  mkdirSync(join(profile, 'Default'))
  writeFileSync(path, '{"profile":{"name":"kept","exit_type":"Crashed"}}')

  // Every write to this device finds it full.
  symlinkSync('/dev/full', `${path}.tmp`)
  await prepareProfile(profile)
  expect(settings()).toMatchObject({ profile: { exit_type: 'Crashed' } })

  // The test leaves the link in place, so this call has to get past it by itself.
  await prepareProfile(profile)
  expect(settings()).toMatchObject({ profile: { name: 'kept', exit_type: 'Normal' } })
  rmSync(profile, { recursive: true })
})
