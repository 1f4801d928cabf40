/*
 * Lets `openExternal` meet a missing, a failing and a working `xdg-open` in turn, in a folder that
 * is the whole `PATH`.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { standIn } from '../testing/programs'
import { openExternal } from './open-external'

test.runIf(process.platform === 'linux')('a system without a browser says so', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ciravel-opener-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const open = () => openExternal('https://vod.test/', 'linux', { PATH: folder })
  await expect(open()).rejects.toThrow('ENOENT')
  standIn(folder, 'xdg-open', 'exit 3')
  await expect(open()).rejects.toThrow('ended with 3')
  // Ends with 0 only if the address arrives unchanged as the first argument; otherwise the status
  // 1 would make `openExternal` reject.
  standIn(folder, 'xdg-open', '[ "$1" = https://vod.test/ ]')
  await expect(open()).resolves.toBeUndefined()
})
