import { defaultDownloadFolder } from '@/renderer/business/preference/download-folder'
import type { Video } from '@/renderer/model/contents/Video'
import type { WindowStore } from '@/renderer/store/tables'
import { DiskService } from '@/renderer/utils/DiskService'

/** Lets the user show where a film's folder is now. False when he gives up. */
export async function findFilm(video: Video, store: WindowStore): Promise<boolean> {
  const folder = await DiskService.getInstance().openFindFolderDialog(defaultDownloadFolder(), video.videoId)
  if (!folder) return false
  await store.dispatch('Contents/updateDownloadFolderPath', { video, folder })
  return true
}
