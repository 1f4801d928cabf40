/** The folders in which downloads live. */
import { i18n, type TextKey } from '@/i18n'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { Session } from '@/renderer/model/authentication/Session'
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

/** When the user of a session was last told that his folder can't be used. */
const told = new WeakMap<Session, number>()
let asked: Promise<string> | undefined

/**
 * The folder itself, or one that the user chooses in its place when it is gone. He is asked once for all downloads: those
 * that he wished for before he declined only fail, without a word, until there is a folder.
 */
export async function checkDownloadFolder(
  context: Pick<Context<'Contents'>, 'commit' | 'rootState'>,
  folder: string,
  wishedAt = Date.now(),
): Promise<string> {
  const disks = DiskService.getInstance()
  const isThere = disks.exists(folder)
  if (isThere && disks.canWrite(folder)) return folder
  const { session } = context.rootState.Authentication
  if (!asked && wishedAt <= (told.get(session) ?? 0))
    throw new DownloadError(isThere ? notWritable : noFolder)
  asked ??= inSession(context, isThere ? decline(notWritable) : askForFolder()).finally(() => {
    asked = undefined
    told.set(session, Date.now())
  })
  const chosen = await asked
  context.commit('Parameters/setDownloadFolder', chosen, { root: true })
  return chosen
}

const notWritable = {
  code: DownloadErrorType.DOWNLOAD_NO_WRITABLE_FOLDER,
  message: 'Cannot write to folder',
}
const noFolder = { code: DownloadErrorType.DOWNLOAD_NO_DEFAULT_FOLDER, message: 'No folder selected' }

async function askForFolder(): Promise<string> {
  await tell('PREFS_STORAGE_DEFAULT_FOLDER_NOT_FOUND')
  const chosen = await DiskService.getInstance().openFolderSelectionDialog()
  if (!chosen) return decline(noFolder)
  return DiskService.getInstance().canWrite(chosen) ? chosen : decline(notWritable)
}

async function decline(reason: typeof notWritable | typeof noFolder): Promise<never> {
  void tell(reason === noFolder ? 'FOLDER_AWAITED' : 'PREFS_STORAGE_NO_WRITE_PERMISSIONS')
  throw new DownloadError(reason)
}

function tell(text: TextKey): Promise<void> {
  return MessageOverlayService.getInstance().alert({ content: i18n.t(text), html: true, waitsForFilm: true })
}
