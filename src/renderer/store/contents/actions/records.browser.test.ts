import { clear, createStore as openDatabase, keys } from 'idb-keyval'
import { beforeEach, expect, test } from 'vitest'
import { createStore } from 'vuex'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { User } from '@/renderer/model/authentication/User'
import { Video } from '@/renderer/model/contents/Video'
import type { WindowStore } from '../../tables'
import { createContents } from '../Contents'

const database = openDatabase('downloadStore', 'keyvaluepairs')
const store = createStore({ modules: { Contents: createContents() as object } }) as unknown as WindowStore

const ana = new User('Ana', 'ana@example.org', 'H1', 'PC')
const readAgain = () => DownloadService.getInstance().getDownloadedVideos(ana)

beforeEach(async () => {
  await clear(database)
  store.commit('Contents/setVideos', [
    Object.assign(new Video('film', 'Film'), { householdId: 'H1', coverData: 'data:' }),
  ])
})

test('what the user chose while watching, and how far the download is, outlive the run', async () => {
  const id = 'film'
  await store.dispatch('Contents/setOfflineStatus', { id, status: 'STARTED' })
  await store.dispatch('Contents/setDownloadProgress', { id, progress: 12.5, progressById: { v1: 25 } })
  await store.dispatch('Contents/setSubtitlesFontColor', { id, subtitlesCurrentFontColor: 'red' })
  await store.dispatch('Contents/setSubtitlesIndex', { id, subtitlesCurrentIndex: -1 })
  await store.dispatch('Contents/setSubtitlesDefaultStyle', { id })
  await store.dispatch('Contents/setNormalDisplayMode', { id, normalDisplayMode: false })
  await store.dispatch('Contents/setCurrentPlaybackPosition', { id, position: 61 })

  const [film] = await readAgain()
  expect(film).toMatchObject({
    coverData: 'data:',
    offline: { status: 'STARTED', downloadProgress: 12.5, downloadProgressById: { v1: 25 } },
    playParameters: {
      subtitlesCurrentIndex: -1,
      normalDisplayMode: 'stretched',
      currentPlaybackPosition: 61,
    },
  })
  expect(film!.playParameters.subtitlesCurrentFontColor).toBeUndefined()
})

test('the last words of a download or a player do not bring a removed film back', async () => {
  await store.dispatch('Contents/setDownloadProgress', { id: 'film', progress: 99, progressById: {} })
  await store.dispatch('Contents/setCurrentPlaybackPosition', { id: 'film', position: 61 })
  expect(await keys(database)).toEqual([])
  expect(store.getters['Contents/getVideoFromId']('film')!.downloadProgress).toBe(0)
  const unknown = store.dispatch('Contents/setCurrentPlaybackPosition', { id: 'unknown', position: 61 })
  await expect(unknown).rejects.toThrow('No video')
})
