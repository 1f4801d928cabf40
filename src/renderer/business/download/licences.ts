/** The licences by which downloaded videos play without a network. */
import type { PersistentConfig } from '@/harbex/api/HarbexFrontEnd'
import type { SessionRecord } from '@/harbex/api/messages'
import { PersistentLicensePlugin } from '@/lib/PersistentLicensePlugin'
import { VykLoggerService } from '@/renderer/business/servicePlatform/logger/VykLoggerService'
import type { WidevineData } from '@/renderer/business/servicePlatform/vod/Playback'
import type { Video } from '@/renderer/model/contents/Video'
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

export interface Licence {
  sessionId: string
  /** In milliseconds since the epoch; -1 while it is not known, and not a number for a licence without an end. */
  expirationDate: number
}

export interface LicenceOptions {
  /** Replaces the stored licence. */
  replace?: boolean
  permanent?: boolean
  /** Base64. Names the keys; without it the film's first picture does. */
  pssh?: string
  signal?: AbortSignal
}

/** Lets the engine fetch and store the licence of a download. */
export async function obtainLicence(
  downloads: Pick<EngineDownloads, 'createPersistent'>,
  video: Video,
  { serverURL, httpRequestHeaders = {} }: WidevineData,
  { replace, pssh, signal }: LicenceOptions,
): Promise<Licence> {
  const config: PersistentConfig = { serverURL, httpRequestHeaders, pssh }
  const answer = downloads.createPersistent(video.offline.id, config, replace)
  const session = await whileWanted(signal, answer)
  return { sessionId: session.sessionId, expirationDate: endOf(session, video) }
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

/** Asks the decryption module when the stored licence ends. Nothing when its answer names no date. */
export async function readLicenceEnd({ offline }: Video): Promise<Licence | undefined> {
  const sessionId = offline.licenseSessionId
  const { expirationDate } = await PersistentLicensePlugin.getLicenseInfo(sessionId)
  return expirationDate >= 0 ? { sessionId, expirationDate } : undefined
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
