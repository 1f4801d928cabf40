/*
 * Checks what can be told of a download from its files alone, and what removing it deletes. Each
 * test gets a temporary folder and fresh controllers. `saveDownload` writes the state files that a
 * real start would leave, and `restart` then drops everything held in memory, so that the next
 * answer must come from the disk. Tests that skip `restart` still find the manifest in the cache.
 */
import { mkdir, mkdtemp, readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { appSettings } from '../appSettings'
import { Manifest } from '../parser/Manifest'
import { answers } from '../reader/answers'
import { exists, flushItem } from '../storage/files'
import { settingsFolderOf } from '../storage/folders'
import { ManifestController } from './ManifestController'
import { OfflineController } from './OfflineController'

const ADDRESS = 'https://vod.test/film/film.mpd'
const TEXT = '<MPD><Period/></MPD>'

/**
 * Replaced before each test. `restart` also replaces both controllers in the middle of one.
 */
let folder: string
let manifests: ManifestController
let offline: OfflineController

/** What a restart of the application leaves: only the files. */
function restart(): void {
  manifests = new ManifestController(answers)
  offline = new OfflineController(manifests)
}

beforeEach(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'harbex-offline-'))
  // Must come before the controllers are used, because the folders for state and films follow from
  // these settings.
  appSettings.load({ appDir: folder })
  restart()
})
afterEach(() => rm(folder, { recursive: true, force: true }))

/**
 * Listed twice in the manifest record but once as downloaded, so that the two counts differ:
 * `totalFiles` 2, `downloaded` 1.
 */
const fragment = { id: 'v1', contentType: 'video', bandwidth: 1, remoteUrl: 'r', localUrl: '/f' }

async function saveDownload(id: string, status: string): Promise<void> {
  // `saveOriginalManifestOnceOnly` takes the manifest from the cache and rejects when it is not
  // there. Its file name, `film.mpd`, is the last part of `ADDRESS`.
  manifests.cacheManifest(await manifests.readManifest(TEXT, ADDRESS, id))
  await manifests.saveOriginalManifestOnceOnly(id)
  await flushItem(id, 'manifest', { url: ADDRESS, name: 'film.mpd', files: [fragment, fragment], folder })
  await flushItem(id, 'status', { status, left: 1 })
  await flushItem(id, 'downloaded', [fragment])
}

describe('information of a download', () => {
  test.each([
    ['STARTED', false, 'BROKEN'],
    ['STARTED', true, 'STARTED'],
    ['STOPPED', false, 'STOPPED'],
    ['QUEUED', false, 'QUEUED'],
    ['nonsense', false, 'BROKEN'],
  ])('saved as %s, running here: %s, it is %s', async (saved, isRunning, status) => {
    await saveDownload('42', saved)
    // Without this the manifest would come from the cache, and reading it back from `film.mpd`
    // would go untested.
    restart()
    // Only `STARTED` depends on this: not running here, it was interrupted and becomes `BROKEN`.
    // An unknown word has to be dropped when the file is read, since `statusOf` replaces only a
    // missing status.
    offline.setDownloadStorage({ keyExists: () => isRunning, folderInfo: () => undefined })
    expect(await offline.getManifestInfo('42', true)).toEqual({
      status,
      left: 1,
      downloaded: 1,
      downloadedFiles: [fragment],
      manifest: { url: ADDRESS, name: 'film.mpd', files: [fragment, fragment], totalFiles: 2, folder },
      persistent: '',
      data: '',
      manifestInfo: new Manifest(TEXT, ADDRESS, '42').getJsonInfo(),
    })
  })

  test('comes without its lists when they are not wanted', async () => {
    await saveDownload('42', 'FINISHED')
    const info = await offline.getManifestInfo('42', false)
    expect(info?.manifest).toEqual({ url: ADDRESS, name: 'film.mpd', totalFiles: 2, folder })
    expect(info).not.toHaveProperty('downloadedFiles')
  })

  test('survives damaged state files', async () => {
    await saveDownload('42', 'FINISHED')
    // Cut off in the middle, as by a crash during writing.
    await writeFile(path.join(settingsFolderOf('42'), 'status.json'), '{"status":"FINI')
    // Valid JSON, but no list: its `length` must not be taken for seven fragments.
    await writeFile(path.join(settingsFolderOf('42'), 'downloaded.json'), '{"length":7}')
    expect(await offline.getManifestInfo('42')).toMatchObject({ status: 'BROKEN', left: 0, downloaded: 0 })
  })

  test('is nothing without the saved manifest, and a failure for what was never started', async () => {
    await saveDownload('lost', 'FINISHED')
    // `manifest.json` stays, so this download did start. It is left out of the list, not reported
    // as a failure.
    await rm(path.join(settingsFolderOf('lost'), 'film.mpd'))
    await saveDownload('42', 'FINISHED')
    restart()
    expect(await offline.getManifestsListWithInfo()).toHaveLength(1)
    // Asked for directly, a download without a record rejects. Only the list passes over such
    // ones.
    await expect(offline.getManifestInfo('unknown')).rejects.toThrow('wrong parameter')
  })
})

