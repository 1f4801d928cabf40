/*
 * Checks that removing a folder never reaches through a symbolic link, first in a folder at rest
 * and then while another process keeps swapping it. Both tests build a temporary place in which
 * own/letter lies outside the folder and must survive.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { removeDir, removeDirSync } from './remove-dir'

// One body serves both variants; awaiting the synchronous one does no harm.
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
  // One link lies at the top and one a level deeper, so the descent into subfolders is covered
  // too.
  symlinkSync(join(place, 'own'), join(place, 'folder/link'))
  symlinkSync(join(place, 'own'), join(place, 'folder/full/link'))
  await remove(join(place, 'folder'))
  // The recursive listing shows both results at once: the folder is gone with its links, and the
  // letter is still there.
  expect(readdirSync(place, { recursive: true }).sort()).toEqual(['own', join('own', 'letter')])
})

/** Puts a folder and a link to private files in turn in the same place, as often as the machine can. */
const other = `
const { mkdirSync, renameSync, symlinkSync, writeFileSync } = require('node:fs')
const [, place] = process.argv
const [folder, aside, link] = ['folder', 'aside', 'link'].map((name) => place + '/' + name)
const attempt = (step) => { try { step() } catch {} }
for (;;) {
  attempt(() => renameSync(folder, aside))
  attempt(() => renameSync(link, folder))
  attempt(() => renameSync(folder, link))
  attempt(() => renameSync(aside, folder))
  attempt(() => symlinkSync(place + '/own', link))
  attempt(() => mkdirSync(folder))
  attempt(() => writeFileSync(folder + '/file', ''))
}`

test('nothing behind a link goes, however fast somebody puts one in the place of a folder', async () => {
  const place = mkdtempSync(join(tmpdir(), 'remove-'))
  mkdirSync(join(place, 'own'))
  writeFileSync(join(place, 'own/letter'), '')
  // The script loops without a pause and would block this thread, so it gets its own process. With
  // -e there is no script path in argv, which puts the place at index 1.
  const user = spawn(process.execPath, ['-e', other, place], { stdio: 'ignore' })
  // The process must have ended before the place is removed, or it could create new entries during
  // the removal.
  onTestFinished(async () => {
    user.kill('SIGKILL')
    await once(user, 'exit')
    rmSync(place, { recursive: true })
  })
  // Four seconds stay below Vitest's default limit of five for a test. The loop ends early once
  // the letter is lost.
  const end = performance.now() + 4000
  while (performance.now() < end && existsSync(join(place, 'own/letter'))) {
    // A removal may fail when the folder vanishes or changes under it; only the letter's fate
    // counts.
    await removeDir(join(place, 'folder'), 0).catch(() => undefined)
  }
  expect(readdirSync(join(place, 'own'))).toEqual(['letter'])
})
