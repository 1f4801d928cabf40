import type { User } from '@/renderer/model/authentication/User'
import type { Video } from '@/renderer/model/contents/Video'

/** The store's getters that are read here; a missing one counts as empty. */
export interface LibraryGetters {
  'Contents/getAllVideos'?: (user: User, offline: boolean) => Video[]
  'Contents/getOfflineVideos'?: Video[]
  'Authentication/offline'?: boolean
}

/** The numbers that help to understand an error. The groups overlap: a paused download is under way as well. */
export function libraryContext(getters: LibraryGetters, user: User) {
  const offlineMode = getters['Authentication/offline'] ?? false
  const titles = getters['Contents/getAllVideos']?.(user, offlineMode) ?? []
  const offline = getters['Contents/getOfflineVideos'] ?? []
  const count = (accepts: (video: Video) => boolean) => offline.filter(accepts).length
  const digitalCopies = count((video) => video.isDigitalCopy)
  return {
    contents: {
      total: titles.length,
      ...byUsage(titles),
      offline: {
        total: offline.length,
        rent: byUsage(offline).rent,
        sell: byUsage(offline).sell - digitalCopies,
        digitalCopies,
        downloaded: count((video) => video.isFinished),
        downloading: count((video) => video.isDownloading),
        paused: count((video) => video.downloadPaused),
        waiting: count((video) => video.downloadWaiting),
      },
    },
    offlineMode,
  }
}

function byUsage(videos: Video[]): { rent: number; sell: number } {
  const sell = videos.filter((video) => video.isPurchased).length
  return { rent: videos.length - sell, sell }
}
