/** Keeps the licences of downloaded videos in step with the user's rights. */
import { AuthentState } from '@/constants'
import { i18n, type TextKey } from '@/i18n'
import { ExpirationService } from '@/renderer/business/content/ExpirationService'
import { rentalRemaining } from '@/renderer/business/content/renewal-rules'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { LicenceOptions } from '@/renderer/business/download/licences'
import type { PlayableInfo } from '@/renderer/business/servicePlatform/vod/Playback'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { DownloadError, DownloadErrorType } from '@/renderer/model/error/DownloadError'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { escapeMarkup } from '@/renderer/utils/markup'
import { inSession } from '../../session-bound'
import { announce, isMaintenanceError } from '../../session-errors'
import type { ActionsOf, Context } from '../../tables'
import { currentVideo } from './current-video'
import { parseDownloadError } from './errors'
import { compareFileInfos } from './file-identity'
import { pastTrouble } from './past-trouble'
import { connectedOwner, signedInUser, withPlayableInfo } from './platform-access'
import { removeFilm } from './remove'
import { releasePlaySession } from './replaced'
import { inTurn } from './under-way'

type ContentsContext = Context<'Contents'>

export const licenceActions: ActionsOf<
  'Contents',
  | 'turnInDigitalCopy'
  | 'getLicense'
  | 'renewLicense'
  | 'checkLicenceExpiration'
  | 'videoExpired'
  | 'ticketExpired'
> = {
  async turnInDigitalCopy(context, video) {
    log.info(`[Contents][A] turnInDigitalCopy(${video.id})`)
    const user = signedInUser(context)
    if (video.householdId !== user.householdId) {
      throw new Error('Cannot turn into digital copy, video does not belong to current user')
    }
    try {
      // Tried again as a whole, since the token for the licence can run out on the way.
      const obtain = () => obtainLicence(context, video, { permanent: true, replace: true })
      if (await pastTrouble(context, video.id, obtain)) return
    } catch (error) {
      if (error instanceof NothingPlayable || isLicenceFailure(error)) {
        void MessageOverlayService.getInstance().warn({
          content: i18n.t('DOWNLOAD_ERROR_FAILED_TO_GET_DIGITAL_COPY'),
          html: true,
        })
      }
      parseDownloadError(error, context, video, true)
    }
    await warnOfNewVersion(context, video, 'TURN_DIGITAL_COPY_NEW_VIDEO_PROVISIONED_WARNING')
    // A start that fails shows its own message, and leaves the film as it was.
    await context
      .dispatch('download', { video, permanent: true, earlier: 'kept' })
      .catch((error: unknown) => log.info(`[Contents][A] turnInDigitalCopy(${video.id}) `, error))
  },

  async getLicense(context, { video, permanent = false }) {
    log.info(`[Contents][A] getLicense(${video.id})`)
    connectedOwner(context, video, 'get license')
    await announcingMaintenance(async () => void (await obtainLicence(context, video, { permanent })))
  },

  async renewLicense(context, { video, isRefused = false }) {
    log.info(`[Contents][A] renewLicense(${video.id})`)
    connectedOwner(context, video, 'renew license')
    const { id, isDigitalCopy } = video
    const watched = currentVideo(context, id).film.id
    await announcingMaintenance(async () => {
      if (!(await obtainLicence(context, video, { permanent: isDigitalCopy, replace: true }))) {
        await warnOfNewVersion(context, video, 'NEW_VIDEO_PROVISIONED_WARNING')
        if (isRefused) context.commit('setLicenceEnded', id)
        await context.dispatch('download', { video, permanent: isDigitalCopy, earlier: 'kept' })
        // The film that plays is still the earlier one, with its old licence: there is no update to announce.
        if (currentVideo(context, id).film.id === watched) return
      }
      bus.$emit(Events.VIDEO_LICENSE_UPDATED, id)
    })
  },

  async checkLicenceExpiration({ commit }, { videos }) {
    log.info('[Contents][A] checkLicenceExpiration')
    commit('setIsCheckingLicence', true)
    await ExpirationService.getInstance().checkLicenceExpiration(videos)
    commit('setIsCheckingLicence', false)
  },

  /** Rejects while the video plays and in offline mode: it is removed later. */
  async videoExpired(context, { id }) {
    const { state, rootState, commit } = context
    log.info(`[Contents][A] videoExpired(${id})`)
    const video = state.getVideoFromId(id)
    if (!video) return
    if (rootState.Authentication.authenticationState === AuthentState.Offline) {
      log.info('[Contents][A] Cannot remove video in offline mode')
      throw new Error('Removing video is not allowed in offline mode')
    }
    if (video.playParameters.isPlaying) {
      log.info('[Contents][A] Cannot remove video during playing')
      commit('setVideoExpired', id)
      throw new Error('Removing video is not allowed during playing')
    }
    // The system's clock may have been wrong when the end of the rental was announced.
    if (rentalRemaining(video)) return
    if (video.isOffline) await removeFilm(context, video)
    commit('removeVideo', video)
    ExpirationService.getInstance().removeExpirationChecker(video)
  },

  ticketExpired({ commit }, { id }) {
    log.info(`[Contents][A] ticketExpired(${id})`)
    commit('setTicketExpired', id)
  },
}

