import { OfflineStatus } from '@/constants'
import { codes } from '@/harbex/api/downloads/codes'
import { widevinePsshOf } from '@/harbex/api/HarbexFrontEnd'
import type { ManifestObject } from '@/harbex/parser/records'
import type { DownloadInfo } from '@/harbex/storage/records'
import { i18n } from '@/i18n'
import { findPlayableTracks } from '@/lib/playable-tracks'
import type { DownloadStorage } from '@/renderer/business/contentStorage/DownloadStorage'
import { videoOfRecord, type VideoRecord } from '@/renderer/business/contentStorage/video-record'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import type { PlayableInfo, WidevineData } from '@/renderer/business/servicePlatform/vod/Playback'
import { Events } from '@/renderer/events'
import type { User } from '@/renderer/model/authentication/User'
import type { Image, Images } from '@/renderer/model/contents/Content'
import type { Video } from '@/renderer/model/contents/Video'
import { bus } from '@/renderer/utils/bus'
import { DiskService } from '@/renderer/utils/DiskService'
import { whileWanted } from '@/renderer/utils/given-up'
import { log } from '@/renderer/utils/log'
import { ask } from '../dialogs'
import { createDownload } from './creation'
import {
  DownloadProgressListener,
  type DownloadProgress,
  type StatusChange,
} from './DownloadProgressListener'
import { engineDownloads, type EngineDownloads } from './engine'
import { engineCode, reported } from './failures'
import {
  obtainLicence,
  playingInfo,
  readLicenceEnd,
  type Licence,
  type LicenceOptions,
  type OfflinePlayingInfo,
} from './licences'
import { PowerSaveBlockerService } from './PowerSaveBlockerService'
import { computeProgression, computeProgressionById } from './progress'
import { estimatedSize, qualityCaps, selectRepresentations, type ChosenIds } from './representations'

export interface StartOptions {
  /** Aborts the start. */
  signal: AbortSignal
  downloadFolder?: string
  permanent?: boolean
  /** Removes the film that this download replaces, when the disk has no room for both. */
  giveWay?(): Promise<void>
}

/** The window's state, as far as downloads change it. The changes do nothing for a video that it does not hold. */
export interface DownloadState {
  /** The state's current object: a refresh may have replaced the one that a caller holds. */
  findVideo(id: string): Video | undefined
  setOfflineVideoStored(change: { id: string; storedVideo: Images }): void
  /** `sessionId` is the download's id in the engine. */
  setOfflineSessionId(change: { id: string; sessionId: string }): void
  setOfflineStatus(change: { id: string; status: OfflineStatus }): void
  setOfflineProgress(change: { id: string; progress: DownloadProgress }): void
}

/**
 * Drives the downloads of the window's videos; nobody else calls the download engine. Each change is made in the state
 * first, then written once into the video's record.
 */
export class DownloadService {
  private static readonly instance: DownloadService = new DownloadService()

  static getInstance(): DownloadService {
    return DownloadService.instance
  }

  private engine?: EngineDownloads
  private stores?: { records: DownloadStorage; state: DownloadState }
  /** By the engine's id of the download. */
  private readonly listeners = new Map<string, DownloadProgressListener>()

  constructor() {
    if (DownloadService.instance) {
      throw new Error('The DownloadService is a singleton class and cannot be created!')
    }
  }

  setDownloadStorage(records: DownloadStorage, state: DownloadState): void {
    this.stores = { records, state }
  }

  /** Changes the status in the state and in the video's record, then tells the window if it is new. */
  async setOfflineStatus({ id, status, details }: StatusChange): Promise<void> {
    const video = this.state.findVideo(id)
    if (!video) return
    const isNew = video.offline.status !== status
    this.state.setOfflineStatus({ id, status })
    try {
      await this.updateOfflineVideoDownloadInfo(video)
    } finally {
      // Also when the record can't be written: on a full disk the user must learn why his download has ended.
      if (isNew) bus.$emit(Events.OFFLINE_STATUS, { id, status, details })
    }
  }

  async setDownloadProgress(id: string, progress: DownloadProgress): Promise<void> {
    const video = this.state.findVideo(id)
    if (!video?.hasRecord) return
    this.state.setOfflineProgress({ id, progress })
    await this.updateOfflineVideoDownloadInfo(video)
  }

