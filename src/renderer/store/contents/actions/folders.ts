/** The folders in which downloads live. */
import { i18n } from '@/i18n'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { DownloadError, DownloadErrorType } from '@/renderer/model/error/DownloadError'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { DiskService } from '@/renderer/utils/DiskService'
import { log } from '@/renderer/utils/log'
import { inSession } from '../../session-bound'
import type { ActionsOf, Context } from '../../tables'

export const folderActions: ActionsOf<
  'Contents',
  'updateDownloadFolderPath' | 'moveVideo' | 'getAllDownloadedVideoSize'
> = {
  async updateDownloadFolderPath(_, { video, folder }) {
    log.info(`[Contents][A] updateDownloadFolderPath(${video.id}, ${folder})`)
    await DownloadService.getInstance().updateDownloadFolderPath(video, folder)
  },

  /** Does nothing when the files are there already. */
  async moveVideo(_, { video, folder }) {
    log.info(`[Contents][A] moveVideo(${video.id}, ${folder})`)
    try {
      await DownloadService.getInstance().moveDownloadFolder(video, folder)
      log.info(`[Contents][A] moveVideo(${video.id}, ${folder}) - Finished`)
    } catch (error) {
      log.error('[Contents][A] moveVideo ', error)
      throw error
    }
  },

  getAllDownloadedVideoSize() {
    log.info('[Contents][A] getAllDownloadedVideoSize')
    return DownloadService.getInstance().getSizeOfAllVideos()
  },
}

let asked: Promise<string> | undefined

/**
 * The folder itself, or one that the user chooses in its place when it is gone. Several downloads ask him once. Fails
 * when he may not write there.
 */
export async function checkDownloadFolder(
  context: Pick<Context<'Contents'>, 'commit' | 'rootState'>,
  folder: string,
): Promise<string> {
  if (DiskService.getInstance().exists(folder)) return writable(folder)
  asked ??= inSession(context, askForFolder()).finally(() => (asked = undefined))
  const chosen = await asked
  context.commit('Parameters/setDownloadFolder', chosen, { root: true })
  return chosen
}

async function askForFolder(): Promise<string> {
  const content = i18n.t('PREFS_STORAGE_DEFAULT_FOLDER_NOT_FOUND')
  await MessageOverlayService.getInstance().alert({ content, html: true })
  const chosen = await DiskService.getInstance().openFolderSelectionDialog()
  if (!chosen) {
    throw new DownloadError({
      code: DownloadErrorType.DOWNLOAD_NO_DEFAULT_FOLDER,
      message: 'No folder selected',
    })
  }
  return writable(chosen)
}

function writable(folder: string): string {
  if (DiskService.getInstance().canWrite(folder)) return folder
  throw new DownloadError({
    code: DownloadErrorType.DOWNLOAD_NO_WRITABLE_FOLDER,
    message: 'Cannot write to folder',
  })
}
