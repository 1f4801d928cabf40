/**
 * A process that does nothing but record fragments, to be killed or run out of space: `node state-writer.fixture.js FOLDER`.
 * Each line that it prints is a number of fragments whose record is on disk; the last one tells why it ended, and what
 * can be read back when other programs have taken the rest of the disk, too.
 */
import { appendFileSync } from 'node:fs'
import path from 'node:path'
import { appSettings } from '../appSettings'
import { DownloadsStorageController } from '../storage/DownloadsStorageController'
import { readDownloaded, readStatusRecord } from '../storage/read-state'

const [appDir = ''] = process.argv.slice(2)
appSettings.load({ appDir })
const storage = new DownloadsStorageController()
await storage.create('film', { status: { status: 'STARTED', left: 0 } })

function fillDisk(): void {
  try {
    for (;;) appendFileSync(path.join(appDir, 'other'), 'x'.repeat(1000))
  } catch {
    // Not one byte is left.
  }
}

for (let count = 100; ; count += 100) {
  const fragments = Array.from({ length: 100 }, (_, i) => ({
    id: 'v1',
    contentType: 'video' as const,
    bandwidth: 1500000,
    remoteUrl: `https://vod.test/film/${count + i}.m4s`,
    localUrl: `/films/film/${count + i}.m4s`,
  }))
  storage.getItem('film')?.downloaded.concat(fragments)
  try {
    await storage.sync('film', ['downloaded', 'status'])
    console.log(count)
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException
    fillDisk()
    storage.getItem('film')?.status.setItems({ status: 'ERROR', details: 'NO_SPACE_LEFT_ERROR' })
    await storage.saveFinalState('film')
    console.log(code, (await readDownloaded('film')).length, (await readStatusRecord('film')).status)
    break
  }
}