  /**
   * Downloads a video into a folder of its own in `downloadFolder`, with its licence. When `signal` aborts the start,
   * the files are removed and the video's record stays.
   */
  async downloadStart(
    video: Video,
    { url = '', protectionData }: PlayableInfo,
    { signal, downloadFolder, permanent = false, giveWay }: StartOptions,
  ): Promise<void> {
    log.info('[DownloadService] download')
    if (this.own(video).isStarted) return
    const { id } = video
    let created = ''
    const next = <Result>(step: Promise<Result>) => whileWanted(signal, step)
    try {
      await reported('start', video, async () => {
        const storedVideo = await next(this.records.saveOfflineVideo(this.own(video)))
        this.state.setOfflineVideoStored({ id, storedVideo })

        const manifest = await createDownload(this.downloads, video, url, { signal, downloadFolder })
        created = manifest.id
        signal.throwIfAborted()
        this.state.setOfflineSessionId({ id, sessionId: created })
        await next(this.setOfflineStatus({ id, status: OfflineStatus.Created }))
        const chosen = await next(this.selectRepresentations(manifest, this.own(video)))
        const pssh = widevinePsshOf(manifest, chosen.video)
        await this.getLicense(video, protectionData, { permanent, pssh, signal })

        if (!(await next(this.checkFreeSpace(manifest, chosen, downloadFolder)))) {
          const size = estimatedSize(manifest, chosen)
          const canGiveWay = this.makesRoom(video, size, downloadFolder).catch(() => false)
          if (giveWay && (await next(canGiveWay))) await giveWay()
          else warnOfSpace()
        }
        await this.downloads.start(created, { ...chosen }, downloadFolder)
        signal.throwIfAborted()
        // From now on the record names a download that can go on when its user is back.
        created = ''
        await next(this.setOfflineStatus({ id, status: OfflineStatus.Started }))
        await this.subscribeDownloadProgress(video)
      })
    } catch (failure) {
      if (created && signal.aborted) await this.downloads.remove(created)
      throw failure
    }
  }

  /** Keeps the files. A video that is still queued only gets the status. */
  downloadPause(video: Video): Promise<void> {
    log.info('[DownloadService] downloadPause')
    return reported('pause', video, async () => {
      const downloadId = this.own(video).offline.id
      if (downloadId) await this.stop(video, downloadId).catch(unless(codes.ERRORS.STOPPED))
      await this.setOfflineStatus({ id: video.id, status: OfflineStatus.Stopped })
    })
  }

  /** Downloads what is missing, in the folder and the quality of the start. */
  downloadResume(video: Video): Promise<void> {
    log.info('[DownloadService] downloadResume')
    return reported('resume', video, async () => {
      const downloadId = this.own(video).offline.id
      if (downloadId) {
        await this.downloads.resume(downloadId).catch(unless(codes.ERRORS.RESUMED))
        await this.subscribeDownloadProgress(video)
      }
      await this.setOfflineStatus({ id: video.id, status: OfflineStatus.Started })
    })
  }

  /** Whether the engine still knows what was chosen of the film. */
  async canResume(video: Video): Promise<boolean> {
    const info = await this.downloads.info(this.own(video).offline.id).catch(() => undefined)
    return info?.manifest.totalFiles !== undefined
  }

  /** Removes all files, the licences and the record. The caller resets the video itself. */
  remove(video: Video): Promise<void> {
    return reported('remove', video, async () => {
      const { id, replaced } = this.own(video).offline
      const removed = this.setOfflineStatus({ id: video.id, status: OfflineStatus.Removed })
      // A full disk can refuse the record, but must not stop the removal, which makes room.
      await removed.catch((error: unknown) => log.error(error))
      for (const download of [{ id }, ...replaced]) await this.removeFiles(download.id)
      await this.records.removeOfflineVideo(video)
    })
  }

  /** Removes the files and the licence of an earlier download, if they still exist. */
  removeReplaced(video: Video, downloadId: string): Promise<void> {
    return reported('remove', video, () => this.removeFiles(downloadId))
  }

  /**
   * Removes earlier downloads of a film that no record names. The browser can lose its database, and then nobody knows
   * them any more: call it only when the film is whole once more.
   */
  async removeForgotten({ videoId }: Video): Promise<void> {
    // In this order: a download is recorded before the engine lists it.
    const known = await this.downloads.getList()
    const named = await this.records.getDownloadIds()
    const ofFilm = known.filter((id) => id.slice(0, id.lastIndexOf('_')) === videoId)
    for (const id of ofFilm) if (named && !named.has(id)) await this.removeFiles(id)
  }

  /** Stops every download that still runs in the engine. */
  async standStill(): Promise<void> {
    if (!this.engine) return
    this.listeners.clear()
    await this.downloads.stopAll().catch(unless(codes.ERRORS.STOPPED))
    PowerSaveBlockerService.getInstance().release()
  }

  private async removeFiles(downloadId: string): Promise<void> {
    if (downloadId) await this.downloads.remove(downloadId)
    this.listeners.delete(downloadId)
  }

