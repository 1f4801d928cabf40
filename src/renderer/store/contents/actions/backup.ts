/** Saves bought videos as digital copies, which have no end, in the folder that the user chose. */
import { DigitalCopyBackupStatus } from '@/constants'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { Events } from '@/renderer/events'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'
import { planBackup } from '../backup-rules'
import { checkDownloadFolder } from './folders'

const { Unknown, Downloading, Turning, Done, Error: Failed } = DigitalCopyBackupStatus

export const backupActions: ActionsOf<
  'Contents',
  'backupVideos' | 'moveAndBackupVideos' | 'updateVideoBackupStatus'
> = {
  /** Each video ends in its own status, and tells its own failure. */
  async backupVideos({ commit, dispatch }, videos) {
    const { running, failed, finished, missing } = planBackup(videos)
    for (const { id } of [...running, ...failed]) commit('setBackupStatus', { id, status: Turning })
    for (const { id } of missing) commit('setBackupStatus', { id, status: Downloading })
    await Promise.allSettled([
      ...finished.map((video) => dispatch('moveAndBackupVideos', video)),
      dispatch('download', { videos: failed }),
      dispatch('download', { videos: missing, permanent: true }),
    ])
  },

  async moveAndBackupVideos(context, { id }) {
    const { commit, dispatch, rootState } = context
    try {
      if (!rootState.Authentication.currentUser) throw new Error('User not authenticated')
      const folder = await checkDownloadFolder(context, rootState.Parameters.global.download.folder)
      commit('setBackupStatus', { id, status: Turning })
      await dispatch('turnInDigitalCopy', current(context, id))
      // The platform had another file by now: its download completes the backup.
      const isWhole = current(context, id).isFinished
      if (isWhole) await dispatch('moveVideo', { video: current(context, id), folder })
      await dispatch('updateVideoBackupStatus', { id, status: isWhole ? Done : Downloading })
    } catch (error) {
      log.error('[Contents][A] backupDownloadedVideo ', error)
      await dispatch('updateVideoBackupStatus', { id, status: Failed })
    }
  },

  async updateVideoBackupStatus({ state, commit, getters }, { id, status }) {
    const video = state.getVideoFromId(id)
    if (video) {
      commit('setBackupStatus', { id, status })
      await DownloadService.getInstance().updateOfflineVideoDownloadInfo(video)
    }
    if (status !== Unknown && getters.getPendingBackupVideos.length === 0) bus.$emit(Events.BACKUP_ENDED)
  },
}

/** A refresh replaces the video while this waits. */
function current({ state }: Context<'Contents'>, id: string) {
  const video = state.getVideoFromId(id)
  if (!video) throw new Error('The library no longer has this video')
  return video
}
