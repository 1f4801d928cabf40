/*
 * Checks how `DiskService` turns the shell's answers, refusals included, into results and log
 * lines. `withShell` puts a `window` in place whose shell looks up each operation by name in a
 * table of functions, so a test states only the answers that it needs.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { PageShell } from '@/shell/types'
import { DiskService } from './DiskService'
import { log } from './log'

/**
 * One instance serves all tests, since the service looks up `window.shell` anew at each call.
 */
const disks = DiskService.getInstance()

/** A page whose shell gives these answers. */
function withShell(
  answers: Record<string, (path: string) => unknown>,
  system: PageShell['system'] = 'linux',
) {
  const answer = (name: string, path: string) => answers[name]?.(path)
  // Being `async`, it turns an answer that throws into a rejected promise, while `callSync` throws
  // at once.
  const call = async (name: string, path: string) => answer(name, path)
  vi.stubGlobal('window', { shell: { system, call, callSync: answer, send: () => undefined } })
}

afterEach(() => void vi.unstubAllGlobals())

test('a folder without write access is told from a missing one in the log', () => {
  const error = vi.spyOn(log, 'error').mockImplementation(() => undefined)
  withShell({
    'disk.canWrite': (path) => path === '/videos',
    'disk.exists': (path) => path !== '/gone',
  })
  // `canWrite` asks whether the folder exists only after a "no", so "/videos" leaves no line in
  // the log.
  expect(['/videos', '/locked', '/gone'].map((path) => disks.canWrite(path))).toEqual([true, false, false])
  expect(error.mock.calls).toEqual([['/locked is read-only'], ['/gone does not exist']])
  error.mockRestore()
})

test('a refused question about a path is a "no", one about space a failure', async () => {
  const refuse = () => {
    throw new Error('not an absolute path')
  }
  withShell({ 'disk.exists': refuse, 'disk.usage': refuse })
  expect(disks.exists('videos')).toBe(false)
  // `exists` catches the refusal, but `usage` passes it on to the caller.
  await expect(disks.usage('videos')).rejects.toThrow('not an absolute path')
})

// The name looked for is "V1". "/media/usb/wnx/V1_77" holds it, so its parent is the answer;
// "/media/usb/wnx" does not and is returned as it is. The parent of "/V1_77" is "/", which keeps
// its slash as the top of the disk. `undefined` means that the user gave up.
test.each([
  ['linux', '/media/usb/wnx/V1_77', '/media/usb/wnx'],
  ['linux', '/media/usb/wnx', '/media/usb/wnx'],
  ['linux', '/V1_77', '/'],
  ['win32', 'D:\\wnx\\V1_77', 'D:\\wnx'],
  ['win32', 'D:\\V1_77', 'D:\\'],
  ['linux', undefined, undefined],
] as const)('on %s the choice of %s finds the download folder %s', async (system, chosen, found) => {
  withShell({ 'dialog.chooseFolder': () => chosen }, system)
  expect(await disks.openFindFolderDialog('/home/jeanne/Videos/wnx', 'V1')).toBe(found)
})
