/** What the module of the user's titles offers, by concern. Ids are those of the state's videos, not the platform's. */
import type {
  ContentFilterType,
  ContentSortType,
  DigitalCopyBackupStatus,
  OfflineStatus,
  REQUESTED_QUALITY,
} from '@/constants'
import type { DownloadProgress } from '@/renderer/business/download/DownloadProgressListener'
import type { ArticleItem } from '@/renderer/business/servicePlatform/vod/platform-items'
import type { User } from '@/renderer/model/authentication/User'
import type { Category } from '@/renderer/model/contents/Category'
import type { Image } from '@/renderer/model/contents/Content'
import type { AnyContent, ContentStore } from '@/renderer/model/contents/ContentStore'
import type { Pack } from '@/renderer/model/contents/Pack'
import type { Earlier } from '@/renderer/model/contents/replaced-downloads'
import type { Season } from '@/renderer/model/contents/Season'
import type { Serie } from '@/renderer/model/contents/Serie'
import type { PlaybackParameters, Video } from '@/renderer/model/contents/Video'

export type ContentsState = ContentStore

/** A content with metadata of its own on the platform. */
export type DetailedContent = Video | Season | Pack

type Change<Values> = { id: string } & Values

interface FetchActions {
  reset(): void
  /** Reads the library: the titles stored on this machine and, unless `offline`, those of the platform. */
  fetchCategories(payload: { offline: boolean }): void
  fetchLocalVideos(): void
  /** Joins the platform's titles with the state's, once `after` has settled. */
  fetchVYK(payload?: { offline?: boolean; after?: Promise<unknown> }): void
  /** Does nothing for a content that has its metadata. */
  getContentMetadata(payload: { content: DetailedContent; isAskedFor?: boolean }): void
  getContentsMetadata(payload: { contents: DetailedContent[] }): void
  getSeasonMetadata(payload: { season: Season; isAskedFor?: boolean }): void
  /** Reads a title's stored image into the state, once the title is shown. */
  readImage(payload: { content: AnyContent; image: Image }): void
}

/** Keep a collection's own record and images as long as a video of it is on this machine. */
export interface CollectionActions {
  downloadPackData(payload: { pack?: Pack; keepExisting?: boolean }): void
  removePackData(payload: { pack?: Pack }): void
  downloadSeasonData(payload: { season?: Season }): void
  removeSeasonData(payload: { season?: Season }): void
  downloadSerieData(payload: { serie?: Serie; keepExisting?: boolean }): void
  removeSerieData(payload: { serie?: Serie }): void
}

interface DownloadActions {
  /** With `earlier`, replaces the downloads that the videos already have. */
  download(payload: {
    video?: Video
    videos?: Video[]
    permanent?: boolean
    quality?: REQUESTED_QUALITY
    earlier?: Earlier
  }): void
  /** Starts queued downloads, as many as may run at the same time. */
  updateDownloadQueue(): void
  /** Removes the film, and with it a download that was to replace it. */
  remove(payload: { video: Video }): void
  /** Removes a download that was to replace a film: the film stays. */
  giveUpReplacement(payload: { video: Video }): void
  removeVideos(payload: { videos: Video[] }): void
  removeAndDownload(payload: { video: Video }): void
  /** Removes the video's earlier downloads that are not needed any more. */
  removeReplaced(payload: { id: string }): void
  chooseQualityFor(payload: { videos: Video[] }): void
  resetChoosingQuality(): void
  downloadQuality(payload: { videos: Video[]; quality: REQUESTED_QUALITY; earlier?: Earlier }): void
  setDownloadQuality(payload: { videos: Video[]; quality: REQUESTED_QUALITY }): void
  setRequestedQuality(payload: { videos: Video[]; quality: REQUESTED_QUALITY }): void

  /** In bytes, over all households. */
  getAllDownloadedVideoSize(): number
}

interface PauseActions {
  pause(payload: { video: Video }): void
  /** With `flagForResume`, `resumeFlagged` resumes them. */
  pauseAll(payload?: { flagForResume?: boolean }): void
  /** What can't go on now waits in the queue; what the engine has lost, or does not know yet, begins anew. */
  resume(payload: { video: Video }): void
  /** Fetches what a finished film lacks. Without a network, or without the film's disk, all stays as it is. */
  complete(payload: { video: Video }): void
  /** The engine has ended the download, for the reason in `details`. */
  interrupted(payload: { id: string; details?: string; httpStatus?: number }): void
  resumeFlagged(): void
  resumeAll(): void
}

