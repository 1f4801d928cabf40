import { OfflineStatus, ResumingMode } from '@/constants'
import { i18n } from '@/i18n'
import { isRented, rentalRemaining } from '@/renderer/business/content/renewal-rules'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { localText } from '@/renderer/business/remote/local-text'
import { VykLoggerService } from '@/renderer/business/servicePlatform/logger/VykLoggerService'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import type { GlobalParameters } from '@/renderer/model/parameters/ParametersStore'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import type { WindowStore } from '@/renderer/store/tables'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { PlayerState, type PlayerErrorInfo } from '@/zelplayerui'
import type { Player } from '../player'
import { LicenceRecovery } from './LicenceRecovery'

/** Error categories and error codes of the media engine. */
const MEDIA = 3
const CONTENT_PROTECTION = 6
const BAD_HTTP_STATUS = 1001
const TIMEOUT = 1003

/**
 * Milliseconds without progress after which a film counts as damaged. A sleeping disk wakes up sooner, and the engine
 * gives up a missing fragment sooner.
 */
const STANDSTILL = 20_000

/** Where a film starts, how far it is, how it ends, and what is done when it cannot go on. */
export class PlaybackController {
  initialPlaybackPosition = 0
  private hasEnded = false
  private isLeft = false
  private standstill?: ReturnType<typeof setTimeout>
  private withdrawQuestion?: () => void
  private readonly licence: LicenceRecovery

  constructor(
    private readonly player: Player,
    private readonly video: Video,
    private readonly store: WindowStore,
    private readonly prefs: GlobalParameters,
  ) {
    this.licence = new LicenceRecovery(video, {
      reload: () => this.load(),
      renew: () => store.dispatch('Contents/renewLicense', { video: this.current, isRefused: true }),
    })
  }

  /** Finds the position to start from. Asks the user if his preferences say so. */
  async initialize(): Promise<void> {
    this.initialPlaybackPosition = await this.getIntitialPlaybackPosition()
  }

  /** Resolves once the film is handed to the player. Reads `info` anew: a renewed licence is another session. */
  async load(): Promise<void> {
    // A rental can end while the user is asked where to start, or while the machine sleeps.
    if (rentalRemaining(this.current) === 0 && isRented(this.current)) return this.licence.onEnd()
    try {
      const info = await DownloadService.getInstance().getOfflinePlayingInfo(this.current)
      if (!info.manifestUrl) throw new Error('PlayerView - unable to get offline link.')
      await checkManifestUrl(info.manifestUrl)
      if (this.isLeft) return
      this.hasEnded = false
      await this.player.load({ ...info, url: info.manifestUrl, startTime: this.initialPlaybackPosition })
      this.player.focusPlayer()
      this.store.commit('Contents/setIsPlaying', { id: this.video.id, isPlaying: true })
    } catch (error) {
      log.error('The film was not loaded: ', error)
      throw error
    }
  }

  onLoadedMetaData(): void {
    const duration = this.player.getDuration()
    bus.$emit(Events.PLAYER_PLAYBACK_DURATION, this.video.id, duration)
    const video = this.current
    if (video.isPurchased || video.getLicenseValidityDuration() >= duration * 1000) return
    const content = i18n.t('WARNING_EXPIRATION_RIGHTS_DURING_PLAYBACK')
    void MessageOverlayService.getInstance().warn({ content, html: true, overFilm: true })
  }

  onTimeupdate(time: number): void {
    if (this.hasEnded || !Number.isFinite(time)) return
    this.licence.onProgress(time)
    bus.$emit(Events.PLAYER_PLAYTIME_UPDATED, this.video.id, time)
  }

  /** Ends a film that stands still: the engine would wait forever for a picture that damaged files don't hold. */
  onPlayerState(state: PlayerState): void {
    clearTimeout(this.standstill)
    if (state !== PlayerState.BUFFERING || this.current.film.status !== OfflineStatus.Finished) return
    // `getCurrentTime` gives no number before the film begins.
    const now = () => this.player.getCurrentTime() || 0
    const time = now()
    this.standstill = setTimeout(() => {
      // The user has moved to another place: the wait starts over.
      if (now() !== time) return this.onPlayerState(state)
      const extMessage = `The film stands still at ${time} s`
      this.onPlayerError({ category: 1, code: TIMEOUT, message: 'TIMEOUT', extMessage, data: undefined })
    }, STANDSTILL)
  }

  /** Saves position 0, so that the film starts from its beginning the next time. */
  onEnded(): void {
    this.hasEnded = true
    bus.$emit(Events.PLAYER_PLAYTIME_UPDATED, this.video.id, 0)
    bus.$emit(Events.PLAYER_CLOSE)
  }

