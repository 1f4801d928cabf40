import { OfflineStatus } from '@/constants'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import type { Context } from '../../tables'

/** Milliseconds by which a record may be behind what changes all the time. */
const LAG = 5000

/** What brings the records up to date that are behind, by video. */
const waiting = new Map<string, () => void>()

/**
 * For how far a download or the player is. A record is written whole, with its images: at each of these changes, ten
 * downloads would write megabytes a second. Any other change of the video brings its record up to date at once.
 */
export function storeSoon({ state }: Pick<Context<'Contents'>, 'state'>, id: string): void {
  if (waiting.has(id)) return
  const store = () => {
    clearTimeout(timer)
    waiting.delete(id)
    const video = state.getVideoFromId(id)
    if (!hasRecord(video)) return
    DownloadService.getInstance()
      .updateOfflineVideo(video)
      .catch((error: unknown) => log.error(`The record of ${id} is not up to date: `, error))
  }
  const timer = setTimeout(store, LAG)
  waiting.set(id, store)
}

/** Before nobody knows any more how far they are. */
export function storeNow(): void {
  for (const store of [...waiting.values()]) store()
}

/** A download or a player can be heard of after the removal of its video: that must not bring the record back. */
export function hasRecord(video: Video | undefined): video is Video {
  return video !== undefined && video.isOffline && video.offline.status !== OfflineStatus.Removed
}