interface LicenceActions {
  turnInDigitalCopy(video: Video): void
  getLicense(payload: { video: Video; permanent?: boolean }): void
  /** `isRefused`: the decryption module does not accept the current licence. */
  renewLicense(payload: { video: Video; isRefused?: boolean }): void
  checkLicenceExpiration(payload: { videos: Video[] }): void
  /** After an update of the decryption module; does nothing when all licences are renewed. */
  renewAllPersistentLicenses(): void
  videoExpired(payload: { id: string }): void
  ticketExpired(payload: { id: string }): void
}

export interface PlaybackActions {
  setPlaybackDuration(payload: Change<{ duration: number }>): void
  setCurrentPlaybackPosition(payload: Change<{ position: number }>): void
  setHasBeenPlayed(payload: Change<{ hasBeenPlayed: boolean }>): void
  setNormalDisplayMode(payload: Change<{ normalDisplayMode: boolean }>): void
  setSubtitlesIndex(payload: SubtitleChange<'subtitlesCurrentIndex'>): void
  setSubtitlesFontColor(payload: SubtitleChange<'subtitlesCurrentFontColor'>): void
  setSubtitlesFontName(payload: SubtitleChange<'subtitlesCurrentFontName'>): void
  setSubtitlesFontSize(payload: SubtitleChange<'subtitlesCurrentFontSize'>): void
  setSubtitlesBackgroundColor(payload: SubtitleChange<'subtitlesCurrentBackgroundColor'>): void
  /** Back to the player's own style. */
  setSubtitlesDefaultStyle(payload: { id: string }): void
  setAudioSettings(payload: Change<Pick<PlaybackParameters, 'audioSettings'>>): void
}

type SubtitleChange<Field extends keyof PlaybackParameters> = Change<{
  [Name in Field]: PlaybackParameters[Name]
}>

interface FolderActions {
  /** The folder in which the download's own folder now lies. */
  updateDownloadFolderPath(payload: { video: Video; folder: string }): void
  moveVideo(payload: { video: Video; folder: string }): void
}

interface BackupActions {
  backupVideos(videos: Video[]): void
  moveAndBackupVideos(video: Video): void
  updateVideoBackupStatus(payload: Change<{ status: DigitalCopyBackupStatus }>): void
}

interface LibraryMutations {
  setIsFetching(value: boolean): void
  setIsCheckingLicence(value: boolean): void
  setIsReading(value: boolean): void
  setIsListed(value: boolean): void
  /** Takes the lists of another store, which the caller must not use afterwards. */
  setAllContents(contents: ContentStore): void
  /** By position: what lies past the end of the other store's lists stays. */
  mergeContents(contents: ContentStore): void
  addVideo(video: Video): void
  removeVideo(video: Video): void
  addSeason(season: Season): void
  setVideos(videos: Video[]): void
  setSeasons(seasons: Season[]): void
  setSeries(series: Serie[]): void
  setPacks(packs: Pack[]): void
  setCategories(categories: Category[]): void
  setDetailedInfo(payload: { content: DetailedContent; info: object }): void
  setEpisodesMetadata(payload: { content: Season; episodes?: ArticleItem[] }): void
  /** A missing or empty image changes nothing. */
  setContentCoverData(
    payload: Change<{ contentType: AnyContent['type']; cover?: string; banner?: string }>,
  ): void
  setImage(payload: { content: AnyContent; image: Image; data: string }): void
}

interface VideoMutations {
  setVideoExpired(id: string): void
  setTicketExpired(id: string): void
  /** Sets `ticketExpired` by each ticket's date, since the system's clock may have been wrong before. */
  checkTickets(): void
  /** As if it had never been downloaded. */
  initDownloadData(id: string): void
  initOfflineData(id: string): void
  initPlaybackParameters(id: string): void
  setPlaySessionId(payload: Change<{ playSessionId: string }>): void
  setDownloadDate(payload: Change<{ date: number }>): void
  setDownloadQuality(payload: Change<{ quality: REQUESTED_QUALITY }>): void
  setRequestedQuality(payload: Change<{ quality: REQUESTED_QUALITY }>): void
  setCategoryId(payload: Change<{ category: string }>): void
  setOfflineVideoStored(payload: Change<{ storedVideo: { coverData?: string; bannerData?: string } }>): void
  setResumeFlag(payload: Change<{ resume: boolean }>): void
  setChooseQualityFlag(payload: Change<{ chooseQuality: boolean }>): void
}

