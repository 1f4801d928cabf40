/** What the user asks to download, and when it starts. */
import { AuthentState, OfflineStatus } from '@/constants'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import type { Earlier } from '@/renderer/model/contents/replaced-downloads'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'
import { nextInQueue, parallelDownloads } from '../queue-rules'
import { startDownloadVideo } from './start'
import { forgetTrouble, isHeldUp } from './troubles'
import { inTurn, isUnderWay } from './under-way'

export const queueActions: ActionsOf<
  'Contents',
  | 'download'
  | 'updateDownloadQueue'
  | 'chooseQualityFor'
  | 'resetChoosingQuality'
  | 'downloadQuality'
  | 'setDownloadQuality'
  | 'setRequestedQuality'
> = {
  async download(context, { video, videos = [], permanent = false, quality, earlier }) {
    const { currentUser, authenticationState } = context.rootState.Authentication
    if (!currentUser) return refuse('No authenticated user', 'User not authenticated')
    if (authenticationState === AuthentState.Offline)
      return refuse('Offline mode', 'Cannot download in offline mode')

    // A lent video is on this machine already, and its download belongs to another household.
    const wanted = [...videos, ...(video ? [video] : [])].filter(({ lent }) => !lent)
    if (wanted.length === 0) return
    for (const each of wanted) {
      // Files can't change their quality: for another one the film is downloaded again.
      const isOther = Boolean(quality && each.offline.id && each.downloadQuality !== quality)
      if (quality && each.isFinished && !isOther && !earlier) continue
      if (isOther || earlier) await replace(context, each, earlier ?? 'kept')
      // Set after `replace`, so that the earlier download keeps its own quality.
      if (quality) context.commit('setDownloadQuality', { id: each.id, quality })
      await queue(context, each, permanent)
    }
    await context.dispatch('updateDownloadQueue')
  },

  async updateDownloadQueue(context) {
    log.info('[Contents][A] updateDownloadQueue')
    const { getters, rootGetters, dispatch } = context
    if (!rootGetters['Authentication/authenticated']) return
    const isResuming = ({ id, offline }: Video) => Boolean(offline.id) && isUnderWay(id)
    const queued = getters.getQueuedVideos
    // A download that is being resumed counts as running, although its status is still `Queued`.
    const resuming = queued.filter(isResuming)
    // Abroad, only what has begun goes on. The rest waits until the user is back.
    const mayStart = rootGetters['Authentication/currentUser']?.inAllowedCountry
    const waiting = queued.filter(
      (video) => !resuming.includes(video) && !isHeldUp(video.id) && (mayStart || video.offline.id),
    )
    const busy =
      getters.getDownloadStartedVideos.length + getters.getCreatingOrCreatedVideos.length + resuming.length
    const next = nextInQueue(waiting, busy, parallelDownloads(RemoteService.config))
    await Promise.all(
      next.map((video) =>
        video.offline.id
          ? dispatch('resume', { video })
          : startDownloadVideo(context, video, video.isDigitalCopy),
      ),
    )
  },

  chooseQualityFor({ commit }, { videos }) {
    log.info(`[Contents][A] chooseQualityFor(${videos.map(({ id }) => id).join(', ')})`)
    for (const { id } of videos) commit('setChooseQualityFlag', { id, chooseQuality: true })
  },

  resetChoosingQuality({ commit, getters }) {
    log.info('[Contents][A] resetChoosingQuality()')
    for (const { id } of getters.getChoosingQualityVideos) {
      commit('setChooseQualityFlag', { id, chooseQuality: false })
    }
  },

  async downloadQuality({ commit, dispatch }, { videos, quality, earlier }) {
    log.info(`[Contents][A] downloadQuality(${quality})`)
    for (const { id } of videos) commit('setChooseQualityFlag', { id, chooseQuality: false })
    await dispatch('download', { videos, quality, earlier })
  },

  setDownloadQuality({ commit }, { videos, quality }) {
    for (const { id } of videos) commit('setDownloadQuality', { id, quality })
  },

  setRequestedQuality({ commit }, { videos, quality }) {
    for (const { id } of videos) commit('setRequestedQuality', { id, quality })
  },
}

/** Waits until nothing else is being done with the video's earlier download. */
function replace({ commit }: Context<'Contents'>, { id }: Video, earlier: Earlier): Promise<void> {
  return inTurn(id, async () => commit('replaceDownload', { id, earlier }))
}

/** A video that is asked for again keeps its place in the queue. Only what was bought can be a digital copy. */
async function queue(context: Context<'Contents'>, { id }: Video, permanent: boolean): Promise<void> {
  const { state, commit } = context
  // Waits for the end of a removal, which resets the video: the new request would be lost.
  if (state.getVideoFromId(id)?.offline.status === OfflineStatus.Removed) await inTurn(id, async () => {})
  const video = state.getVideoFromId(id)
  if (!video) return
  if (video.isPurchased && (permanent || video.isDigitalCopy)) {
    commit('setOfflineDigitalCopy', { id, isDigitalCopy: true })
  }
  forgetTrouble(id)
  if (!video.downloadDate) commit('setDownloadDate', { id, date: Date.now() })
  await DownloadService.getInstance().setOfflineStatus({ id, status: OfflineStatus.Queued })
  commit('History/addDownload', video, { root: true })
}

function refuse(reason: string, message: string): never {
  log.error(`[Contents][A] ${reason}`)
  throw new Error(message)
}
