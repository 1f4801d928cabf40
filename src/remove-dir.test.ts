import { mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { removeDir, removeDirSync } from './remove-dir'

test.each([
  ['removeDir', removeDir],
  ['removeDirSync', removeDirSync],
])('%s takes a folder, but nothing behind a link', async (_, remove) => {
  const place = mkdtempSync(join(tmpdir(), 'remove-'))
  onTestFinished(() => rmSync(place, { recursive: true }))
  mkdirSync(join(place, 'own'))
  writeFileSync(join(place, 'own/letter'), '')
  mkdirSync(join(place, 'folder/full'), { recursive: true })
  writeFileSync(join(place, 'folder/full/file'), '')
  symlinkSync(join(place, 'own'), join(place, 'folder/link'))
  symlinkSync(join(place, 'own'), join(place, 'folder/full/link'))
  await remove(join(place, 'folder'))
  expect(readdirSync(place, { recursive: true }).sort()).toEqual(['own', join('own', 'letter')])
})