  private async stop(video: Video, downloadId: string): Promise<void> {
    await this.unsubscribeDownloadProgress(video)
    this.listeners.delete(downloadId)
    await this.downloads.stop(downloadId)
    const info = await this.downloads.info(downloadId, true)
    if (!info) return
    const progress = {
      downloadProgress: computeProgression(info) ?? this.own(video).downloadProgress,
      downloadProgressById: computeProgressionById(info),
    }
    // The record gets it with the status.
    this.state.setOfflineProgress({ id: video.id, progress })
  }

  /** Does nothing for a download that is followed already. */
  async subscribeDownloadProgress(video: Video): Promise<void> {
    const downloadId = this.own(video).offline.id
    if (!downloadId || this.listeners.has(downloadId)) return
    const listener = new DownloadProgressListener(
      this.downloads,
      this,
      () => (this.own(video).offline.id === downloadId ? this.own(video) : undefined),
      () => this.listeners.delete(downloadId),
    )
    this.listeners.set(downloadId, listener)
    try {
      await listener.subscribeDownloadProgress(downloadId)
    } catch (error) {
      // Otherwise a retry would look like a duplicate subscription.
      this.listeners.delete(downloadId)
      throw error
    }
  }

  async unsubscribeDownloadProgress(video: Video): Promise<void> {
    const downloadId = this.own(video).offline.id
    await this.listeners.get(downloadId)?.unsubscribeDownloadProgress(downloadId)
  }

  async selectRepresentations(manifest: ManifestObject, { downloadQuality }: Video): Promise<ChosenIds> {
    const { DOWNLOAD, VIDEO } = RemoteService.config ?? {}
    const direction = VIDEO?.QUALITY === 'lowest' ? 'lowest' : 'highest'
    const tracks = await findPlayableTracks(manifest)
    return selectRepresentations(tracks, qualityCaps(DOWNLOAD)[downloadQuality], direction)
  }

  /** True also when the free space or the size is unknown. */
  async checkFreeSpace(manifest: ManifestObject, chosen: ChosenIds, path?: string): Promise<boolean> {
    if (!path) return true
    try {
      const { free } = await DiskService.getInstance().usage(path)
      return !(estimatedSize(manifest, chosen) > free)
    } catch (error) {
      log.warn('The free space is not known: ', error)
      return true
    }
  }

  /** Whether removing the earlier film would make enough room. False while the user is watching it. */
  private async makesRoom(video: Video, size: number, path = ''): Promise<boolean> {
    const { keptFilm, playParameters } = this.own(video)
    if (!keptFilm || playParameters.isPlaying) return false
    const earlier = await this.downloads.getFolderInfo(keptFilm.id)
    const disks = DiskService.getInstance()
    const [here, there] = await Promise.all([disks.usage(path), disks.usage(earlier.folder)])
    return here.diskPath === there.diskPath && here.free + earlier.size >= size
  }

  /** Does nothing for a title without protection data: it needs no licence. */
  async getLicense(video: Video, protection?: WidevineData, options: LicenceOptions = {}): Promise<void> {
    log.info('[DownloadService] getLicense for ', this.own(video).offline.id)
    if (!protection) return log.info('No license information provided')
    await reported('getLicense', video, async () => {
      const licence = await obtainLicence(this.downloads, this.own(video), protection, options)
      this.own(video).offline.isDigitalCopy = options.permanent ?? false
      await this.storeLicence(video, licence)
    })
  }

  /** Records when the stored licence ends. */
  updateLicenseInfo(video: Video): Promise<void> {
    return reported('updateLicenseInfo', video, async () => {
      const licence = await readLicenceEnd(this.own(video))
      if (licence) await this.storeLicence(video, licence)
    })
  }

  /** Also when the household has left meanwhile: the film plays with this licence when it is back. */
  private async storeLicence(video: Video, { sessionId, expirationDate }: Licence): Promise<void> {
    const licence = { licenseSessionId: sessionId, licenseExpirationDate: expirationDate }
    Object.assign(this.own(video).offline, licence)
    await this.updateOfflineVideoDownloadInfo(video)
  }

  /** The film's files stay, but can't be played any more. */
  async removeLicense(video: Video): Promise<void> {
    await reported('removeLicense', video, () => this.downloads.removePersistent(this.own(video).offline.id))
  }

  getOfflinePlayingInfo(video: Video): Promise<OfflinePlayingInfo> {
    log.info('[DownloadService] getOfflinePlayingInfo')
    return reported('play', video, () => playingInfo(this.downloads, this.own(video).film.id))
  }

