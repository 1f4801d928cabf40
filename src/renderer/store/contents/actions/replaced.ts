/** Removes earlier downloads that a newer one of the same video has replaced. */
import { VideoReleaseSessionScheduler } from '@/renderer/business/content/VideoReleaseSessionScheduler'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { superseded } from '@/renderer/model/contents/replaced-downloads'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'
import { inTurn } from './under-way'

type ContentsContext = Pick<Context<'Contents'>, 'state' | 'commit'>

export const replacedActions: ActionsOf<'Contents', 'removeReplaced'> = {
  removeReplaced: (context, { id }) =>
    inTurn(id, async () => {
      await removeSuperseded(context, id)
      const video = context.state.getVideoFromId(id)
      if (!video?.isFinished) return
      const forgotten = DownloadService.getInstance().removeForgotten(video)
      await forgotten.catch((error: unknown) =>
        log.error(`A forgotten film of ${id} is still there: `, error),
      )
    }),
}

/** Never fails: the video's record names what could not be removed, and the next load of the library tries again. */
export async function removeSuperseded({ state, commit }: ContentsContext, id: string): Promise<void> {
  const video = state.getVideoFromId(id)
  if (!video) return
  const service = DownloadService.getInstance()
  for (const download of superseded(video)) {
    try {
      await service.removeReplaced(video, download.id)
      await releasePlaySession(video, download)
      commit('forgetReplaced', { id, downloadId: download.id })
      await service.updateOfflineVideoDownloadInfo(video)
    } catch (error) {
      log.error(`[Contents][A] An earlier download of ${id} is still there: `, error)
    }
  }
}

/** Releases the kept film's play session: the platform limits them, and could refuse one to the new download. */
export async function releaseKeptFilm({ state, commit }: ContentsContext, id: string): Promise<void> {
  const video = state.getVideoFromId(id)
  if (!video?.keptFilm?.playSessionId) return
  await releasePlaySession(video, video.keptFilm)
  commit('forgetKeptPlaySession', id)
}

/** For when the new download is ready to start, and the disk has no room for both. */
export async function removeKeptFilm(context: ContentsContext, id: string): Promise<void> {
  context.commit('giveUpKeptFilm', id)
  await removeSuperseded(context, id)
}

/** Releases the play session now, or as soon as the platform takes it back. A digital copy has none. */
export async function releasePlaySession(
  { householdId = '' }: Video,
  { playSessionId, isDigitalCopy }: Pick<Video, 'playSessionId' | 'isDigitalCopy'>,
): Promise<void> {
  if (!playSessionId || isDigitalCopy) return
  const scheduler = VideoReleaseSessionScheduler.getInstance()
  scheduler.add({ playSessionId }, { householdId })
  if (navigator.onLine) await scheduler.sendReleaseSessions()
}
