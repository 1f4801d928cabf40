/** The licences by which downloaded videos play without a network. */
import type { PersistentConfig } from '@/harbex/api/HarbexFrontEnd'
import type { SessionRecord } from '@/harbex/api/messages'
import { PersistentLicensePlugin } from '@/lib/PersistentLicensePlugin'
import { VykLoggerService } from '@/renderer/business/servicePlatform/logger/VykLoggerService'
import type { WidevineData } from '@/renderer/business/servicePlatform/vod/Playback'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { bus } from '@/renderer/utils/bus'
import { whileWanted } from '@/renderer/utils/given-up'
import type { EngineDownloads } from './engine'

/** What the player needs for a title on this machine. */
export interface OfflinePlayingInfo {
  manifestUrl: string
  protData?: { 'com.widevine.alpha': OfflineProtection }
}

export interface OfflineProtection {
  audioRobustness: 'SW_SECURE_CRYPTO'
  videoRobustness: 'SW_SECURE_DECODE'
  sessionType: 'persistent-license'
  sessionId: string
}

export interface LicenceOptions {
  /** Replaces the stored licence. */
  replace?: boolean
  permanent?: boolean
  signal?: AbortSignal
}

/** Gets a licence and emits it on the bus; `DownloadListener` stores it on the video. */
export async function obtainLicence(
  downloads: Pick<EngineDownloads, 'createPersistent'>,
  video: Video,
  { serverURL, httpRequestHeaders = {} }: WidevineData,
  { replace, permanent = false, signal }: LicenceOptions,
): Promise<void> {
  const config: PersistentConfig = { serverURL, httpRequestHeaders }
  const answer = downloads.createPersistent(video.offline.id, config, replace)
  const session = await (signal ? whileWanted(signal, answer) : answer)
  const { id } = video
  bus.$emit(Events.OFFLINE_LICENSE, {
    id,
    sessionId: session.sessionId,
    expirationDate: endOf(session, video),
  })
  bus.$emit(Events.OFFLINE_DIGITAL_COPY, { id, isDigitalCopy: permanent })
}

/** Only a bought title may have a licence without an end: for a rental, the ticket's end counts instead. */
function endOf(session: SessionRecord, video: Video): number {
  if (video.isPurchased || !Number.isNaN(Number(session.expirationDate ?? NaN))) return session.expirationDate
  VykLoggerService.getInstance().log(
    {
      errorCode: 'DOWNLOAD_LICENSE_ERROR',
      detail: 'Licence expiration date is not a number',
      data: JSON.stringify(session),
    },
    video,
  )
  return video.maxWatchingDate || -1
}

/** Asks the decryption module when the stored licence ends. An answer that names no date changes nothing. */
export async function readLicenceEnd({ id, offline }: Video): Promise<void> {
  const { expirationDate } = await PersistentLicensePlugin.getLicenseInfo(offline.licenseSessionId)
  if (expirationDate >= 0) {
    bus.$emit(Events.OFFLINE_LICENSE, { id, sessionId: offline.licenseSessionId, expirationDate })
  }
}

export async function playingInfo(
  downloads: Pick<EngineDownloads, 'getOfflineLink'>,
  downloadId: string,
): Promise<OfflinePlayingInfo> {
  const { offlineLink, persistent } = await downloads.getOfflineLink(downloadId)
  if (!persistent || !persistent.sessionId) return { manifestUrl: offlineLink }
  return {
    manifestUrl: offlineLink,
    protData: {
      'com.widevine.alpha': {
        audioRobustness: 'SW_SECURE_CRYPTO',
        videoRobustness: 'SW_SECURE_DECODE',
        sessionType: 'persistent-license',
        sessionId: persistent.sessionId,
      },
    },
  }
}