  /** Whether the files of the film that plays are as they came. */
  async isIntact(video: Video): Promise<boolean> {
    return this.downloads.isIntact(this.own(video).film.id).catch(() => false)
  }

  /** For a download that the user has moved himself: `folder` is the parent of the download's own folder. */
  updateDownloadFolderPath(video: Video, folder: string): Promise<void> {
    return reported('updateFolder', video, () =>
      this.downloads.updateDownloadFolder(this.own(video).film.id, folder),
    )
  }

  /** Moves the download's files into `folder`; when that fails, they stay where they are. */
  moveDownloadFolder(video: Video, folder: string): Promise<void> {
    return reported('move', video, () =>
      this.downloads.moveDownloadFolder(this.own(video).offline.id, folder),
    )
  }

  /** All that the engine knows of the download. */
  getVideoOfflineProperties(video: Video): Promise<DownloadInfo | undefined> {
    return this.downloads.info(this.own(video).offline.id, true)
  }

  /** The download's own folder; an empty text when the engine can't tell. */
  async getVideoFolder(video: Video): Promise<string> {
    const info = await this.downloads.getFolderInfo(this.own(video).offline.id).catch(() => undefined)
    return info?.folder ?? ''
  }

  /** In bytes; 0 when it can't be measured. */
  async getSizeOfVideo(downloadId: string): Promise<number> {
    const info = await this.downloads.getFolderInfo(downloadId).catch(() => undefined)
    return info?.size ?? 0
  }

  /** In bytes, for all households, with the earlier downloads that are not removed yet. */
  async getSizeOfAllVideos(): Promise<number> {
    const records = await reported('readAll', undefined, () => this.records.getAllDownloadedVideos())
    const ids = records.flatMap(({ offline }) =>
      [offline, ...(offline?.replaced ?? [])].flatMap((each) => each?.id || []),
    )
    const sizes = await Promise.all(ids.map((id) => this.getSizeOfVideo(id)))
    return sizes.reduce((sum, size) => sum + size, 0)
  }

  /** The digital copies of every household. */
  getLocalDigitalCopy(): Promise<Video[]> {
    return reported('readCopies', undefined, () => this.records.getDigitalCopies())
  }

  getDownloadedVideos({ householdId }: User): Promise<Video[]> {
    return reported('readOwn', undefined, async () =>
      (await this.records.getDownloadedVideos(householdId)).map(videoOfRecord),
    )
  }

  getVideos(criteria: (video: VideoRecord) => boolean): Promise<VideoRecord[]> {
    return this.records.getVideos(criteria)
  }

  /** An empty text when the image is not stored. */
  getImage(id: string, image: Image): Promise<string> {
    return this.records.getImage(id, image)
  }

  withoutImages(videos: Video[]): Promise<Video[]> {
    return this.records.withoutImages(videos)
  }

  replaceOfflineVideo(video: Video, newVideo: Video): Promise<VideoRecord & Images> {
    return this.records.replaceOfflineVideo(video, newVideo)
  }

  /** Stores the given object, which need not be in the state yet. */
  updateOfflineVideo(video: Video, reloadImages = false): Promise<VideoRecord & Images> {
    return this.records.updateOfflineVideo(video, reloadImages)
  }

  updateOfflineVideoPlayParameters(video: Video): Promise<VideoRecord> {
    return this.records.updateOfflineVideoPlayParameters(this.own(video))
  }

  /** Writes nothing once the download is removed: that would bring the record back. */
  async updateOfflineVideoDownloadInfo(video: Video): Promise<void> {
    const own = this.own(video)
    if (own.offline.status !== OfflineStatus.Unknown) await this.records.updateOfflineVideoDownloadInfo(own)
  }

  private get downloads(): EngineDownloads {
    return (this.engine ??= engineDownloads())
  }

  private get records(): DownloadStorage {
    return this.opened.records
  }

  private get state(): DownloadState {
    return this.opened.state
  }

  private get opened() {
    if (!this.stores) throw new Error('There is no store for the downloaded videos yet')
    return this.stores
  }

  private own(video: Video): Video {
    return this.state.findVideo(video.id) ?? video
  }
}

/** Only warns: the download starts all the same, and the user can make room meanwhile. */
function warnOfSpace(): void {
  ask({
    title: i18n.t('WARNING'),
    content: i18n.t('NOT_ENOUGH_SPACE_ALERT'),
    button: { label: i18n.t('OK') },
  })
}

/** Ignores the failure `code`, by which the engine says that the download is already stopped, or already running. */
function unless(code: number) {
  return (failure: unknown): void => {
    if (engineCode(failure) !== code) throw failure
  }
}
