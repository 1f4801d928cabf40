import {
  DigitalCopyBackupStatus,
  DisplayMode,
  OfflineStatus,
  QUALITY,
  REQUESTED_QUALITY,
  ResumingMode,
  VideoType,
} from '@/constants'
import type { OwnFields } from '@/renderer/utils/fields'
import { Content } from './Content'
import {
  isPlayable,
  newOfflineData,
  type DownloadData,
  type DownloadTerms,
  type OfflineData,
  type ReplacedDownload,
} from './offline-data'

/** Where and how the user watched a video. What he never chose for it follows his general preferences. */
export interface PlaybackParameters {
  /** Seconds, as the duration. */
  currentPlaybackPosition: number
  playbackDuration: number
  normalDisplayMode: DisplayMode
  audioSettings: { lang?: string }
  subtitlesCurrentFontName?: string
  subtitlesCurrentFontSize?: string
  subtitlesCurrentFontColor?: string
  subtitlesCurrentBackgroundColor?: string
  /** Place of the chosen text track in the player's list; -1 when subtitles were switched off. */
  subtitlesCurrentIndex?: number
  resumingMode: ResumingMode
  hasBeenPlayed: boolean
  isPlaying: boolean
}

const notDownloaded = new Set<OfflineStatus>([
  OfflineStatus.Unknown,
  OfflineStatus.Removed,
  OfflineStatus.Error,
])
const paused = new Set<OfflineStatus>([OfflineStatus.Stopped, OfflineStatus.Broken, OfflineStatus.Error])
const backedUp = new Set<DigitalCopyBackupStatus>([
  DigitalCopyBackupStatus.Turning,
  DigitalCopyBackupStatus.Downloading,
  DigitalCopyBackupStatus.Done,
])

/** A film or an episode. */
export class Video extends Content implements DownloadTerms {
  static readonly TYPE = 'VIDEO'

  videoType: VideoType | '' = ''
  episodeNumber = 0
  /** The ticket's play identifier, by which a digital copy is recognised in another household. */
  playId: string
  /** The platform's identifier of the video, shared by every ticket for it. */
  videoId: string
  /** Last instant at which playback may start, in milliseconds since the epoch; 0 when the ticket sets none. */
  maxWatchingDate = 0
  /** The play session of the download, to be released when the download is removed. */
  playSessionId = ''
  audioLanguages: string[] = []
  subtitleLanguages: string[] = []
  /** When the download was first queued, in milliseconds since the epoch; 0 when it never was. */
  downloadDate = 0
  /** The licence has expired. */
  expired = false
  /** The ticket's watching window has ended. */
  ticketExpired = false
  /** The download is to be resumed as soon as possible. */
  resumeFlag = false
  chooseQualityFlag = false
  availableQuality: QUALITY = QUALITY.SD
  downloadQuality: REQUESTED_QUALITY = REQUESTED_QUALITY.MEDIUM
  /** Chosen in the digital copy backup. */
  requestedQuality: REQUESTED_QUALITY = REQUESTED_QUALITY.MEDIUM
  /**
   * Set for another household's digital copy, which this user may only watch. `meanwhile`: that household is replacing
   * it by a newer download, so that no order of this user can take it over.
   */
  lent?: 'freely' | 'meanwhile'
  offline: OfflineData = newOfflineData()
  playParameters: PlaybackParameters = newPlaybackParameters()

  constructor(id: string, title?: string, coverUrl?: string, playId?: string, videoId?: string) {
    super(id, title, coverUrl)
    this.playId = playId ?? ''
    this.videoId = videoId ?? ''
  }

  initOfflineData(): void {
    this.offline = newOfflineData()
  }

  initPlaybackParameters(): void {
    this.playParameters = newPlaybackParameters()
  }

  /** Takes over the download of another video. Both videos share `offline` and `playParameters` from now on. */
  copyOfflineParameters(other: Video): void {
    takeOver(this, other, ['machine', 'download'])
  }

  /** Takes what describes the title; identifiers, images, ticket and qualities stay. */
  copyMetadata(other: Video): void {
    takeOver(this, other, ['title'])
    this.downloadDate = other.downloadDate
  }

  /** Milliseconds during which playback may still start. */
  getTicketValidityDuration(): number {
    return timeUntil(this.maxWatchingDate)
  }

  /** Milliseconds; without a licence the ticket counts. */
  getLicenseValidityDuration(): number {
    const end = this.offline.licenseExpirationDate
    return timeUntil(end === -1 ? this.maxWatchingDate : end)
  }

  get type(): typeof Video.TYPE {
    return Video.TYPE
  }

  get isTicket(): boolean {
    return Boolean(this.ticketId)
  }

  get isMovie(): boolean {
    return this.videoType === VideoType.Movie
  }

  get isEpisode(): boolean {
    return this.videoType === VideoType.Episode
  }

  /** The fraction that was watched. */
  get playbackProgress(): number {
    const { currentPlaybackPosition, playbackDuration } = this.playParameters
    return playbackDuration ? currentPlaybackPosition / playbackDuration : 0
  }

  get hasBeenPlayed(): boolean {
    return this.playParameters.hasBeenPlayed
  }

