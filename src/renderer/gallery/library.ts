/** The gallery's store: what the user does with a download shows at once, and nothing is downloaded. */
import { OfflineStatus } from '@/constants'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { Video } from '@/renderer/model/contents/Video'
import { createLibraryStore } from '@/renderer/testing/library-store'
import { members, packsByState, seasons, seriesByState } from './collections'
import { videosByState } from './titles'

interface Payload {
  video?: Video
  videos?: Video[]
}
/**
 * Turns a change of one video into an action for one or many. With `{ videos: [a, b] }` the array
 * is `[undefined, a, b]`, and the missing first entry is skipped.
 */
const each =
  (change: (video: Video) => void) =>
  (_: unknown, { video, videos = [] }: Payload) =>
    [video, ...videos].forEach((each) => each && change(each))
const become = (status: OfflineStatus) => each((video) => void (video.offline.status = status))
const forget = each((video) => video.initOfflineData())

/**
 * Drops the state's label from each pair, which only the gallery's display needs.
 */
const titles = <Title>(byState: [state: string, Title][]) => byState.map(([, title]) => title)

export function createGalleryStore() {
  // `members` adds the episodes and films made for the series and packs, so that the store also
  // finds those by id.
  const contents = new ContentStore(
    [...titles(videosByState), ...members],
    seasons,
    titles(seriesByState),
    titles(packsByState),
  )
  const store = createLibraryStore(contents, {
    download: become(OfflineStatus.Queued),
    downloadQuality: become(OfflineStatus.Queued),
    pause: become(OfflineStatus.Stopped),
    resume: become(OfflineStatus.Started),
    remove: forget,
    removeVideos: forget,
    // These actions change nothing, but a dispatch still gets a promise back. Vuex would return
    // `undefined` for an action that isn't registered.
    setHasBeenPlayed: () => undefined,
    downloadSerieData: () => undefined,
    removeSerieData: () => undefined,
    downloadPackData: () => undefined,
    removePackData: () => undefined,
  })
  store.commit('Parameters/setDownloadFolder', '/home/marie/Vidéos/wnx')
  return store
}
