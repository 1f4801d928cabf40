/** Takes downloads off this machine, and gives their play sessions back. */
import { AuthentState } from '@/constants'
import { ExpirationService } from '@/renderer/business/content/ExpirationService'
import { VideoReleaseSessionScheduler } from '@/renderer/business/content/VideoReleaseSessionScheduler'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { Video } from '@/renderer/model/contents/Video'
import { ErrorType, JexError } from '@/renderer/model/error/JexError'
import { log } from '@/renderer/utils/log'
import { announce, endsSession } from '../../session-errors'
import type { ActionsOf, Context } from '../../tables'
import { connectedOwner, getPlaybackApi } from './platform-access'
import { releaseIfIdle } from './release-if-idle'
import { releasePlaySession, removeSuperseded } from './replaced'
import { inTurn } from './under-way'

type ContentsContext = Context<'Contents'>

export const removeActions: ActionsOf<'Contents', 'remove' | 'removeVideos' | 'removeAndDownload'> = {
  async remove(context, { video, updateDownloadQueue }) {
    await inTurn(video.id, () => giveUpDownload(context, video))
    if (updateDownloadQueue) startNext(context)
  },

  /** Stops at the first failure. A waiting download that then cannot start is no failure of the removals. */
  async removeVideos(context, { videos }) {
    for (const video of videos) await removeFilm(context, video)
    startNext(context)
  },

  /** For a download that something interrupted. It stays a digital copy, and the backup that asked for it goes on. */
  async removeAndDownload(context, { video }) {
    connectedOwner(context, video, 'renew video')
    await context.dispatch('download', { video, earlierGoes: 'first' })
  },
}

/** A download that is not wanted, or cannot come: the film that it was to replace is there as before. */
export async function giveUpDownload(context: ContentsContext, { id }: Video): Promise<void> {
  const video = context.state.getVideoFromId(id)
  if (!video?.keptFilm) return video && removeDownload(context, video)
  log.info(`[Contents][A] remove(${id}), its film stays`)
  context.commit('restoreKeptFilm', id)
  await DownloadService.getInstance().updateOfflineVideoDownloadInfo(video)
  await removeSuperseded(context, id)
  releaseIfIdle(context)
}

/** All that there is of a video. */
export function removeFilm(context: ContentsContext, video: Video): Promise<void> {
  return inTurn(video.id, () => removeDownload(context, video))
}

/**
 * When the platform refuses to take the play session back, the video leaves the downloads and the session is given back
 * later; its files go at the next start.
 */
async function removeDownload(context: ContentsContext, { id }: Video): Promise<void> {
  log.info(`[Contents][A] remove(${id})`)
  const video = context.state.getVideoFromId(id)
  if (!video) return
  const { isDigitalCopy } = video
  const user = context.rootState.Authentication.currentUser
  const scheduler = VideoReleaseSessionScheduler.getInstance()
  try {
    if (!isDigitalCopy) {
      if (!user) throw new Error('User not authenticated')
      const isOffline = context.rootState.Authentication.authenticationState === AuthentState.Offline
      if (isOffline || !navigator.onLine) scheduler.add(video, user)
      else await getPlaybackApi().releasePlaySession(video)
    }
    for (const replaced of video.offline.replaced) await releasePlaySession(video, replaced)
    await DownloadService.getInstance().remove(video)
  } catch (error) {
    announce(error)
    const isRefusal = !isDigitalCopy && (endsSession(error) || isOfPlatform(error))
    if (isRefusal && user) scheduler.add(video, user)
    else log.error('[Contents][A] remove ', error)
    if (isRefusal || isDigitalCopy) removeInStore(context, video)
    throw error
  }
  removeInStore(context, video)
}

function removeInStore(context: ContentsContext, video: Video): void {
  context.commit('initDownloadData', video.id)
  if (!video.isPurchased) ExpirationService.getInstance().removeExpirationChecker(video)
  releaseIfIdle(context)
}

function isOfPlatform(error: unknown): boolean {
  return error instanceof JexError && error.type === ErrorType.VYK
}

/** Whoever waits has room now. His failure is told by his own start. */
function startNext({ dispatch }: ContentsContext): void {
  dispatch('updateDownloadQueue').catch((error: unknown) => log.error('[Contents][A] ', error))
}
