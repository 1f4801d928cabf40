/** Takes downloads off this machine, and gives their play sessions back. */
import { ExpirationService } from '@/renderer/business/content/ExpirationService'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'
import { connectedOwner } from './platform-access'
import { releaseIfIdle } from './release-if-idle'
import { releasePlaySession, removeSuperseded } from './replaced'
import { startNext } from './start-next'
import { insteadOfStart } from './under-way'

type ContentsContext = Context<'Contents'>

export const removeActions: ActionsOf<
  'Contents',
  'remove' | 'giveUpReplacement' | 'removeVideos' | 'removeAndDownload'
> = {
  async remove(context, { video }) {
    await removeFilm(context, video)
    void startNext(context)
  },

  async giveUpReplacement(context, { video: { id } }) {
    await insteadOfStart(id, async () => {
      const video = context.state.getVideoFromId(id)
      // The new version can be whole before the user has answered: now it is the film that he was promised to keep.
      if (video?.keptFilm) await giveUpDownload(context, video)
    })
    void startNext(context)
  },

  /**
   * All at once: each record is marked before the first film is gone, so that a sign-out or a kill keeps none. A waiting
   * download that then cannot start is no failure of the removals.
   */
  async removeVideos(context, { videos }) {
    await Promise.all(videos.map((video) => removeFilm(context, video)))
    void startNext(context)
  },

  /** Starts an interrupted download from its beginning, as the same kind of copy and for the same backup. */
  async removeAndDownload(context, { video }) {
    log.info(`[Contents][A] removeAndDownload(${video.id})`)
    connectedOwner(context, video, 'renew video')
    await context.dispatch('download', { video, earlier: 'lost' })
  },
}

/** Removes a download that is unwanted or has failed. If it was to replace a film, that film is restored instead. */
export async function giveUpDownload(context: ContentsContext, { id }: Video): Promise<void> {
  const video = context.state.getVideoFromId(id)
  if (!video?.keptFilm) return video && removeDownload(context, video)
  log.info(`[Contents][A] remove(${id}), its film stays`)
  context.commit('restoreKeptFilm', id)
  await DownloadService.getInstance().updateOfflineVideoDownloadInfo(video)
  await removeSuperseded(context, id)
  releaseIfIdle(context)
}

/** Removes the video's download and all earlier ones. */
export function removeFilm(context: ContentsContext, video: Video): Promise<void> {
  return insteadOfStart(video.id, () => removeDownload(context, video))
}

/** Does not wait for the platform: the play sessions are released now or later, in the background. */
async function removeDownload(context: ContentsContext, { id }: Video): Promise<void> {
  log.info(`[Contents][A] remove(${id})`)
  const video = context.state.getVideoFromId(id)
  if (!video) return
  for (const download of [video, ...video.offline.replaced]) void releasePlaySession(video, download)
  const { isDigitalCopy } = video
  try {
    await DownloadService.getInstance().remove(video)
  } catch (error) {
    log.error('[Contents][A] remove ', error)
    if (isDigitalCopy) removeInStore(context, video)
    throw error
  }
  removeInStore(context, video)
}

function removeInStore(context: ContentsContext, video: Video): void {
  context.commit('initDownloadData', video.id)
  if (!video.isPurchased) ExpirationService.getInstance().removeExpirationChecker(video)
  releaseIfIdle(context)
}
