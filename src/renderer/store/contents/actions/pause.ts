/** Pauses and resumes downloads: for the user, and when the network, the machine or the session goes and comes back. */
import { AuthentState, OfflineStatus } from '@/constants'
import { i18n } from '@/i18n'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { PowerSaveBlockerService } from '@/renderer/business/download/PowerSaveBlockerService'
import { verdictOn, verdictOnEnd, type Verdict } from '@/renderer/business/download/verdict'
import { restoreDownloadFolder } from '@/renderer/business/preference/download-folder'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'
import { mostAdvancedFirst, parallelDownloads } from '../queue-rules'
import { isWithoutSpace } from './errors'
import { releaseIfIdle } from './release-if-idle'
import { startNext } from './start-next'
import { forgetTrouble, forgetTroubles, noteFailure, transfers } from './troubles'
import { inTurn } from './under-way'

type ContentsContext = Context<'Contents'>

export const pauseActions: ActionsOf<
  'Contents',
  'pause' | 'pauseAll' | 'resume' | 'complete' | 'interrupted' | 'resumeFlagged' | 'resumeAll'
> = {
  async pause(context, { video }) {
    log.info(`[Contents][A] pause(${video.id})`)
    forgetTrouble(video.id)
    await inTurn(video.id, async () => {
      // `inTurn` may have waited for a start that failed: then there is nothing to pause.
      if (!context.state.getVideoFromId(video.id)?.isDownloading) return
      await DownloadService.getInstance().downloadPause(video)
      releaseIfIdle(context)
    }).catch((error: unknown) => {
      log.error('[Contents][A] pause ', error)
      throw error
    })
  },

  /** Sets all flags first: otherwise each pause would let `DownloadListener` start the next download. */
  async pauseAll({ getters, commit, dispatch }, { flagForResume = false } = {}) {
    log.info('[Contents][A] pauseAll()')
    const videos = getters.getPausableVideos
    if (flagForResume) for (const { id } of videos) commit('setResumeFlag', { id, resume: true })
    await Promise.allSettled(videos.map((video) => dispatch('pause', { video })))
  },

  async resume(context, { video }) {
    const { state, rootState, commit, dispatch } = context
    log.info(`[Contents][A] resume(${video.id})`)
    if (rootState.Authentication.authenticationState === AuthentState.Offline) {
      log.error('[Contents][A] Cannot resume in offline mode')
      throw new Error('Resume not allowed in offline mode')
    }
    const { isOffline, offline } = state.getVideoFromId(video.id) ?? video
    // The engine does not know it yet: it was paused before its start, which is still to come.
    if (isOffline && !offline.id) return dispatch('download', { video })
    try {
      await inTurn(video.id, async () => {
        // `inTurn` may have waited for the video's removal: then there is nothing to resume.
        if (!state.getVideoFromId(video.id)?.isOffline) return
        // With the flag still set, the end of this download would not start the next one.
        commit('setResumeFlag', { id: video.id, resume: false })
        await DownloadService.getInstance().downloadResume(video)
        commit('History/addDownload', video, { root: true })
        PowerSaveBlockerService.getInstance().block()
      })
    } catch (error) {
      log.error('[Contents][A] resume ', error)
      if (isWithoutSpace(error)) {
        const content = i18n.t('DOWNLOAD_ERROR_NO_SPACE_LEFT')
        void MessageOverlayService.getInstance().alertOnce({ content, html: true })
        throw error
      }
      if (await DownloadService.getInstance().canResume(video)) {
        await restoreDownloadFolder()
        const verdict = verdictOn(error)
        // Its folder can be away for a while. When it is gone for good, that is worth a question.
        await wait(context, video.id, verdict === 'doubtful' ? 'failing' : verdict)
      } else await dispatch('download', { video, earlier: 'lost' })
    }
  },

  async complete({ state, rootState }, { video: { id } }) {
    log.info(`[Contents][A] complete(${id})`)
    const { Authentication, Parameters } = rootState
    const isOnline =
      Parameters.session.networkOnline && Authentication.authenticationState === AuthentState.Connected
    await inTurn(id, async () => {
      const video = state.getVideoFromId(id)
      if (!isOnline || !video?.isFinished || video.lent) return
      await DownloadService.getInstance().downloadResume(video)
    }).catch((error: unknown) => log.info(`[Contents][A] ${id} stays as it is: `, error))
  },

  async interrupted(context, { id, ...end }) {
    log.info(`[Contents][A] interrupted(${id}) `, end)
    const video = context.state.getVideoFromId(id)
    // The user can have paused it in the same moment.
    if (video?.isDownloading && !video.downloadPaused) await wait(context, id, verdictOnEnd(end), end.details)
  },

  /** Resumes as many as may run at the same time, and queues the others. Does nothing while nobody is signed in. */
  async resumeFlagged(context) {
    log.info('[Contents][A] resumeFlagged()')
    if (!context.rootGetters['Authentication/authenticated']) return
    forgetTroubles()
    const flagged = context.getters.getResumableOfflineVideos.filter(({ resumeFlag }) => resumeFlag)
    for (const { id } of flagged) {
      context.commit('setResumeFlag', { id, resume: false })
      await DownloadService.getInstance().setOfflineStatus({ id, status: OfflineStatus.Queued })
    }
    const next = mostAdvancedFirst(flagged).slice(0, parallelDownloads(RemoteService.config))
    await Promise.allSettled(next.map((video) => context.dispatch('resume', { video })))
    await startNext(context)
  },

  async resumeAll(context) {
    log.info('[Contents][A] resumeAll()')
    const videos = mostAdvancedFirst(context.getters.getResumableOfflineVideos)
    if (videos.length === 0) return
    const limit = parallelDownloads(RemoteService.config)
    for (const video of videos.slice(0, limit)) {
      context.dispatch('resume', { video }).catch(() => log.info(`[Contents][A] ${video.id} does not go on`))
    }
    for (const { id, offline } of videos.slice(limit)) {
      if (offline.status !== OfflineStatus.Broken)
        await DownloadService.getInstance().setOfflineStatus({ id, status: OfflineStatus.Queued })
    }
  },
}

/** Trouble that does not end makes it a failed download, about which `DownloadListener` asks the user. */
async function wait(context: ContentsContext, id: string, verdict: Verdict, details?: string): Promise<void> {
  const outcome = noteFailure(context, transfers, id, { verdict })
  const status = outcome === 'given up' ? OfflineStatus.Error : OfflineStatus.Queued
  await DownloadService.getInstance().setOfflineStatus({ id, status, details })
  releaseIfIdle(context)
  if (outcome !== 'rests') void startNext(context)
}
