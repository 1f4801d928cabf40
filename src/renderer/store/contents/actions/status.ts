/** How far the downloads are: first in the state, then in the stored records. What comes every second is not logged. */
import { OfflineStatus } from '@/constants'
import type { VideoRecord } from '@/renderer/business/contentStorage/video-record'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'

/** Events of a download or a player can arrive after the video's removal: they must not bring its record back. */
export function hasRecord(video: Video | undefined): video is Video {
  return video !== undefined && video.isOffline && video.offline.status !== OfflineStatus.Removed
}

/** The one way in which actions change a download's status. Gives nothing when the state does not hold the video. */
export async function updateVideoStatus(
  { state, commit }: Pick<Context<'Contents'>, 'state' | 'commit'>,
  id: string,
  status: OfflineStatus,
): Promise<VideoRecord | undefined> {
  const video = state.getVideoFromId(id)
  if (!video) return undefined
  commit('setOfflineStatus', { id, status })
  return DownloadService.getInstance().updateOfflineVideoDownloadInfo(video)
}

export const statusActions: ActionsOf<
  'Contents',
  'setOfflineStatus' | 'setDownloadProgress' | 'getAllDownloadedVideoSize'
> = {
  async setOfflineStatus(context, { id, status }) {
    await updateVideoStatus(context, id, status)
  },

  async setDownloadProgress({ state, commit }, { id, progress, progressById, size }) {
    const video = state.getVideoFromId(id)
    if (!hasRecord(video)) return
    commit('setOfflineProgress', {
      id,
      progress: { downloadProgress: progress, downloadProgressById: progressById, size },
    })
    await DownloadService.getInstance().updateOfflineVideoDownloadInfo(video)
  },

  getAllDownloadedVideoSize() {
    log.info('[Contents][A] getAllDownloadedVideoSize')
    return DownloadService.getInstance().getSizeOfAllVideos()
  },
}
