/*
 * Runs `QualityChoice` against a Vuex store that has the state, getters and mutations of the
 * contents module but three small actions defined here. Two of them set and clear the marks
 * through the module's own mutation, and the third records what was asked for in `downloaded`. The
 * refs `isOffline` and `user` feed the authentication getters, so a test changes the session by
 * assigning to them.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { createStore } from 'vuex'
import { OfflineStatus } from '@/constants'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { Video } from '@/renderer/model/contents/Video'
import { createContents } from '@/renderer/store/contents/Contents'
import type { Context, WindowStore } from '@/renderer/store/tables'
import { createDialogs } from './dialogs'
import { QualityChoice } from './QualityChoice'

vi.stubGlobal('window', {})

type Commit = (name: string, payload: unknown) => void
/**
 * The payload of the latest `downloadQuality`; undefined means that no download was asked for
 * since the test began.
 */
let downloaded: { videos: Video[]; earlier?: string } | undefined
const isOffline = ref(false)
/**
 * `beforeEach` does not restore this one, so the sign-out has to stay the last step of the last
 * test.
 */
const user = ref<object | undefined>({})

const store = createStore({
  modules: {
    Contents: {
      ...createContents(),
      actions: {
        chooseQualityFor({ commit }: { commit: Commit }, { videos }: { videos: Video[] }) {
          for (const { id } of videos) commit('setChooseQualityFlag', { id, chooseQuality: true })
        },
        resetChoosingQuality({ commit, getters }: Pick<Context<'Contents'>, 'commit' | 'getters'>) {
          for (const { id } of getters.getChoosingQualityVideos)
            commit('setChooseQualityFlag', { id, chooseQuality: false })
        },
        // Leaves the marks in the store. The dialog's list still becomes empty after a choice,
        // because `QualityChoice` also forgets which ids it asked about.
        downloadQuality: (_: unknown, wish: typeof downloaded) => void (downloaded = wish),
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
  downloaded = undefined
  isOffline.value = false
  const films = ['film', 'copy'].map((id) => Object.assign(new Video(id), { chooseQualityFlag: true }))
  for (const { offline } of films) offline.status = OfflineStatus.Finished
  store.commit('Contents/setVideos', films)
})

const choosing = () => store.getters['Contents/getChoosingQualityVideos']
/**
 * Hands over the marked videos directly, without `onChooseQuality`, so the dialog's own list plays
 * no part here.
 */
const replace = () => choice.onQualityValidate({ videos: choosing(), quality: 'minimum', replace: true })

test('films that are here make room for those of the chosen quality', async () => {
  await replace()
  expect(downloaded).toMatchObject({
    videos: [{ id: 'film' }, { id: 'copy' }],
    quality: 'minimum',
    earlier: 'kept',
  })
})

test('without the platform no film is given up for one that cannot come', async () => {
  isOffline.value = true
  await replace()
  expect(downloaded).toBeUndefined()
  // Refusing the replacement goes through `onQualityClose`, which also clears the marks.
  expect(choosing()).toEqual([])
})

test('a refresh leaves the question as it is, unless its film is gone; a sign-out ends it', async () => {
  const stop = choice.followLibrary()
  const library = (...ids: string[]) => new ContentStore(ids.map((id) => new Video(id)))
  const refresh = async (...ids: string[]) => {
    store.commit('Contents/setAllContents', library(...ids))
    await nextTick()
  }
  await refresh('film', 'other')
  // Marked without being asked about, as the backup's wizard does: the expectation below shows
  // that `other` stays out of the dialog's list.
  store.commit('Contents/setChooseQualityFlag', { id: 'other', chooseQuality: true })
  await choice.onChooseQuality([new Video('film')])

  store.commit('Contents/setIsFetching', true)
  // The library now holds new `Video` objects, so the mark of `film` must be carried over by id
  // for the question to survive.
  await refresh('film', 'other')
  await choice.onQualityValidate({ videos: choice.videos.value, quality: 'medium', replace: false })
  expect(downloaded?.videos.map(({ id }) => id)).toEqual(['film'])

  for (const end of [() => refresh('other'), async () => void (user.value = undefined)]) {
    await refresh('film')
    await choice.onChooseQuality([new Video('film')])
    // Lets the watcher see the count go from 0 to 1. If the film went again before that, the count
    // would be back at 0 and the watcher could miss the change.
    await nextTick()
    expect(dialogs.displayQualityChoiceModal).toBe(true)
    await end()
    await nextTick()
    expect(dialogs.displayQualityChoiceModal).toBe(false)
  }
  stop()
})