test('the manifest as first downloaded is written once, the player’s at every start', async () => {
  await saveDownload('42', 'STARTED')
  // The same id with another text, as when the manifest has changed at its address. The saved
  // original must keep the old text, while the player's is made from the new one.
  manifests.cacheManifest(await manifests.readManifest('<MPD><Period id="new"/></MPD>', ADDRESS, '42'))
  await manifests.saveOriginalManifestOnceOnly('42')
  const film = { ts: 1, url: ADDRESS, name: 'film.mpd', video: [], audio: [], text: [], files: [], folder }
  await manifests.saveManifestWithChosenRepresentations('42', film)
  expect(await readFile(path.join(settingsFolderOf('42'), 'film.mpd'), 'utf8')).toBe(TEXT)
  expect(await readFile(path.join(folder, '42', 'film.mpd'), 'utf8')).toContain('new')
  await expect(manifests.saveOriginalManifestOnceOnly('unknown')).rejects.toMatchObject({ code: 100 })
})

describe('removal', () => {
  test('deletes the files where they lie, and the state', async () => {
    await saveDownload('42', 'STOPPED')
    await saveDownload('43', 'STOPPED')
    await mkdir(path.join(folder, '42', 'video'), { recursive: true })
    await writeFile(path.join(folder, '42', 'film.mpd'), '')
    await writeFile(path.join(folder, '42', 'video', '1.m4s'), 'bytes')
    // The manifest is empty and the fragment holds `bytes`, five characters, so the sizes in both
    // folders add up to 5.
    expect(await offline.getManifestFolderInfo('42')).toEqual({ folder: path.join(folder, '42'), size: 5 })

    await offline.remove('42')
    expect(await exists(path.join(folder, '42'))).toBe(false)
    // A link that leads nowhere is not a download and must not break the list. The type `junction`
    // matters only on Windows.
    await symlink(path.join(folder, 'nowhere'), settingsFolderOf('44'), 'junction')
    expect(await offline.getManifestsList()).toEqual(['43'])
    await offline.removeAll()
    expect(await offline.getManifestsList()).toEqual([])
  })

  // Joined to the settings folder, an empty id or `.` would mean that folder itself and `..` its
  // parent, and the removal would delete far more than one download.
  test.each(['', '.', '..', '../42', 'a/b', 'a\\b', 'C:', '...', 'a\0'])(
    'refuses %j as an id',
    async (id) => {
      await saveDownload('42', 'STOPPED')
      await expect(offline.remove(id)).rejects.toThrow('manifestId is missing')
      // The refusal has to come before anything is deleted.
      expect(await offline.getManifestsList()).toEqual(['42'])
    },
  )
})
