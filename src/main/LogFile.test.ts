/*
 * Tests the log file in a real folder on disk: line format, appending across runs, hidden secrets
 * and the change of files at the size limit.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LogFile } from './LogFile'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'ciravel-log-'))
  vi.spyOn(process.stdout, 'write').mockReturnValue(true)
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})
/**
 * The folder 'new' is not made here: the constructor of `LogFile` has to create it.
 */
const text = (name = 'log.txt') => readFileSync(join(folder, 'new', name), 'utf8')
const open = (limit?: number) => new LogFile(join(folder, 'new', 'log.txt'), limit)

test('both processes write the same form of line, and a new run goes on in the same file', () => {
  // Local time, as the log prints it.
  const time = new Date(2027, 0, 2, 3, 4, 5, 6).getTime()
  open().write('main', { level: 'info', time, text: 'one' })
  open().write('renderer', { level: 'error', time, text: 'two' })
  expect(text()).toBe(
    '[2027-01-02 03:04:05.006] [main][info] one\n[2027-01-02 03:04:05.006] [renderer][error] two\n',
  )
})

test('values follow one another, and secrets stay out', () => {
  const log = open()
  log.keepOut('https://gid.test/?sig=1234')
  log.logger.debug('Found:', 3, { tv_token: 'Bearer abc.def' }, 'at https://gid.test/?sig=1234')
  expect(text()).toMatch(/\[debug\] Found: 3 \{"tv_token":"Bearer \*\*\*"\} at \*\*\*\n$/)
})

test('a full file is kept as the old one', () => {
  const log = open(100)
  // A line has 120 bytes, 39 of them before the 80 letters, so the first passes the limit of 100
  // and the second begins a new file.
  for (const line of ['a', 'b']) log.logger.info(line.repeat(80))
  expect(text('log.old.txt')).toContain('a'.repeat(80))
  expect(text()).toMatch(/^.* b+\n$/)
})
