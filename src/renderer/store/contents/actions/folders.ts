/** The folders in which downloads live. */
import { i18n, type TextKey } from '@/i18n'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { defaultDownloadFolder, restoreDownloadFolder } from '@/renderer/business/preference/download-folder'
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

/** Milliseconds between two looks for a missing folder, while its user is asked for another. */
const LOOK = 5000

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
  if (folder === defaultDownloadFolder()) await restoreDownloadFolder()
  const disks = DiskService.getInstance()
  const isThere = disks.exists(folder)
  if (isThere && disks.canWrite(folder)) return folder
  const { session } = context.rootState.Authentication
  if (!asked && wishedAt <= (told.get(session) ?? 0))
    throw new DownloadError(isThere ? notWritable : noFolder)
  asked ??= inSession(context, isThere ? decline(notWritable) : askForFolder(folder, session))
    .catch((reason: unknown) => {
      told.set(session, Date.now())
      throw reason
    })
    .finally(() => (asked = undefined))
  const chosen = await asked
  context.commit('Parameters/setDownloadFolder', chosen, { root: true })
  return chosen
}

const notWritable = {
  code: DownloadErrorType.DOWNLOAD_NO_WRITABLE_FOLDER,
  message: 'Cannot write to folder',
}
const noFolder = { code: DownloadErrorType.DOWNLOAD_NO_DEFAULT_FOLDER, message: 'No folder selected' }

/** The user may be away: when the folder is back before he answers, the downloads go on. */
async function askForFolder(missing: string, session: Session): Promise<string> {
  const answer = new AbortController()
  const signal = AbortSignal.any([session.signal, answer.signal])
  try {
    return await Promise.race([comesBack(missing, signal), chooseFolder(missing)])
  } finally {
    answer.abort()
  }
}

async function comesBack(folder: string, signal: AbortSignal): Promise<string> {
  do await new Promise((resolve) => setTimeout(resolve, LOOK))
  while (!signal.aborted && !(await DiskService.getInstance().hasReturned(folder)))
  return folder
}

async function chooseFolder(missing: string): Promise<string> {
  const disks = DiskService.getInstance()
  await tell('PREFS_STORAGE_DEFAULT_FOLDER_NOT_FOUND')
  if (disks.exists(missing)) return missing
  const chosen = await disks.openFolderSelectionDialog()
  if (!chosen) return decline(noFolder)
  return disks.canWrite(chosen) ? chosen : decline(notWritable)
}

async function decline(reason: typeof notWritable | typeof noFolder): Promise<never> {
  void tell(reason === noFolder ? 'FOLDER_AWAITED' : 'PREFS_STORAGE_NO_WRITE_PERMISSIONS', reason.code)
  throw new DownloadError(reason)
}

function tell(text: TextKey, errorType?: DownloadErrorType): Promise<void> {
  return MessageOverlayService.getInstance().alert({ content: i18n.t(text), html: true, errorType })
}