class NothingPlayable extends Error {}

/**
 * False when the platform has another file for the film than the one that is here: its licence would not `replace` the
 * stored one. A film holds one play session: that of its newest licence.
 */
function obtainLicence(
  context: ContentsContext,
  video: Video,
  { permanent = false, replace }: Pick<LicenceOptions, 'permanent' | 'replace'>,
): Promise<boolean> {
  const { id } = video
  const store = async ({ protectionData, playSessionId }: PlayableInfo, keepSession: () => void) => {
    const service = DownloadService.getInstance()
    const current = currentVideo(context, id)
    const { isDigitalCopy, playSessionId: earlier } = current
    // The user has removed the film meanwhile, or made it a digital copy.
    if (!current.offline.id || (isDigitalCopy && !permanent)) return
    await service.getLicense(current, protectionData, { permanent, replace })
    // A digital copy needs no play session. The platform ends that of its first licence by itself.
    if (isDigitalCopy) return
    context.commit('setOfflineDigitalCopy', { id, isDigitalCopy: permanent })
    context.commit('setPlaySessionId', { id, playSessionId: permanent ? '' : (playSessionId ?? '') })
    await service.updateOfflineVideoDownloadInfo(current)
    keepSession()
    void releasePlaySession(current, { playSessionId: earlier, isDigitalCopy })
  }
  return withPlayableInfo(context, video, permanent, async (info, keepSession) => {
    if (!info.url) throw new NothingPlayable('No playable information')
    if (replace && !compareFileInfos(info, video.offline)) return false
    // Waits for its turn, and a removal or the next household for its end: by then the record names the new licence.
    await inTurn(id, () => store(info, keepSession))
    return true
  })
}

function isLicenceFailure(error: unknown): boolean {
  return error instanceof DownloadError && error.details.code === DownloadErrorType.DOWNLOAD_LICENSE_ERROR
}

/** Resolves when the user has closed the message, so that he knows why his film is downloaded again. */
async function warnOfNewVersion(
  context: ContentsContext,
  { id, title }: Video,
  text: TextKey,
): Promise<void> {
  const content = i18n.t(text, { VIDEO: escapeMarkup(title) })
  const overFilm = currentVideo(context, id).playParameters.isPlaying
  await inSession(context, MessageOverlayService.getInstance().warn({ content, html: true, overFilm }))
}

async function announcingMaintenance(act: () => Promise<void>): Promise<void> {
  await act().catch((error: unknown) => {
    if (isMaintenanceError(error)) announce(error)
    throw error
  })
}