  onPlayerError(error: PlayerErrorInfo): void {
    if (error.category === CONTENT_PROTECTION) {
      this.report('key_session_error', error)
      this.licence.recover(error.extMessage)
      return
    }
    const message = error.extMessage || error.message || ''
    log.error('Player error : ', message)
    this.report(message, error)
    const isFragment =
      error.code === BAD_HTTP_STATUS && (error.data as { type?: string } | undefined)?.type === 'CONTENT'
    const { film, resumeFlag } = this.current
    const { status } = film
    if (isFragment && status !== OfflineStatus.Finished) {
      // No error: the user has reached the end of what is here.
      const isPausedByUser = status === OfflineStatus.Stopped && !resumeFlag
      const text = isPausedByUser ? 'SEEK_DISABLED' : 'REST_AWAITED'
      void MessageOverlayService.getInstance().warn({ content: i18n.t(text), html: true })
    } else {
      void this.tellFailure(error, isFragment)
    }
    bus.$emit(Events.PLAYER_CLOSE)
  }

  /** Advises to delete the film, and to download it again, only when something is wrong with its files. */
  private async tellFailure({ category }: PlayerErrorInfo, isFragment: boolean): Promise<void> {
    // What the browser can't decode is damaged, also in its whole length.
    const isReadable = category !== MEDIA
    // A missing fragment may never have come: earlier versions took a part of some films for the whole.
    const isIntact = isReadable && !isFragment && (await DownloadService.getInstance().isIntact(this.current))
    if (isReadable && !isIntact) void this.store.dispatch('Contents/complete', { video: this.current })
    const advice = isFragment ? 'PLAYER_SEGMENT_DOWNLOAD_ERROR' : 'PLAYER_DEFAULT_ERROR'
    const content = i18n.t(isIntact ? 'PLAYER_INTERRUPTED' : advice)
    await MessageOverlayService.getInstance().alert({ content, html: true, errorType: 'PLAYER_ERROR' })
  }

  /** Goes on where the film was. Without a `film.id`, the download of its new version has not begun yet. */
  async onLicenseUpdated(): Promise<void> {
    if (!this.current.film.id) return bus.$emit(Events.PLAYER_CLOSE)
    this.initialPlaybackPosition = this.current.playParameters.currentPlaybackPosition
    await this.load()
  }

  destroy(): void {
    this.isLeft = true
    clearTimeout(this.standstill)
    this.withdrawQuestion?.()
    this.licence.destroy()
    this.player.reset()
    const { id } = this.video
    this.store.commit('Contents/setIsPlaying', { id, isPlaying: false })
    // The earlier download was kept while it was watched, even if the new one became whole meanwhile.
    if (this.current.offline.replaced.length) void this.store.dispatch('Contents/removeReplaced', { id })
    if (!this.current.expired) return
    this.store
      .dispatch('Contents/videoExpired', { id })
      .catch((error: unknown) => log.info('video expired', error))
  }

  private getIntitialPlaybackPosition(): Promise<number> {
    const { resumingMode } = this.prefs.play
    const saved = this.current.playParameters.currentPlaybackPosition
    if (resumingMode === ResumingMode.LASTPOSITION) return Promise.resolve(saved)
    if (resumingMode !== ResumingMode.ASK || saved <= 0) return Promise.resolve(0)
    return new Promise((resolve) => {
      this.withdrawQuestion = ModalPopinService.getInstance().popin({
        title: i18n.t('PLAYBACK_RESUMING'),
        content: i18n.t('PLAYBACK_RESUMING_MESSAGE'),
        html: true,
        overFilm: true,
        button1: { label: i18n.t('YES'), cb: () => resolve(saved) },
        button2: { label: i18n.t('NO'), cb: () => resolve(0) },
        closeBtnCb: () => resolve(0),
      })
    })
  }

  /** Sends only three fields of the engine's data: others can hold request headers or signed addresses. */
  private report(detail: string, { data: own, ...error }: PlayerErrorInfo): void {
    const { type, status, code } = (own ?? {}) as Record<string, unknown>
    const data = JSON.stringify({ ...error, data: { type, status, code } })
    VykLoggerService.getInstance().log({ errorCode: 'PLAYER_ERROR', detail, data }, this.video)
  }

  /** A refresh of the library replaces the video while it plays. */
  private get current(): Video {
    return this.store.getters['Contents/getVideoFromId'](this.video.id) ?? this.video
  }
}

async function checkManifestUrl(url: string): Promise<void> {
  try {
    await localText(url)
  } catch (error) {
    log.error('checkManifestUrl', error)
    throw new Error(`No manifest found at url ${url}`, { cause: error })
  }
}
