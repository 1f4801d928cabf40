import type { Configuration } from '@/configuration'
import { DELIVERY_MODE, QUALITY } from '@/constants'
import { http } from '@/renderer/business/http/HttpClient'
import type { User } from '@/renderer/model/authentication/User'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import { failureRecord } from '../logger/VykLogRecord'
import { VykLoggerService } from '../logger/VykLoggerService'
import type { TvInit } from '../tvinit/TvInit'
import { TERMINAL_MODEL } from './CatalogueMapping'
import { getTerminalUniqueId, inPath, inQuery, reporting } from './platform-calls'
import { recordsOf, textOf } from './platform-items'
import { PlatformApi } from './PlatformApi'

/** What a download needs. */
export interface PlayableInfo {
  /** The manifest's address. */
  url?: string
  /** The platform's name for the media file. */
  mediaId?: string
  playSessionId?: string | null
  /** Absent for a title that is not protected. */
  protectionData?: WidevineData
}

export interface WidevineData {
  schemeIdUri: string
  /** The licence server's address for this title. */
  serverURL: string
  /** Carry the platform token: they go to the licence server and nowhere else. */
  httpRequestHeaders?: Record<string, string>
}

/** Milliseconds. A new download of the same film, and the next household's library, wait for the end of a release. */
const RELEASE_LIMIT = 10_000

interface DownloadInformation {
  streamUrl?: string
  mediaId?: string
  sessionId?: string | null
  protectionData?: { keySystem: string; schemeIdUri: string; laUrl: string }[]
}

/** The platform's playback service: gives what a download needs, and opens and releases play sessions. */
export class Playback {
  private readonly api: PlatformApi
  private readonly licenseUrl: string

  constructor(
    {
      URL = '',
      VERSION = '',
      LICENSE_BASE_URL = '',
      LICENSE_VERSION = '',
    }: NonNullable<Configuration['PLAYBACK']>,
    private readonly tvInit: TvInit,
  ) {
    this.api = new PlatformApi(`${URL}/${VERSION}`, tvInit)
    this.licenseUrl = `${LICENSE_BASE_URL}/${LICENSE_VERSION}/auth/accountToken`
  }

  /**
   * Opens a play session, which the caller must release when the download is given up. `onLate` gets a session that is
   * opened when nobody waits for it any more.
   */
  getContentDownloadInfo(
    video: Video,
    user: User,
    deliveryMode: DELIVERY_MODE,
    onLate: (playSessionId: string) => void = () => undefined,
  ): Promise<PlayableInfo> {
    const path = getPlaybackUrl(video, user, deliveryMode)
    const url = this.api.addressOf(path)
    return this.reporting('Playback - getContentDownloadInfo : ', url, video, async () => {
      const answer = await this.api.get<DownloadInformation>(path, {
        onLate: (late) => onLate(textOf(late?.sessionId) ?? ''),
      })
      const info = this.getPlayableInformation(answer ?? {})
      // The log gets neither the session's id nor what gives access to the film.
      log.info(
        'download - playable info : ',
        JSON.stringify({ ...info, playSessionId: undefined }, withoutQuery),
      )
      if (deliveryMode !== DELIVERY_MODE.DOWNLOAD && info.playSessionId === null) {
        VykLoggerService.getInstance().log(
          {
            errorCode: 'VYK_PLAYSESSION_NULL',
            detail: 'play_session_id_null',
            message: 'Get playable info - play session id is null',
            data: JSON.stringify(info, withoutQuery),
            urlOnError: url,
          },
          video,
        )
      }
      // Added after the log record above, which must not contain the token.
      if (info.protectionData) info.protectionData.httpRequestHeaders = this.tvInit.getAuthHeaders()
      return info
    })
  }

  async releasePlaySession(video: Video): Promise<void> {
    if (!video.playSessionId) return
    const url = this.api.addressOf(`videos/${inPath(video.playSessionId)}`)
    await this.reporting('Playback - releasePlaySession : ', url, video, () =>
      http.send({ method: 'DELETE', url, timeLimit: RELEASE_LIMIT }),
    )
  }

  private getPlayableInformation({
    streamUrl,
    mediaId,
    sessionId,
    protectionData,
  }: DownloadInformation): PlayableInfo {
    const widevine = recordsOf(protectionData).find(({ keySystem }) => keySystem === 'com.widevine.alpha')
    return {
      url: textOf(streamUrl),
      mediaId: textOf(mediaId),
      playSessionId: sessionId === null ? null : textOf(sessionId),
      ...(widevine && {
        protectionData: {
          schemeIdUri: widevine.schemeIdUri,
          serverURL: this.licenseUrl + widevine.laUrl,
        },
      }),
    }
  }

  private reporting<Result>(
    title: string,
    url: string,
    video: Video,
    call: () => Promise<Result>,
  ): Promise<Result> {
    return reporting(call, (error) => {
      log.error(title, error)
      VykLoggerService.getInstance().log(failureRecord(error, url), video)
    })
  }
}

function getPlaybackUrl(video: Video, user: User, deliveryMode: DELIVERY_MODE): string {
  const query = [
    `terminalModel=${TERMINAL_MODEL}`,
    `terminalId=${inQuery(getTerminalUniqueId(user.householdId))}`,
    `usage=${deliveryMode}`,
    `quality=${video.availableQuality || QUALITY.SD}`,
  ]
  return `auth/accountToken/videos/${inPath(video.videoId)}/movie?${query.join('&')}`
}

/** The query of an address can hold the signature that gives access to the film. */
function withoutQuery(_name: string, value: unknown): unknown {
  return typeof value === 'string' ? value.replace(/\?.*/s, '') : value
}
