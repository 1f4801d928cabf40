import { DownloadService } from '@/renderer/business/download/DownloadService'
import { log } from '@/renderer/utils/log'
import type { Context } from '../../tables'

/** Milliseconds by which a record may be behind what changes all the time. */
const LAG = 5000

const waiting = new Set<string>()

/**
 * For how far a download or the player is. A record is written whole, with its images: at each of these changes, ten
 * downloads would write megabytes a second. Any other change of the video brings its record up to date at once.
 */
export function storeSoon({ state }: Pick<Context<'Contents'>, 'state'>, id: string): void {
  if (waiting.has(id)) return
  waiting.add(id)
  setTimeout(() => {
    waiting.delete(id)
    const video = state.getVideoFromId(id)
    // Removed meanwhile: its record must not come back.
    if (!video?.isOffline) return
    DownloadService.getInstance()
      .updateOfflineVideo(video)
      .catch((error: unknown) => log.error(`The record of ${id} is not up to date: `, error))
  }, LAG)
}
