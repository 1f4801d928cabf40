import type { PlayableInfo } from '@/renderer/business/servicePlatform/vod/Playback'
import type { OfflineData } from '@/renderer/model/contents/offline-data'
import { log } from '@/renderer/utils/log'

/** Whether the platform still has the file that was downloaded: by its name, or by its folder on the media host. */
export function compareFileInfos(
  { mediaId, url = '' }: PlayableInfo,
  offline: Pick<OfflineData, 'mediaId' | 'manifestUrl'>,
): boolean {
  if (mediaId && offline.mediaId) return mediaId === offline.mediaId
  try {
    return mediaFolder(url) === mediaFolder(offline.manifestUrl)
  } catch (error) {
    log.error('[Contents] compareManifestUrl failed', error)
    return true
  }
}

/** The folder alone identifies the file: the host changes with the delivery network, the query with each signature. */
function mediaFolder(address: string): string | undefined {
  const names = new URL(address).pathname.split('/')
  return names.at(-2) ?? names.at(-1)
}
