/**
 * How a video is stored. A field that these tables lack would be lost at the next start, so the compiler demands one
 * entry for each field of the model.
 */
import {
  CommercializationUsage,
  CsaLevel,
  DigitalCopyBackupStatus,
  DisplayMode,
  OfflineStatus,
  QUALITY,
  REQUESTED_QUALITY,
  ResumingMode,
  VideoType,
} from '@/constants'
import { DEFAULT_CATEGORY_ID } from '@/renderer/model/contents/Category'
import type { Image } from '@/renderer/model/contents/Content'
import type { DownloadData, OfflineData, ReplacedDownload } from '@/renderer/model/contents/offline-data'
import { replaceDownload, restoreKeptFilm } from '@/renderer/model/contents/replaced-downloads'
import { Video, type PlaybackParameters } from '@/renderer/model/contents/Video'
import {
  flag,
  listOf,
  number,
  oneOf,
  orNull,
  readFields,
  recordOf,
  tableOf,
  text,
  type Fields,
  type OwnFields,
  type Read,
  type Reader,
} from '@/renderer/utils/fields'
import { describedContent } from './described-content'
import type { RecordKind } from './RecordStore'

const download = {
  status: oneOf(OfflineStatus),
  id: text,
  licenseSessionId: text,
  licenseExpirationDate: number,
  downloadProgress: number,
  downloadProgressById: tableOf(number),
  isDigitalCopy: flag,
  manifestUrl: text,
  mediaId: text,
  size: number,
} satisfies Required<Fields<DownloadData>>

const replacedDownload = {
  ...download,
  playSessionId: text,
  downloadQuality: oneOf(REQUESTED_QUALITY),
  downloadDate: number,
} satisfies Required<Fields<ReplacedDownload>>

const offline = {
  ...download,
  backupStatus: oneOf(DigitalCopyBackupStatus),
  replaced: listOf(recordOf(replacedDownload)),
} satisfies Record<keyof OfflineData, Reader<unknown>>

const playParameters = {
  currentPlaybackPosition: number,
  playbackDuration: number,
  normalDisplayMode: oneOf(DisplayMode),
  audioSettings: recordOf({ lang: text }),
  subtitlesCurrentFontName: text,
  subtitlesCurrentFontSize: text,
  subtitlesCurrentFontColor: text,
  subtitlesCurrentBackgroundColor: text,
  subtitlesCurrentIndex: number,
  resumingMode: oneOf(ResumingMode),
  hasBeenPlayed: flag,
  isPlaying: flag,
} satisfies Required<Fields<PlaybackParameters>>

/**
 * All fields of `Video` but `chooseQualityFlag`, which only matters while the user is asked, `lent`, which `lentVideo`
 * sets for other households, and the images, which are stored apart.
 */
const fields = {
  ...describedContent,
  csa: oneOf(CsaLevel),
  householdId: text,
  parentId: text,
  ticketId: orNull(text),
  giftId: orNull(text),
  commercializationUsage: oneOf(CommercializationUsage),
  orderedDate: number,
  videoType: oneOf({ ...VideoType, None: '' }),
  episodeNumber: number,
  playId: text,
  videoId: text,
  maxWatchingDate: number,
  playSessionId: text,
  audioLanguages: listOf(text),
  subtitleLanguages: listOf(text),
  downloadDate: number,
  expired: flag,
  ticketExpired: flag,
  resumeFlag: flag,
  availableQuality: oneOf(QUALITY),
  downloadQuality: oneOf(REQUESTED_QUALITY),
  requestedQuality: oneOf(REQUESTED_QUALITY),
  offline: recordOf(offline),
  playParameters: recordOf(playParameters),
} satisfies Record<Exclude<OwnFields<Video>, 'chooseQualityFlag' | 'lent' | Image>, Reader<unknown>>

/** Any field but the `id` can be missing. */
export type VideoRecord = Read<typeof fields> & { id: string }

/** What earlier versions called some of the fields. */
const earlierNames = { seasonId: 'parentId', creationDate: 'orderedDate', houseHoldId: 'householdId' }

export const videoRecords: RecordKind<VideoRecord> = {
  read(stored, damaged) {
    const record = readFields(fields, withTodaysNames(stored), damaged)
    return record.id === undefined ? undefined : { ...record, id: record.id }
  },
  isOutdated: (stored) => Object.keys(earlierNames).some((name) => name in stored),
}

function withTodaysNames(stored: object): object {
  const named = { ...stored } as Record<string, unknown>
  for (const [earlier, today] of Object.entries(earlierNames)) named[today] = named[earlier] || named[today]
  return named
}

const startsOf = new Set<OfflineStatus>([OfflineStatus.Creating, OfflineStatus.Created])

/** A copy of what the video is now. */
export function recordOfVideo(video: Video): VideoRecord {
  return { ticketId: null, giftId: null, ...readFields(fields, video), id: video.id }
}

export function videoOfRecord({ ticketId, giftId, offline, playParameters, ...record }: VideoRecord): Video {
  const video = Object.assign(new Video(record.id), record)
  video.ticketId = ticketId ?? undefined
  video.giftId = giftId ?? undefined
  video.categoryId ||= DEFAULT_CATEGORY_ID
  Object.assign(video.offline, offline)
  // After a start no download runs: the engine resumes one only when it is told to.
  if (video.isStarted) video.offline.status = OfflineStatus.Stopped
  // A download whose start was interrupted begins anew, whatever is there of it.
  if (startsOf.has(video.offline.status)) replaceDownload(video)
  Object.assign(video.playParameters, playParameters, { isPlaying: false })
  return video
}

/** Any household's digital copy, as everybody on this machine may watch it; nothing unless it is complete. */
export function lentVideo(record: VideoRecord): Video | undefined {
  const video = videoOfRecord(record)
  const current = video.offline.id
  restoreKeptFilm(video)
  if (!video.isFinished || !video.isDigitalCopy) return undefined
  video.lent = video.offline.id === current ? 'freely' : 'meanwhile'
  // The download that is to replace it belongs to its own household alone.
  if (video.lent === 'meanwhile') video.offline.replaced = []
  if (video.offline.backupStatus !== DigitalCopyBackupStatus.Done) {
    video.offline.backupStatus = DigitalCopyBackupStatus.Unknown
  }
  return video
}

/** The record without a replaced download; nothing when `downloadId` is the record's current one. */
export function withoutFilm(record: VideoRecord, downloadId: string): VideoRecord | undefined {
  const { offline } = record
  if (!offline || offline.id === downloadId) return undefined
  return {
    ...record,
    offline: { ...offline, replaced: offline.replaced?.filter(({ id }) => id !== downloadId) },
  }
}
