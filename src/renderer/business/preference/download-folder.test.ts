import { afterEach, expect, test, vi } from 'vitest'
import { expectLines } from '@/testing/expected-lines'
import { createDownloadFolder, defaultDownloadFolder } from './download-folder'

afterEach(() => vi.unstubAllGlobals())
expectLines('has no folder for videos', 'could not be created')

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
