import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { createStore } from 'vuex'
import { OfflineStatus } from '@/constants'
import { Video } from '@/renderer/model/contents/Video'
import { createContents } from '@/renderer/store/contents/Contents'
import type { WindowStore } from '@/renderer/store/tables'
import { createDialogs } from './dialogs'
import { QualityChoice } from './QualityChoice'

vi.stubGlobal('window', {})
for (const level of ['error', 'info', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()

type Commit = (name: string, payload: unknown) => void
/** The films that cannot be removed, and those that were downloaded. */
let fixed: string[]
let downloaded: Video[]
const isOffline = ref(false)
const user = ref<object | undefined>({})

const store = createStore({
  modules: {
    Contents: {
      ...createContents(),
      actions: {
        removeVideos({ commit }: { commit: Commit }, { videos }: { videos: Video[] }) {
          for (const { id } of videos) {
            if (fixed.includes(id)) throw new Error('busy')
            commit('initDownloadData', id)
          }
        },
        chooseQualityFor({ commit }: { commit: Commit }, { videos }: { videos: Video[] }) {
          for (const { id } of videos) commit('setChooseQualityFlag', { id, chooseQuality: true })
        },
        resetChoosingQuality: () => undefined,
        downloadQuality: (_: unknown, { videos }: { videos: Video[] }) => void (downloaded = videos),
      },
    } as object,
    Authentication: {
      namespaced: true,
      getters: { currentUser: () => user.value, offline: () => isOffline.value },
    },
  },
}) as unknown as WindowStore
const dialogs = createDialogs()
const choice = new QualityChoice(store, dialogs)

beforeEach(() => {
  fixed = []
  downloaded = []
  isOffline.value = false
  store.commit(
    'Contents/setVideos',
    ['copy', 'film', 'busy'].map((id) => {
      const video = Object.assign(new Video(id), { chooseQualityFlag: true })
      Object.assign(video.offline, { id, status: OfflineStatus.Finished, isDigitalCopy: id === 'copy' })
      return video
    }),
  )
})

const replace = () =>
  choice.onQualityValidate({
    videos: store.getters['Contents/getChoosingQualityVideos'],
    quality: 'minimum',
    replace: true,
  })

test('films are downloaded anew once they are gone, and a digital copy stays one', async () => {
  fixed = ['busy']
  await replace()
  expect(downloaded.map(({ id, isDigitalCopy }) => [id, isDigitalCopy])).toEqual([
    ['copy', true],
    ['film', false],
  ])
  const waiting = store.getters['Contents/getChoosingQualityVideos'].map(({ id }) => id)
  expect(waiting, 'the next choice is not about the film that stays').not.toContain('busy')
})

test('without the platform no film is given up for one that cannot come', async () => {
  isOffline.value = true
  await replace()
  expect(downloaded).toEqual([])
  expect(store.getters['Contents/getOfflineVideos']).toHaveLength(3)
  expect(store.getters['Contents/getChoosingQualityVideos']).toEqual([])
})

test('a refresh of the library does not forget what was asked for, unless it is gone; a sign-out does', async () => {
  const stop = choice.followLibrary()
  store.commit('Contents/setVideos', [new Video('film')])
  await choice.onChooseQuality([new Video('film')])
  const waiting = () => store.getters['Contents/getChoosingQualityVideos']
  const answer = () => choice.onQualityValidate({ videos: waiting(), quality: 'medium', replace: false })

  store.commit('Contents/setIsFetching', true)
  store.commit('Contents/setVideos', [])
  await answer()
  expect(dialogs.displayQualityChoiceModal, 'until the library is there again').toBe(true)
  store.commit('Contents/setVideos', [new Video('film')])
  store.commit('Contents/setIsFetching', false)
  await nextTick()
  await answer()
  expect(downloaded.map(({ id }) => id)).toEqual(['film'])

  await choice.onChooseQuality([new Video('film')])
  store.commit('Contents/setIsFetching', true)
  await nextTick()
  store.commit('Contents/setVideos', [])
  store.commit('Contents/setIsFetching', false)
  await nextTick()
  expect(dialogs.displayQualityChoiceModal, 'nothing is left to download').toBe(false)

  await choice.onChooseQuality([new Video('film')])
  user.value = undefined
  await nextTick()
  expect(dialogs.displayQualityChoiceModal).toBe(false)
  stop()
})
