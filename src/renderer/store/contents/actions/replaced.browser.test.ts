/*
 * Follows a film whose finished download is replaced by a newer one: through removal, a change of
 * quality, a restart, a refusal and a maintenance. Store and download service are real, while the
 * download engine, the disk checks and the playback API are faked. Each test starts with a
 * finished download under the session id "old". Whether a queued download may start is steered by
 * the authentication state, and how far it gets by what the faked getContentDownloadInfo answers.
 */
import { keys } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { AuthentState } from '@/constants'
import { AuthenticationService } from '@/renderer/business/authentication/AuthenticationService'
import { openDatabase } from '@/renderer/business/contentStorage/database'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { ContentApiFactory } from '@/renderer/business/servicePlatform/vod/ContentApiFactory'
import type { Playback } from '@/renderer/business/servicePlatform/vod/Playback'
import { Events } from '@/renderer/events'
import { User } from '@/renderer/model/authentication/User'
import { Video } from '@/renderer/model/contents/Video'
import { DownloadError } from '@/renderer/model/error/DownloadError'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { bus } from '@/renderer/utils/bus'
import { clearDatabase } from '@/renderer/testing/clear-database'
import { DiskService } from '@/renderer/utils/DiskService'
import { expectLines } from '@/testing/expected-lines'
import { createWindowStore } from '../../create-window-store'

expectLines('killed', 'Refused')
for (const check of ['exists', 'canWrite'] as const) {
  vi.spyOn(DiskService.getInstance(), check).mockReturnValue(true)
}
vi.spyOn(DiskService.getInstance(), 'hasReturned').mockResolvedValue(true)

/**
 * Hoisted because vi.mock is moved above the imports, and its factory needs this object by then.
 */
const engine = vi.hoisted(() => ({
  remove: vi.fn<(id: string) => Promise<void>>(async () => undefined),
  // A fixed size of 10 for each download lets a total show how many were counted.
  getFolderInfo: async () => ({ folder: '', size: 10 }),
}))
vi.mock('@/renderer/business/download/engine', () => ({ engineDownloads: () => engine }))

const playback = {
  releasePlaySession: async () => undefined,
  getContentDownloadInfo: vi.fn<Playback['getContentDownloadInfo']>(),
}
// The getter itself is replaced, so every access gives the same fake and a test can queue its
// answers on it.
vi.spyOn(ContentApiFactory.getInstance(), 'playbackApi', 'get').mockReturnValue(
  playback as Partial<Playback> as Playback,
)

const downloads = DownloadService.getInstance()
const database = openDatabase('downloadStore')
const store = createWindowStore(AuthenticationService.getInstance(), { path: '/', goTo: () => undefined })
const ana = Object.assign(new User('Ana', 'ana@example.org', 'H1', 'PC'), { inAllowedCountry: true })
store.commit('Authentication/setUser', ana)
const id = 'film'
/**
 * Looked up anew at each call, since setVideos puts another object into the state before each
 * test.
 */
const film = () => store.getters['Contents/getVideoFromId'](id)!

beforeEach(async () => {
  // Drops calls and unused answers of the test before, on which the call counts below depend.
  playback.getContentDownloadInfo.mockReset()
  await clearDatabase('downloadStore')
  store.commit('Authentication/setAuthenticationState', AuthentState.Connected)
  store.commit('Contents/setVideos', [Object.assign(new Video(id), { householdId: 'H1', synopsis: 'Long' })])
  // Set before the status, whose call also stores the record, so that the record carries this id
  // too.
  store.commit('Contents/setOfflineSessionId', { id, sessionId: 'old' })
  await downloads.setOfflineStatus({ id, status: 'FINISHED' })
})

test('who removes a film removes all that there is of it, and the size of it is that of all', async () => {
  // No queued download starts in this state.
  store.commit('Authentication/setAuthenticationState', AuthentState.Connecting)
  await store.dispatch('Contents/download', { video: film(), earlier: 'kept' })
  // The download only waits in the queue, so its id and its status are set by hand to make it look
  // started.
  store.commit('Contents/setOfflineSessionId', { id, sessionId: 'new' })
  await downloads.setOfflineStatus({ id, status: 'STARTED' })
  // The new download and the kept film count 10 each, which makes 20.
  expect(await store.dispatch('Contents/getAllDownloadedVideoSize')).toBe(20)

  await store.dispatch('Contents/removeVideos', { videos: [film()] })
  expect(engine.remove.mock.calls).toEqual([['new'], ['old']])
  expect([film().isOffline, await keys(database)]).toEqual([false, []])
})

