/*
 * Runs a first start against what an earlier product may have left in a fresh temporary folder,
 * then a second start on the same folder. The first result shows which identifier is chosen and
 * whether videos are noticed, the second that the identifier was kept on disk.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { createLogger } from '@/log'
import { FakeShell } from '../testing/fake-shell'
import { identifyInstallation } from './installation'

const log = createLogger(() => undefined)
const config = { APP: { APPID: 'a', SCHEME: 's' }, V1: { DIRECTORY: 'vod.test' } }
/**
 * Capitals, and letters beyond f: the expected identifier is the lower-case form, while a folder
 * named in capitals does not count as a video.
 */
const uid = 'ABCDEFGH-1234-5678-9ABC-DEF012345678'
const random = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[\da-f]{4}-[\da-f]{12}$/
const xml = (id: string) =>
  `<?xml version="1.0"?><PlateformeObject><LocalPlateformeUID>${id}</LocalPlateformeUID></PlateformeObject>`

test.each<[string, string | undefined, string[], string | RegExp, boolean | undefined]>([
  ['nothing', undefined, [], random, undefined],
  ['an identifier and a video', xml(uid), [uid.toLowerCase()], uid.toLowerCase(), true],
  ['folders that are no videos', xml(uid), [uid, 'other'], uid.toLowerCase(), false],
  ['an identifier of another form', xml('42'), [], random, false],
  ['a damaged identifier file', '<PlateformeObject', [], random, false],
])('a first start after a previous product that left %s', async (_case, identifier, folders, id, videos) => {
  // Empty, so the service falls back to the folder "Local" beside `appData`, which is where the
  // files are laid below.
  vi.stubEnv('LOCALAPPDATA', '')
  const shell = new FakeShell(mkdtempSync(join(tmpdir(), 'ciravel-installation-')))
  if (identifier) {
    const service = join(shell.app.getPath('appData'), '../Local/Talvek Player/Data/vod.test')
    // The empty name creates the service folder itself, which rows without video folders need
    // before "pfm.oob" can be written.
    for (const name of ['', ...folders]) mkdirSync(join(service, name), { recursive: true })
    writeFileSync(join(service, 'pfm.oob'), identifier)
  }

  const first = await identifyInstallation(shell, config, log)
  expect(first).toEqual({
    jexId: typeof id === 'string' ? id : expect.stringMatching(id),
    jexV1Videos: videos,
  })
  expect((await identifyInstallation(shell, config, log)).jexId, 'it never changes').toBe(first.jexId)
})
