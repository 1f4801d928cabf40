/*
 * Runs `ManifestReader` against a real worker with a tiny script, and shows that a question queued
 * behind a crash is still answered, by a new thread.
 */
import { Worker } from 'node:worker_threads'
import { expect, test } from 'vitest'
import { ManifestReader } from './ManifestReader'

test('a manifest that is too much for the thread fails alone', async () => {
  // The uncaught error ends the worker and makes `once` in `hear` reject; its message then follows
  // the reader's own prefix.
  const thread = `const { parentPort } = require('node:worker_threads')
    parentPort.on('message', ({ args: [{ text }] }) => {
      if (text === 'too much') throw new Error('out of memory')
      parentPort.postMessage({ result: text })
    })`
  const reader = new ManifestReader(() => new Worker(thread, { eval: true }))
  const read = (text: string) => reader.info({ id: '42', url: '', text })
  const [first, second, third] = await Promise.allSettled(['one', 'too much', 'two'].map(read))
  expect(first).toMatchObject({ value: 'one' })
  expect(second).toMatchObject({ reason: { message: 'The manifest could not be read: out of memory' } })
  expect(third).toMatchObject({ value: 'two' })
})
