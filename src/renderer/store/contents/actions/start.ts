/** The way of one video from the queue to a running download. */
import { AuthentState, OfflineStatus } from '@/constants'
import { ExpirationService } from '@/renderer/business/content/ExpirationService'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { PowerSaveBlockerService } from '@/renderer/business/download/PowerSaveBlockerService'
import { verdictOn } from '@/renderer/business/download/verdict'
import type { PlayableInfo } from '@/renderer/business/servicePlatform/vod/Playback'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { DownloadError, DownloadErrorType } from '@/renderer/model/error/DownloadError'
import { bus } from '@/renderer/utils/bus'
import { GivenUp, whileWanted } from '@/renderer/utils/given-up'
import { log } from '@/renderer/utils/log'
import { during } from '../../session-bound'
import type { Context } from '../../tables'
import { announceBackupEnd, isBeingSaved } from './backup-end'
import { currentVideo } from './current-video'
import { parseDownloadError } from './errors'
import { checkDownloadFolder } from './folders'
import { releaseIfIdle } from './release-if-idle'
import { signedInUser, withPlayableInfo } from './platform-access'
import { giveUpDownload } from './remove'
import { releaseKeptFilm, removeKeptFilm, removeSuperseded } from './replaced'
import { startNext } from './start-next'
import { noteFailure, preparations } from './troubles'
import { beginStart, inTurn } from './under-way'

type ContentsContext = Context<'Contents'>

/** Milliseconds that a start waits for what only describes the film. */
const DESCRIPTION_LIMIT = 10_000

/** The later steps of a start, by the codes with which they fail. */
const LATER_STEPS: unknown[] = [
  DownloadErrorType.DOWNLOAD_CREATE_ERROR,
  DownloadErrorType.DOWNLOAD_LICENSE_ERROR,
]

/**
 * Does nothing for a video that no longer waits. After any trouble it waits again; only a refusal ends the wish, and is
 * told to the user.
 */
export function startDownloadVideo(
  context: ContentsContext,
  { id }: Video,
  permanent: boolean,
): Promise<void> {
  log.info(`[Contents][A] startDownloadVideo(${id})`)
  const queued = () => {
    const video = context.state.getVideoFromId(id)
    return video?.downloadWaiting ? video : undefined
  }
  if (!queued()) return Promise.resolve()
  return inTurn(id, async () => {
    const video = queued()
    if (!video) return
    const signal = AbortSignal.any([context.rootState.Authentication.session.signal, beginStart(id)])
    preparations.begin(id)
    try {
      await start(during(signal, context), video, permanent, signal)
      preparations.pass(id)
    } catch (error) {
      if (error instanceof GivenUp) log.info(`[Contents][A] ${id} was left before it started`)
      // The removal that has aborted the start, or its household's next session, sees to what is left of it.
      if (signal.aborted) return
      releaseIfIdle(context)
      const failure = { verdict: verdictOn(error), step: stepOf(error) }
      const outcome = noteFailure(context, preparations, id, failure)
      // Not awaited, so that the user reads the message at once. `inTurn` makes the video's next step wait for it.
      if (outcome === 'given up') void inTurn(id, () => undo(context, video))
      else await waitAgain(context, id)
      if (outcome === 'held up') {
        log.info(`[Contents][A] ${id} waits for a better moment: `, error)
        return void startNext(context)
      }
      parseDownloadError(error, context, video, permanent)
    }
  })
}

function stepOf(error: unknown): number {
  return error instanceof DownloadError ? LATER_STEPS.indexOf(error.details.code) + 1 : 0
}