interface OfflineMutations {
  /** Queues a new download in place of the video's current one. */
  replaceDownload(payload: Change<{ earlier?: Earlier }>): void
  restoreKeptFilm(id: string): void
  /** Marks the kept film for removal. */
  giveUpKeptFilm(id: string): void
  /** The play session of the kept film was released; the film itself stays. */
  forgetKeptPlaySession(id: string): void
  /** To be called when an earlier download has been removed. */
  forgetReplaced(payload: Change<{ downloadId: string }>): void
  setOfflineDigitalCopy(payload: Change<{ isDigitalCopy: boolean }>): void
  /** Written once, until the download's data are reset. */
  setOfflineSessionId(payload: Change<{ sessionId: string }>): void
  setOfflineStatus(payload: Change<{ status: OfflineStatus }>): void
  setBackupStatus(payload: Change<{ status: DigitalCopyBackupStatus }>): void
  setVideosBackupStatus(payload: { videos: string[]; status: DigitalCopyBackupStatus }): void
  setOfflineProgress(payload: Change<{ progress: DownloadProgress }>): void
  setLicenseData(payload: Change<{ sessionId: string; expirationDate: number }>): void
  setLicenceEnded(id: string): void
  setManifestInfo(payload: Change<{ manifestUrl: string }>): void
  setMediaId(payload: Change<{ mediaId: string }>): void
}

/** Each playback action but the default style has its mutation. */
interface PlaybackMutations extends Omit<PlaybackActions, 'setSubtitlesDefaultStyle'> {
  setIsPlaying(payload: Change<{ isPlaying: boolean }>): void
}

type InCategory<Result> = (id: string, sortType?: ContentSortType, filterType?: ContentFilterType) => Result

interface LibraryGetters {
  isFetching: boolean
  isCheckingLicense: boolean
  isReading: boolean
  isListed: boolean
  categories: Category[]
  getCategoryFromId: (id: string) => Category | undefined
  getHighlightsFromCategory: InCategory<AnyContent[]>
  getContentsFromCategory: InCategory<AnyContent[]>
  getUserContentsFromCategory: (
    id: string,
    user: User | undefined,
    sortType?: ContentSortType,
    filterType?: ContentFilterType,
  ) => AnyContent[]
  /** What is on this machine, of all households. */
  getOfflineContentsFromCategory: InCategory<AnyContent[]>

  /** The user's own videos that he may still watch; none without access to the platform. */
  getAllVideos: (user: User | undefined, offline: boolean) => Video[]
  getAllSeries: (user: User | undefined, offline: boolean) => Serie[]
  /** His videos with seasons in place of their episodes, and his packs. */
  getAllContents: (user: User | undefined, offline: boolean, sortType?: ContentSortType) => AnyContent[]
}

interface LookupGetters {
  getEpisodes: Video[]
  getVideoFromId: (id: string) => Video | undefined
  getVideoFromVideoId: (videoId: string) => Video | undefined
  getSeasonFromId: (id: string) => Season | undefined
  getVideosForSeason: (id: string) => Video[]
  getSerieFromId: (id: string) => Serie | undefined
  getSerieForSeason: (seasonId: string) => Serie | undefined
  getSeasonsFromSerie: (serieId: string) => Season[]
  getDefaultSeasonFromSerie: (serieId: string) => Season | undefined
  getOrderedEpisodesFromSeason: (seasonId: string) => Video[]
  getOrderedVideosForSerie: (serieId: string) => Video[]
  getOrderedEpisodesNumber: (serieId: string) => number
  getDownloadedVideosForSerie: (serieId: string) => Video[]
  getDownloadedVideosForSeason: (seasonId: string) => Video[]
  getDownloadingVideosForSeason: (seasonId: string) => Video[]
  getPackFromId: (id: string) => Pack | undefined
  getVideosForPack: (packId: string) => Video[]
  getDownloadedVideosForPack: (packId: string) => Video[]
}

interface DownloadGetters {
  /** What is on this machine or on its way to it, of all households. */
  getOfflineVideos: Video[]
  getOfflineContents: AnyContent[]
  getOfflineVideoFromId: (id: string) => Video | undefined
  findOfflineVideoFromVideoId: (videoId: string) => Video | undefined
  getDigitalCopies: Video[]
  /** Another household's copy of the same order. */
  getDigitalCopyForVideo: (currentUser: User | undefined, video: Video) => Video | undefined
  getDownloadingVideos: Video[]
  getResumableOfflineVideos: Video[]
  getDownloadStartedVideos: Video[]
  getCreatingOrCreatedVideos: Video[]
  /** First the running ones, then the queued ones. */
  getPausableVideos: Video[]
  /** In the order in which they start. */
  getQueuedVideos: Video[]
  getChoosingQualityVideos: Video[]
  getBackupVideos: Video[]
  getPendingBackupVideos: Video[]
  getFinishedBackupVideos: Video[]
  getFinishedBackupVideosLength: number
  getDoneBackupVideosLength: number
}

export interface ContentsMembers {
  actions: FetchActions &
    CollectionActions &
    DownloadActions &
    PauseActions &
    LicenceActions &
    PlaybackActions &
    FolderActions &
    BackupActions
  mutations: LibraryMutations & VideoMutations & OfflineMutations & PlaybackMutations
  getters: LibraryGetters & LookupGetters & DownloadGetters
}
