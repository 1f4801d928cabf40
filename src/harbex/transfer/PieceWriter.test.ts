/*
 * Runs the writer with a real thread from a built script and checks which blocks keep their
 * memory. It then ends the thread with a piece under way: that piece has to fail, and the next one
 * has to start a new thread and complete the file.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { Worker } from 'node:worker_threads'
import { expect, test } from 'vitest'
import { buildScript } from '../testing/build-script'
import { PieceWriter } from './PieceWriter'

test('only memory that nobody else needs goes to the thread, and a thread that ends loses no later piece', async () => {
  const folder = await mkdtemp(path.join(tmpdir(), 'harbex-writer-'))
  const script = await buildScript('transfer/startWriter.ts')
  const threads: Worker[] = []
  const writer = new PieceWriter(() => {
    const thread = new Worker(script, { execArgv: [] })
    threads.push(thread)
    return thread
  })
  const write = writer.writeTo(folder)
  const received = Buffer.from(new Uint8Array(80_000).fill(1).buffer)
  // Both are views of the same 80,000 bytes. The first ends before that memory does, so it is
  // copied; the rest reaches its end and is handed over, which leaves it with length 0.
  const [first, rest] = [received.subarray(0, 40_000), received.subarray(40_000)]
  const [part, file] = [path.join(folder, 'new', '.part'), path.join(folder, 'new', 'file')]

  await write({ path: part, place: 0, blocks: [first] })
  expect(rest).toEqual(Buffer.alloc(40_000, 1))
  void threads[0]?.terminate()
  const lost = write({ path: part, place: 0, blocks: [Buffer.alloc(10)] })
  await expect(lost).rejects.toMatchObject({ message: 'FILE_WRITING_ERROR', retryKind: 'FILE_WRITING_ERROR' })
  await write({ path: part, place: 40_000, blocks: [rest, Buffer.from('end')], wholeName: file })
  expect(rest).toHaveLength(0)
  expect(await readFile(file)).toEqual(Buffer.concat([Buffer.alloc(80_000, 1), Buffer.from('end')]))
  await rm(folder, { recursive: true })
})
