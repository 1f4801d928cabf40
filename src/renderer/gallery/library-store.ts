/** The window's store for the gallery: what the user does with a download shows at once, and nothing is downloaded. */
import { createStore } from 'vuex'
import { OfflineStatus } from '@/constants'
import type { Video } from '@/renderer/model/contents/Video'
import { createContents } from '@/renderer/store/contents/Contents'
import { createHistory } from '@/renderer/store/history/History'
import { createNotifications } from '@/renderer/store/notifications/Notifications'
import { createParameters } from '@/renderer/store/parameters/Parameters'
import { videosByState } from './titles'

/**
 * Makes an action that sets the status directly on the video objects. A payload holds either
 * `videos` or `video`; when both are there the list wins, and one of them must be present.
 */
const become = (status: OfflineStatus) => (_: unknown, payload: { video?: Video; videos?: Video[] }) => {
  for (const video of payload.videos ?? [payload.video!]) video.offline.status = status
}
/**
 * Removing resets the download's data, while the video itself stays in the library.
 */
const forget = (_: unknown, payload: { video?: Video; videos?: Video[] }) => {
  for (const video of payload.videos ?? [payload.video!]) video.initOfflineData()
}

/**
 * The real getters and mutations of `Contents` are kept. `actions` comes after the spread and
 * replaces the module's own, so no real download can be started from here.
 */
export function createLibraryStore() {
  const store = createStore({
    modules: {
      Authentication: { namespaced: true, getters: { offline: () => false, currentUser: () => undefined } },
      Contents: {
        ...createContents(),
        actions: {
          download: become(OfflineStatus.Queued),
          downloadQuality: become(OfflineStatus.Queued),
          pause: become(OfflineStatus.Stopped),
          resume: become(OfflineStatus.Started),
          remove: forget,
          removeVideos: forget,
          // Does nothing, yet must exist: Vuex returns `undefined` for an unknown action, and
          // `onPlay` calls `.catch` on the result.
          setHasBeenPlayed: () => undefined,
        },
      } as object,
      Parameters: createParameters(),
      History: createHistory(),
      Notifications: createNotifications(),
    },
  })
  store.commit('Parameters/setDownloadFolder', '/home/marie/Vidéos/wnx')
  store.commit(
    'Contents/setVideos',
    videosByState.map(([, video]) => video),
  )
  return store
}
