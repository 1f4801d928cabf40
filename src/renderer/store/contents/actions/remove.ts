/** Takes downloads off this machine, and gives their play sessions back. */
import { AuthentState } from '@/constants'
import { ExpirationService } from '@/renderer/business/content/ExpirationService'
import { VideoReleaseSessionScheduler } from '@/renderer/business/content/VideoReleaseSessionScheduler'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { Video } from '@/renderer/model/contents/Video'
import { ErrorType, JexError } from '@/renderer/model/error/JexError'
import { log } from '@/renderer/utils/log'
import { isDisconnectedError, isMaintenanceError } from '../../session-errors'
import type { ActionsOf, Context } from '../../tables'
import { releaseIfIdle } from './release-if-idle'
import { connectedOwner, getPlaybackApi } from './platform-access'
import { inTurn } from './under-way'

type ContentsContext = Context<'Contents'>

export const removeActions: ActionsOf<'Contents', 'remove' | 'removeVideos' | 'removeAndDownload'> = {
  async remove(context, { video, updateDownloadQueue }) {
    await inTurn(video.id, () => removeDownload(context, video))
    if (updateDownloadQueue) startNext(context)
  },

  /** Stops at the first failure. A waiting download that then cannot start is no failure of the removals. */
  async removeVideos(context, { videos }) {
    for (const video of videos) await context.dispatch('remove', { video })
    startNext(context)
  },

  /** For a download that something interrupted: the backup that asked for it goes on. */
  async removeAndDownload(context, { video }) {
    const { commit, dispatch } = context
    connectedOwner(context, video, 'renew video')
    const { id, isDigitalCopy: permanent, isBackuped } = video
    const status = video.offline.backupStatus
    await dispatch('remove', { video })
    if (isBackuped) commit('setBackupStatus', { id, status })
    await dispatch('download', { video, permanent })
  },
}

/**
 * When the platform refuses to take the play session back, the video leaves the downloads and the session is given back
 * later; its files go at the next start.
 */
export async function removeDownload(context: ContentsContext, { id }: Video): Promise<void> {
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
    await DownloadService.getInstance().remove(video)
  } catch (error) {
    const isRefusal =
      !isDigitalCopy && (isDisconnectedError(error) || isMaintenanceError(error) || isOfPlatform(error))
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
