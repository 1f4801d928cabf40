/*
 * Runs the download service and the Contents store against the real IndexedDB store in a browser
 * and checks what a film's record holds afterwards. Each test brings the film into a download
 * state, changes it through the service or store actions, then reads the records back or lists the
 * database keys. Service, store and database handle are shared by the tests, so the setup before
 * each one empties the database and puts a fresh film into the state.
 */
import { keys } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { AuthenticationService } from '@/renderer/business/authentication/AuthenticationService'
import { openDatabase } from '@/renderer/business/contentStorage/database'
import { DownloadStorage } from '@/renderer/business/contentStorage/DownloadStorage'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { User } from '@/renderer/model/authentication/User'
import { Video } from '@/renderer/model/contents/Video'
import { clearDatabase } from '@/renderer/testing/clear-database'
import { expectLines } from '@/testing/expected-lines'
import { createWindowStore } from '../../create-window-store'

const downloads = DownloadService.getInstance()
const database = openDatabase('downloadStore')
const store = createWindowStore(AuthenticationService.getInstance(), { path: '/', goTo: () => undefined })

const ana = new User('Ana', 'ana@example.org', 'H1', 'PC')
/**
 * Goes through the service and not the store's state, so an assertion on its result is about what
 * was stored.
 */
const readAgain = () => downloads.getDownloadedVideos(ana)

beforeEach(async () => {
  await clearDatabase('downloadStore')
  store.commit('Contents/setVideos', [Object.assign(new Video('film', 'Film'), { householdId: 'H1' })])
})

test('what the user chose while watching, and how far the download is, outlive the run', async () => {
  const id = 'film'
  await downloads.setOfflineStatus({ id, status: 'STARTED' })
  await downloads.setDownloadProgress(id, { downloadProgress: 12.5, downloadProgressById: { v1: 25 } })
  await store.dispatch('Contents/setCurrentPlaybackPosition', { id, position: 61 })
  await store.dispatch('Contents/setSubtitlesFontColor', { id, subtitlesCurrentFontColor: 'red' })
  await store.dispatch('Contents/setSubtitlesIndex', { id, subtitlesCurrentIndex: -1 })
  await store.dispatch('Contents/setSubtitlesDefaultStyle', { id })
  await store.dispatch('Contents/setNormalDisplayMode', { id, normalDisplayMode: false })

  const [film] = await readAgain()
  expect(film).toMatchObject({
    // Nothing runs after a start.
    offline: { status: 'STOPPED', downloadProgress: 12.5, downloadProgressById: { v1: 25 } },
    playParameters: {
      subtitlesCurrentIndex: -1,
      normalDisplayMode: 'stretched',
      currentPlaybackPosition: 61,
    },
  })
  // Red was chosen before the default style, so the later choice has to clear the stored colour.
  expect(film!.playParameters.subtitlesCurrentFontColor).toBeUndefined()
})

test('where he was in a film is stored also for who signs out at once', async () => {
  await downloads.setOfflineStatus({ id: 'film', status: 'FINISHED' })
  await store.dispatch('Contents/setCurrentPlaybackPosition', { id: 'film', position: 61 })
  // Follows the position directly, with no pause in which a delayed write could come due by
  // itself.
  await store.dispatch('Contents/reset')
  expect((await readAgain())[0]!.playParameters.currentPlaybackPosition).toBe(61)
})

test('a film can be removed from a disk on which nothing can be written any more', async () => {
  await downloads.setOfflineStatus({ id: 'film', status: 'FINISHED' })
  const write = vi.spyOn(DownloadStorage.prototype, 'updateOfflineVideoDownloadInfo')
  // Spied on the prototype, so the write fails for whichever storage instance the service holds.
  // The removal must still delete the record.
  write.mockRejectedValue(new DOMException('Failed to write blobs', 'DataError'))
  expectLines('Failed to write blobs')
  await downloads.remove(store.getters['Contents/getVideoFromId']('film')!)
  write.mockRestore()
  expect(await keys(database)).toEqual([])
})

test('progress is stored at once, but does not bring a removed film back', async () => {
  const id = 'film'
  const progress = (percent: number) =>
    downloads.setDownloadProgress(id, { downloadProgress: percent, downloadProgressById: {} })
  await downloads.setOfflineStatus({ id, status: 'STARTED' })
  await progress(51)
  expect((await readAgain())[0]!.downloadProgress).toBe(51)

  await clearDatabase('downloadStore')
  // Together with the cleared database this imitates a finished removal: no record, and a video in
  // the state that is no longer offline.
  store.commit('Contents/initDownloadData', id)
  await progress(100)
  await store.dispatch('Contents/setCurrentPlaybackPosition', { id, position: 61 })
  // Both late events, 100 percent and position 61, found no download to belong to. No key may
  // appear, and the progress stays at the 0 of the reset instead of going to 100.
  expect(await keys(database)).toEqual([])
  expect(store.getters['Contents/getVideoFromId'](id)!.downloadProgress).toBe(0)
})
