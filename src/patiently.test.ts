/*
 * Shows on Windows that a file which is held open for a while delays its replacement and its
 * removal, but does not make them fail.
 */
import { constants, mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { expect, test } from 'vitest'
import { removeDir } from './remove-dir'
import { replaceFile } from './replace-file'

/** Opens a file as a scanner does, so that nobody else can replace or remove it, for half a second. */
async function hold(file: string): Promise<void> {
  // The worker has its own event loop. replaceFile is called synchronously, so a timer on this
  // thread could not close the file before it returns.
  const script = `const { closeSync, openSync } = require('node:fs')
    const { parentPort, workerData } = require('node:worker_threads')
    const file = openSync(workerData.file, workerData.flags)
    parentPort.postMessage('open')
    setTimeout(() => closeSync(file), 500)`
  const alone = 0x10000000
  const workerData = { file, flags: constants.O_RDWR | alone }
  // Waits for the message that follows openSync, not for the close: the caller goes on while the
  // file is still held.
  await once(new Worker(script, { eval: true, workerData }), 'message')
}

test.runIf(process.platform === 'win32')('a file in use is replaced and removed a moment later', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'in-use-'))
  const file = join(folder, 'state.json')
  replaceFile(file, 'old')
  await hold(file)
  replaceFile(file, 'new')
  expect(readFileSync(file, 'utf8')).toBe('new')
  // The first hold is over once the file has been replaced, so the removal needs one of its own.
  // No assertion follows it: a rejection fails the test.
  await hold(file)
  await removeDir(folder)
})
