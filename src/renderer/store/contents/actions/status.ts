/** How far the downloads are: first in the state, then in the stored records. What comes every second is not logged. */
import type { OfflineStatus } from '@/constants'
import type { VideoRecord } from '@/renderer/business/contentStorage/video-record'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'
import { hasRecord, storeSoon } from './store-soon'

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

  setDownloadProgress(context, { id, progress, progressById, size }) {
    if (!hasRecord(context.state.getVideoFromId(id))) return
    context.commit('setOfflineProgress', {
      id,
      progress: { downloadProgress: progress, downloadProgressById: progressById, size },
    })
    storeSoon(context, id)
  },

  getAllDownloadedVideoSize() {
    log.info('[Contents][A] getAllDownloadedVideoSize')
    return DownloadService.getInstance().getSizeOfAllVideos()
  },
}