  get isDigitalCopy(): boolean {
    return this.offline.isDigitalCopy
  }

  get downloadProgress(): number {
    return this.offline.downloadProgress
  }

  /** Something of it is kept on this machine: a download that failed counts, and one whose removal has not ended. */
  get isOffline(): boolean {
    const { id, status } = this.offline
    return id !== '' || (status !== OfflineStatus.Unknown && status !== OfflineStatus.Removed)
  }

  /**
   * Its record may be written. Downloads and players can report on a video that is being removed, or is: that must not
   * bring the record back.
   */
  get hasRecord(): boolean {
    return this.isOffline && this.offline.status !== OfflineStatus.Removed
  }

  /** A download exists, whole or not. */
  get isDownloaded(): boolean {
    return !notDownloaded.has(this.offline.status)
  }

  /** A download exists and is not complete; it may be paused. */
  get isDownloading(): boolean {
    return this.isDownloaded && !this.isFinished
  }

  get isCreating(): boolean {
    return this.offline.status === OfflineStatus.Creating
  }

  get isStarted(): boolean {
    return this.offline.status === OfflineStatus.Started
  }

  get isFinished(): boolean {
    return this.offline.status === OfflineStatus.Finished
  }

  /** The earlier download that stays until the one that replaces it is whole. */
  get keptFilm(): ReplacedDownload | undefined {
    if (this.isFinished || this.offline.status === OfflineStatus.Removed) return undefined
    return this.offline.replaced.find(({ status }) => status === OfflineStatus.Finished)
  }

  /** The download that is watched: the new one as soon as the earlier one's licence has ended. */
  get film(): DownloadData {
    return this.keptFilm && isPlayable(this.keptFilm) ? this.keptFilm : this.offline
  }

  get isInError(): boolean {
    return this.offline.status === OfflineStatus.Error
  }

  get downloadError(): boolean {
    return this.isInError
  }

  get downloadPaused(): boolean {
    return paused.has(this.offline.status)
  }

  get downloadWaiting(): boolean {
    return this.offline.status === OfflineStatus.Queued
  }

  get isBackupTurning(): boolean {
    return this.offline.backupStatus === DigitalCopyBackupStatus.Turning
  }

  /** Part of a backup, done or under way. */
  get isBackuped(): boolean {
    return backedUp.has(this.offline.backupStatus)
  }

  /** By the quality of the download if there is one, otherwise by what the ticket allows. */
  get isHD(): boolean {
    const allowed = this.availableQuality !== QUALITY.SD
    return this.isDownloaded ? allowed && this.downloadQuality === REQUESTED_QUALITY.MAXIMUM : allowed
  }
}

/**
 * To what a field belongs. When a new order takes over the film, the `order`'s own fields stay, while those of the
 * `title` and of what is on this `machine` come from the former video. A `download` that is replaced keeps its own.
 */
type Owner = 'order' | 'title' | 'machine' | 'download'

const owners: {
  [Name in OwnFields<Video>]: Name extends keyof DownloadTerms ? 'download' : Exclude<Owner, 'download'>
} = {
  id: 'order',
  playId: 'order',
  videoId: 'order',
  ticketId: 'order',
  giftId: 'order',
  householdId: 'order',
  categoryId: 'order',
  parentId: 'order',
  commercializationUsage: 'order',
  orderedDate: 'order',
  maxWatchingDate: 'order',
  expired: 'order',
  ticketExpired: 'order',
  lent: 'order',
  videoType: 'order',
  coverUrl: 'order',
  bannerUrl: 'order',
  chooseQualityFlag: 'order',
  requestedQuality: 'order',

  title: 'title',
  summary: 'title',
  synopsis: 'title',
  genres: 'title',
  superGenres: 'title',
  actors: 'title',
  directors: 'title',
  csa: 'title',
  duration: 'title',
  episodeNumber: 'title',
  productionCountries: 'title',
  productionDate: 'title',
  audioLanguages: 'title',
  subtitleLanguages: 'title',

  coverData: 'machine',
  bannerData: 'machine',
  resumeFlag: 'machine',
  availableQuality: 'machine',
  offline: 'machine',
  playParameters: 'machine',

  playSessionId: 'download',
  downloadQuality: 'download',
  downloadDate: 'download',
}

function takeOver(video: Video, other: Video, wanted: Owner[]): void {
  const names = Object.keys(owners) as OwnFields<Video>[]
  const taken = names.filter((name) => wanted.includes(owners[name]))
  Object.assign(video, Object.fromEntries(taken.map((name) => [name, other[name]])))
}

function newPlaybackParameters(): PlaybackParameters {
  return {
    currentPlaybackPosition: 0,
    playbackDuration: 0,
    normalDisplayMode: DisplayMode.Default,
    audioSettings: {},
    resumingMode: ResumingMode.LASTPOSITION,
    hasBeenPlayed: false,
    isPlaying: false,
  }
}

/** Infinite without an end, which is not a number. */
function timeUntil(end: number): number {
  return Number.isNaN(end) ? Infinity : Math.max(0, end - Date.now())
}
