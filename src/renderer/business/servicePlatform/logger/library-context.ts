import { OfflineStatus } from '@/constants'
import type { User } from '@/renderer/model/authentication/User'
import type { Video } from '@/renderer/model/contents/Video'

/** What the window's state store may know; a value that it lacks counts as nothing. */
export interface LibraryGetters {
  'Contents/getAllVideos'?: (user: User, offline: boolean) => Video[]
  'Contents/getOfflineVideos'?: Video[]
  'Authentication/offline'?: boolean
}

const notUnderWay = new Set<OfflineStatus>([
  OfflineStatus.Unknown,
  OfflineStatus.Error,
  OfflineStatus.Removed,
  OfflineStatus.Finished,
])
const standingStill = new Set<OfflineStatus>([
  OfflineStatus.Stopped,
  OfflineStatus.Broken,
  OfflineStatus.Error,
])

/** The numbers that help to understand an error. The groups overlap: a paused download is under way as well. */
export function libraryContext(getters: LibraryGetters, user: User) {
  const offlineMode = getters['Authentication/offline'] ?? false
  const titles = getters['Contents/getAllVideos']?.(user, offlineMode) ?? []
  const offline = getters['Contents/getOfflineVideos'] ?? []
  const withStatus = (accepts: (status: OfflineStatus) => boolean) =>
    offline.filter((video) => accepts(video.offline.status)).length

  const digitalCopies = offline.filter((video) => video.isDigitalCopy).length
  return {
    contents: {
      total: titles.length,
      ...byUsage(titles),
      offline: {
        total: offline.length,
        rent: byUsage(offline).rent,
        sell: byUsage(offline).sell - digitalCopies,
        digitalCopies,
        downloaded: withStatus((status) => status === OfflineStatus.Finished),
        downloading: withStatus((status) => !notUnderWay.has(status)),
        paused: withStatus((status) => standingStill.has(status)),
        waiting: withStatus((status) => status === OfflineStatus.Queued),
      },
    },
    offlineMode,
  }
}

function byUsage(videos: Video[]): { rent: number; sell: number } {
  const sell = videos.filter((video) => video.isPurchased).length
  return { rent: videos.length - sell, sell }
}
