/** Removes earlier downloads, in whose place a newer one of the same video has come. */
import { VideoReleaseSessionScheduler } from '@/renderer/business/content/VideoReleaseSessionScheduler'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { superseded } from '@/renderer/model/contents/replaced-downloads'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'
import { inTurn } from './under-way'

export const replacedActions: ActionsOf<'Contents', 'removeReplaced'> = {
  removeReplaced: (context, { id }) => inTurn(id, () => removeSuperseded(context, id)),
}

/** Never fails: the video's record names what could not be removed, and the next load of the library tries again. */
export async function removeSuperseded(
  { state, commit }: Pick<Context<'Contents'>, 'state' | 'commit'>,
  id: string,
): Promise<void> {
  const video = state.getVideoFromId(id)
  if (!video) return
  const service = DownloadService.getInstance()
  for (const download of superseded(video)) {
    try {
      await service.removeReplaced(video, download.id)
      await releasePlaySession(video, download)
      commit('forgetReplaced', { id, downloadId: download.id })
      // After a sign-out the record still names it, and the next removal finds nothing.
      if (state.getVideoFromId(id)) await service.updateOfflineVideoDownloadInfo(video)
    } catch (error) {
      log.error(`[Contents][A] An earlier download of ${id} is still there: `, error)
    }
  }
}

/** Now, or as soon as the platform takes it back. A digital copy needs none. */
export async function releasePlaySession(
  { householdId = '' }: Video,
  { playSessionId, isDigitalCopy }: Pick<Video, 'playSessionId' | 'isDigitalCopy'>,
): Promise<void> {
  if (!playSessionId || isDigitalCopy) return
  const scheduler = VideoReleaseSessionScheduler.getInstance()
  scheduler.add({ playSessionId }, { householdId })
  if (navigator.onLine) await scheduler.sendReleaseSessions()
}
