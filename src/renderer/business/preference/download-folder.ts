/** The folder into which films go until the user chooses another. */
import { callShellSync, RemoteService } from '@/renderer/business/remote/RemoteService'
import { DiskService } from '@/renderer/utils/DiskService'
import { log } from '@/renderer/utils/log'

const FOLDER_PATH = 'wnx'

/** On which the folder was made. */
let disk: Promise<string | undefined> | undefined

export function defaultDownloadFolder(videos = videosFolder()): string {
  const separator = RemoteService.system === 'win32' ? '\\' : '/'
  return videos.endsWith(separator) ? videos + FOLDER_PATH : videos + separator + FOLDER_PATH
}

/** The system's folder for videos or, where that has none, the application's own. */
export function videosFolder(): string {
  try {
    return callShellSync('app.path', 'videos') ?? ''
  } catch (error) {
    log.warn('The system has no folder for videos: ', error)
    const folder = callShellSync('app.path', 'userData') ?? ''
    callShellSync('app.setVideosPath', folder)
    return folder
  }
}

/** A failure does not stop the start: the user is asked for another folder before a download. */
export function createDownloadFolder(path: string): void {
  try {
    callShellSync('disk.createFolder', path)
    disk = diskOf(path)
  } catch (error) {
    log.error(`The download folder ${path} could not be created: `, error)
  }
}

/**
 * Makes the folder again that the user has deleted while the application runs. Makes nothing above it, and nothing where
 * only the mount point of its disk is left.
 */
export async function restoreDownloadFolder(): Promise<void> {
  const disks = DiskService.getInstance()
  const videos = videosFolder()
  const folder = defaultDownloadFolder(videos)
  if ((await disks.hasReturned(folder)) || !(await disks.hasReturned(videos))) return
  const known = await disk
  if (known && known === (await diskOf(videos))) createDownloadFolder(folder)
}

/** Where it is mounted, or linked to. The size tells it from its empty mount point behind such a link. */
async function diskOf(path: string): Promise<string | undefined> {
  const usage = await DiskService.getInstance()
    .usage(path)
    .catch(() => undefined)
  return usage && `${usage.diskPath} ${usage.size}`
}
