/** Saves bought videos as digital copies, which have no end, in the folder that the user chose. */
import { AuthentState, DigitalCopyBackupStatus } from '@/constants'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'
import { type BackupPlan, planBackup } from '../backup-rules'
import { announceBackupEnd, isBeingSaved } from './backup-end'
import { currentVideo } from './current-video'
import { checkDownloadFolder } from './folders'

const { Unknown, Downloading, Turning, Done, Error: Failed } = DigitalCopyBackupStatus

export const backupActions: ActionsOf<
  'Contents',
  'backupVideos' | 'moveAndBackupVideos' | 'updateVideoBackupStatus'
> = {
  /** A failure does not stop the other videos: each has a status of its own. */
  async backupVideos(context, videos) {
    const { state, dispatch } = context
    const plan = planBackup(videos.flatMap(({ id }) => state.getVideoFromId(id) ?? []))
    await Promise.allSettled([
      // Stored at once: nothing else writes the record while the download is paused.
      ...plan.running.map(({ id }) => dispatch('updateVideoBackupStatus', { id, status: Turning })),
      ...plan.finished.map((video) => dispatch('moveAndBackupVideos', video)),
      ...downloadAndBackupVideos(context, plan),
    ])
  },

  async moveAndBackupVideos(context, { id }) {
    const { commit, dispatch, rootState } = context
    commit('setBackupStatus', { id, status: Turning })
    try {
      if (!rootState.Authentication.currentUser) {
        log.error('[Contents][A] moveAndBackupVideos - No authenticated user')
        throw new Error('User not authenticated')
      }
      const folder = await checkDownloadFolder(context, rootState.Parameters.global.download.folder)
      // Asked for once: the platform gives a title's permanent licence to one computer, and could refuse it later.
      if (!currentVideo(context, id).isDigitalCopy)
        await dispatch('turnInDigitalCopy', currentVideo(context, id))
      const video = currentVideo(context, id)
      if (!video.hasRecord) return log.info(`[Contents][A] ${id} was removed before it was saved`)
      if (!video.isFinished) {
        // The platform has a new file, so that `turnInDigitalCopy` has queued a download: its end completes the backup.
        await dispatch('updateVideoBackupStatus', { id, status: Downloading })
        return
      }
      if (!video.isDigitalCopy) throw new Error('The new version did not come')
      await dispatch('moveVideo', { video, folder })
      await dispatch('updateVideoBackupStatus', { id, status: Done })
    } catch (error) {
      log.error('[Contents][A] backupDownloadedVideo ', error)
      await dispatch('updateVideoBackupStatus', { id, status: Failed })
    }
  },

  async updateVideoBackupStatus(context, { id, status }) {
    const video = context.state.getVideoFromId(id)
    const isItsEnd = status !== Unknown && (!video || isBeingSaved(context, id))
    // A film that the user has removed meanwhile has no backup any more.
    if (video?.hasRecord) {
      context.commit('setBackupStatus', { id, status })
      await DownloadService.getInstance().updateOfflineVideoDownloadInfo(video)
    }
    if (isItsEnd) announceBackupEnd(context)
  },
}

/** Without a user or in offline mode, `download` would refuse the videos: they keep their status. */
function downloadAndBackupVideos(
  { rootState, commit, dispatch }: Context<'Contents'>,
  { failed, missing }: BackupPlan,
): Promise<void>[] {
  const { currentUser, authenticationState } = rootState.Authentication
  if (!currentUser || authenticationState === AuthentState.Offline) return []
  for (const { id } of failed) commit('setBackupStatus', { id, status: Turning })
  for (const { id } of missing) commit('setBackupStatus', { id, status: Downloading })
  return [
    dispatch('download', { videos: failed }),
    dispatch('download', { videos: missing, permanent: true }),
  ]
}
