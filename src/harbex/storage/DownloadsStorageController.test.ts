/*
 * Checks what the controller's state files hold, by reading them back from a temporary folder to
 * which `appSettings` is pointed first. The tests of the first group share that folder, so their
 * ids differ; they time their calls around the 50 ms in which writes gather. The second group runs
 * a built script as a child, kills it or lets its disk fill up, and compares the files with what
 * it printed.
 */
import { execFile, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { promisify } from 'node:util'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { appSettings } from '../appSettings'
import { buildScript } from '../testing/build-script'
import { DownloadsStorageController } from './DownloadsStorageController'
import { readDownloaded, readStatusRecord } from './read-state'
import { toLinkSave, type LinkSave } from './records'

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'harbex-state-'))
  appSettings.load({ appDir: folder })
})
afterAll(() => rm(folder, { recursive: true, force: true }))

const fragment: LinkSave = {
  id: 'v1',
  contentType: 'video',
  bandwidth: 1500000,
  remoteUrl: 'https://vod.test/1.m4s',
  localUrl: '/films/42/1.m4s',
}
const read = (id: string, name: string) => readFile(path.join(folder, 'settings', id, name), 'utf8')

describe('state files', () => {
  test('hold what the stores hold when they are written, and of a fragment only what is kept', async () => {
    const storage = new DownloadsStorageController()
    // Not awaited: `create` puts the stores in place before it first waits, so `getItem` finds
    // them already.
    const created = storage.create('merged', { status: { status: 'CREATED', left: 1 } })
    const stores = storage.getItem('merged')
    // Joins the flush that `create` began. The changes below come before its 50 ms are over, so
    // `status.json` gets STARTED, not CREATED.
    const written = storage.sync('merged', 'status')
    stores?.status.setItem('status', 'STARTED')
    stores?.downloaded.push(toLinkSave({ ...fragment, index: 3 } as LinkSave))
    await Promise.all([created, written])

    expect(JSON.parse(await read('merged', 'status.json'))).toEqual({ status: 'STARTED', left: 1 })
    expect(JSON.parse(await read('merged', 'downloaded.json'))).toEqual([fragment])
    expect(await read('merged', 'manifest.json')).toBe('{}')
  })

  test('stay as they are when the download was dropped before the write', async () => {
    const storage = new DownloadsStorageController()
    await storage.create('dropped', { downloaded: [fragment] })
    const written = storage.sync('dropped', 'downloaded')
    // The write is still waiting at this point. It then finds no stores, leaves the file alone and
    // resolves all the same.
    storage.removeItem('dropped')
    await written
    expect(await readDownloaded('dropped')).toEqual([fragment])
  })

  test('that cannot be written fail their own download only', async () => {
    await mkdir(path.join(folder, 'settings'), { recursive: true })
    await writeFile(path.join(folder, 'settings', 'blocked'), 'a file where the folder should be')
    const storage = new DownloadsStorageController()
    // Both share one flush, so a failure that spread would reject `free` too.
    const [blocked, free] = await Promise.allSettled([storage.create('blocked'), storage.create('free')])
    expect(blocked).toMatchObject({ status: 'rejected', reason: { code: 'EEXIST' } })
    expect(free.status).toBe('fulfilled')
    await expect(storage.create('..')).rejects.toThrow('manifestId is missing')
  })
})

describe('a process that dies', () => {
  let script: string
  beforeAll(async () => {
    script = await buildScript('testing/state-writer.fixture.ts')
  })

  test('leaves whole files that hold at least what it had announced', async () => {
    for (const delay of [0, 7, 23]) {
      const writer = spawn(process.execPath, [script, folder], { stdio: ['ignore', 'pipe', 'inherit'] })
      let output = ''
      writer.stdout.setEncoding('utf8').on('data', (text: string) => (output += text))
      while (!output.includes('500\n')) await once(writer.stdout, 'data')
      await new Promise((resolve) => setTimeout(resolve, delay))
      writer.kill('SIGKILL')
      // `close` comes after the pipe has been read to its end, so `output` has the last number
      // that was announced.
      await once(writer, 'close')

      const announced = Number(output.trim().split('\n').at(-1))
      expect((await readDownloaded('film')).length).toBeGreaterThanOrEqual(announced)
      expect(await readStatusRecord('film')).toEqual({ status: 'STARTED', left: 0 })
    }
  })

  // Tries whether this system permits a private mount. Where `unshare` is absent the status is
  // null, and the test is skipped.
  const canMount = spawnSync('unshare', ['-rm', 'true']).status === 0

  test.skipIf(!canMount)(
    'or whose disk is full leaves the last whole list, the reason, and nothing half-written',
    async () => {
      const disk = path.join(folder, 'small-disk')
      await mkdir(disk)
      // The mount exists only inside this `unshare`, so the same shell must also list the folder.
      // The second 'sh' fills $0, which makes the disk $1.
      const command = `mount -t tmpfs -o size=300k none "$1" && "$2" "$3" "$1" && ls "$1/settings/film"`
      const { stdout } = await promisify(execFile)('unshare', [
        ...['-rm', 'sh', '-c', command, 'sh', disk, process.execPath, script],
      ])
      const lines = stdout.trim().split('\n')
      // Such a line reads like `ENOSPC 120 ERROR`, with the last announced number right above it.
      // If it is missing, both numbers become NaN and the comparison fails.
      const end = lines.findIndex((line) => line.startsWith('ENOSPC'))
      const [, onDisk, status] = lines[end]?.split(' ') ?? []
      expect(Number(onDisk)).toBeGreaterThanOrEqual(Number(lines[end - 1]))
      expect(status).toBe('ERROR')
      expect(lines.slice(end + 1)).toEqual(['downloaded.json', 'manifest.json', 'status.json'])
    },
  )
})