test('who stops a new version that has just become whole keeps it', async () => {
  // The film is finished and has no kept film behind it, so there is nothing to restore, and the
  // action must leave the download alone.
  await store.dispatch('Contents/giveUpReplacement', { video: film() })
  expect(film()).toMatchObject({ isFinished: true, offline: { id: 'old' } })
})

test('a film has the quality of its files, until others have come in their place', async () => {
  // No queued download starts in this state.
  store.commit('Authentication/setAuthenticationState', AuthentState.Connecting)
  const seen = () => [film().offline.status, film().downloadQuality, film().keptFilm?.downloadQuality]
  // The film has no quality yet, so this one is noted without a new download. The next call asks
  // for another than the noted one: that queues a download and keeps the medium film beside it.
  await store.dispatch('Contents/downloadQuality', { videos: [film()], quality: 'medium' })
  expect(seen()).toEqual(['FINISHED', 'medium', undefined])
  await store.dispatch('Contents/downloadQuality', { videos: [film()], quality: 'maximum' })
  expect(seen()).toEqual(['QUEUED', 'maximum', 'medium'])
})

test('a film that waits at a start comes, though its earlier download is still being removed', async () => {
  // No queued download starts in this state.
  store.commit('Authentication/setAuthenticationState', AuthentState.Connecting)
  // The failed removal leaves the earlier download named in the film's record, so the next load of
  // the library has to try again.
  engine.remove.mockRejectedValueOnce(new Error('killed'))
  await store.dispatch('Contents/download', { video: film(), earlier: 'lost' })

  store.commit('Authentication/setAuthenticationState', AuthentState.Connected)
  let end = () => {}
  // Holds that second removal open until the test calls end. The promise runs its callback at
  // once, so end is already the resolver when it is needed.
  engine.remove.mockReturnValueOnce(new Promise((resolve) => (end = resolve)))
  await store.dispatch('Contents/fetchLocalVideos')
  await store.dispatch('Contents/resumeAll')
  // Ends the start right after its request for the play information, before a download is created.
  // The single call proves that the start went on once the removal was over.
  playback.getContentDownloadInfo.mockRejectedValueOnce(new MaintenanceError({}))
  end()
  await expect.poll(() => playback.getContentDownloadInfo).toHaveBeenCalledOnce()
})

test('the end of a backup is told when its last film fails, not when that of a saved copy does', async () => {
  // Counts over both rounds: the film already saved must add nothing, the one still being saved
  // exactly one.
  const ended = vi.fn()
  bus.$on(Events.BACKUP_ENDED, ended)
  vi.spyOn(MessageOverlayService.getInstance(), 'alert').mockResolvedValue()
  for (const status of ['DONE', 'DOWNLOADING'] as const) {
    store.commit('Contents/setBackupStatus', { id, status })
    playback.getContentDownloadInfo.mockRejectedValueOnce(
      new DownloadError({ code: 107, message: 'Refused' }),
    )
    await expect(store.dispatch('Contents/download', { video: film(), earlier: 'kept' })).rejects.toThrow()
    // The action rejects before the clean-up is done, which runs on in the background. Waiting for
    // the old id makes the next round begin with the restored film.
    await expect.poll(() => film().offline.id).toBe('old')
  }
  await expect.poll(() => ended).toHaveBeenCalledOnce()
  bus.$off(Events.BACKUP_ENDED, ended)
})

test('a download that meets a maintenance is taken up after it, and its film stays', async () => {
  playback.getContentDownloadInfo.mockRejectedValueOnce(new MaintenanceError({}))
  const download = store.dispatch('Contents/download', { video: film(), earlier: 'kept' })
  await expect(download).rejects.toThrow(MaintenanceError)
  // A maintenance is no refusal: the film is queued again, and the finished download stays the one
  // that can be played.
  expect(film()).toMatchObject({ downloadWaiting: true, film: { id: 'old' } })

  // Never settles, so the second start stops at this request and the old film can be checked while
  // the new one is being prepared.
  playback.getContentDownloadInfo.mockReturnValue(new Promise(() => {}))
  await store.dispatch('Contents/fetchLocalVideos')
  void store.dispatch('Contents/resumeAll')
  // One call from the start that met the maintenance, one from the start after it.
  await expect.poll(() => playback.getContentDownloadInfo).toHaveBeenCalledTimes(2)
  expect(film().film.id).toBe('old')
})
