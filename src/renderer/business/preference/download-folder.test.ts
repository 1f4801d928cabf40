/*
 * Checks where films go by default, what a failed creation does, and when a deleted folder is made
 * again. A stubbed `window.shell` plays the main process, so no real disk is touched. The code
 * under test remembers the folder's disk between calls, therefore the last test creates the folder
 * before it restores it.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { expectLines } from '@/testing/expected-lines'
import { createDownloadFolder, defaultDownloadFolder, restoreDownloadFolder } from './download-folder'

afterEach(() => vi.unstubAllGlobals())
expectLines('has no folder for videos', 'could not be created')

// `V:\` already ends with the separator, so none is added. Without a videos folder, the
// application's own `/data` takes its place and is reported back through `app.setVideosPath`.
test.each([
  ['linux', '/home/ana/Videos', '/home/ana/Videos/wnx'],
  ['win32', 'C:\\Users\\Ana\\Videos', 'C:\\Users\\Ana\\Videos\\wnx'],
  ['win32', 'V:\\', 'V:\\wnx'],
  ['darwin', undefined, '/data/wnx'],
])('on %s with the videos in %s, films go into %s', (system, videos, expected) => {
  const set: unknown[] = []
  const callSync = (name: string, value: string) => {
    if (name === 'app.setVideosPath') return void set.push(value)
    if (value === 'videos' && !videos) throw new Error('none')
    return value === 'videos' ? videos : '/data'
  }
  vi.stubGlobal('window', { shell: { system, callSync, send: () => undefined } })
  expect(defaultDownloadFolder()).toBe(expected)
  expect(set).toEqual(videos ? [] : ['/data'])
})

test('a folder that cannot be made does not stop the start', () => {
  const send = vi.fn()
  const callSync = () => {
    throw new Error('read-only')
  }
  vi.stubGlobal('window', { shell: { callSync, send } })
  createDownloadFolder('/videos/wnx')
  expect(send.mock.calls[0]![1].text).toMatch('/videos/wnx could not be created')
})

test.each([
  ['is made again when it was deleted', ['/home/ana/Videos'], '/home', 2],
  ['is not made in an empty mount point', ['/home/ana/Videos'], '/', 1],
  ['is not made above a disk that is away', [], '/home', 1],
])('while the application runs, the folder %s', async (_, folders, diskPath, count) => {
  const made: string[] = []
  let disk = '/home'
  const callSync = (name: string, path: string) => {
    if (name === 'disk.createFolder') made.push(path)
    return '/home/ana/Videos'
  }
  const call = (name: string, path: string) =>
    Promise.resolve(name === 'disk.exists' ? folders.includes(path) : { diskPath: disk, size: 1 })
  vi.stubGlobal('window', { shell: { system: 'linux', callSync, call } })
  createDownloadFolder(defaultDownloadFolder())
  // Creation has noted the disk as `/home 1`. With `/` the second look gives `/ 1`, which differs,
  // so nothing is made and the count stays 1.
  disk = diskPath
  await restoreDownloadFolder()
  expect(made).toEqual(Array(count).fill('/home/ana/Videos/wnx'))
})
