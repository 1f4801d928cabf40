/** The folder into which films go until the user chooses another. */
import { callShellSync, RemoteService } from '@/renderer/business/remote/RemoteService'
import { log } from '@/renderer/utils/log'

const FOLDER_PATH = 'wnx'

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
  } catch (error) {
    log.error(`The download folder ${path} could not be created: `, error)
  }
}