/** `signal` ends it, as it ends the use of `context`. */
async function start(
  context: ContentsContext,
  { id }: Video,
  permanent: boolean,
  signal: AbortSignal,
): Promise<void> {
  const current = () => currentVideo(context, id)
  // With the flag still set, the end of this download would not start the next one.
  context.commit('setResumeFlag', { id, resume: false })
  await DownloadService.getInstance().setOfflineStatus({ id, status: OfflineStatus.Creating })
  await removeSuperseded(context, id)
  signedInUser(context)
  const preferred = context.rootState.Parameters.global.download.folder
  // The user can cancel the download while he is asked for a folder.
  const asked = checkDownloadFolder(context, preferred, current().downloadDate)
  const folder = await whileWanted(signal, asked)
  if (!current().downloadWaiting)
    await DownloadService.getInstance().setOfflineStatus({ id, status: OfflineStatus.Creating })

  const limit = new Promise((resolve) => setTimeout(resolve, DESCRIPTION_LIMIT))
  await Promise.race([describe(context, current(), permanent), limit])

  await whileWanted(signal, releaseKeptFilm(context, id))
  const record = async (info: PlayableInfo, keepSession: () => void) => {
    if (!info.url) throw new Error('Manifest URL not available')
    setPlayInfos(context, id, info)
    await DownloadService.getInstance().updateOfflineVideoDownloadInfo(current())
    keepSession()
    return info
  }
  const playInfos = await withPlayableInfo(context, current(), permanent, record, signal)

  PowerSaveBlockerService.getInstance().block()
  const giveWay = () => removeKeptFilm(context, id)
  const options = { signal, downloadFolder: folder, permanent, giveWay }
  await DownloadService.getInstance().downloadStart(current(), playInfos, options)
  const video = current()
  bus.$emit(Events.VIDEO_DOWNLOAD, video)
  if (!video.isPurchased) void ExpirationService.getInstance().checkLicenceExpiration([video], false)
  // The user may have gone offline while the download was prepared.
  if (context.rootState.Authentication.authenticationState === AuthentState.Offline) {
    await DownloadService.getInstance().downloadPause(video)
  }
}

/** Queues the video again, to start from the beginning when the platform, or the user, is back. */
async function waitAgain(context: ContentsContext, id: string): Promise<void> {
  const video = context.state.getVideoFromId(id)
  if (!video) return
  context.commit('replaceDownload', { id })
  await DownloadService.getInstance().updateOfflineVideoDownloadInfo(video)
  await removeSuperseded(context, id)
}

function setPlayInfos({ commit }: ContentsContext, id: string, info: PlayableInfo): void {
  commit('setPlaySessionId', { id, playSessionId: info.playSessionId ?? '' })
  commit('setManifestInfo', { id, manifestUrl: info.url ?? '' })
  if (info.mediaId) commit('setMediaId', { id, mediaId: info.mediaId })
}

/** The film comes without its description, too: the next refresh of the library looks for what is missing. */
async function describe(context: ContentsContext, video: Video, permanent: boolean): Promise<void> {
  try {
    await context.dispatch('getContentMetadata', { content: video })
    if (permanent) await storeCollections(context, video)
  } catch (error) {
    log.info(`[Contents][A] ${video.id} comes without its description: `, error)
  }
}

/** A backup can ask for a title whose season or pack was never stored. */
async function storeCollections({ state, dispatch }: ContentsContext, video: Video): Promise<void> {
  const { parentId } = video
  if (!parentId) return
  if (video.isMovie) {
    const pack = state.getPackFromId(parentId)
    if (pack) await dispatch('downloadPackData', { pack, keepExisting: true })
    return
  }
  const season = state.getSeasonFromId(parentId)
  if (season) await dispatch('downloadSeasonData', { season })
  const serie = season?.parentId ? state.getSerieFromId(season.parentId) : undefined
  if (serie) await dispatch('downloadSerieData', { serie, keepExisting: true })
}

/** Removes what a failed start has left, and lets the next queued download start. */
async function undo(context: ContentsContext, video: Video): Promise<void> {
  const wasForBackup = isBeingSaved(context, video.id)
  await giveUpDownload(context, video).catch((error: unknown) =>
    log.error('[Contents][A] A failed start left something behind: ', error),
  )
  if (wasForBackup) announceBackupEnd(context)
  void startNext(context)
}
