import type { Status } from '../constants'
import type { ManifestObject } from '../parser/records'

export type ContentType = 'video' | 'audio' | 'text'

/** Ids of the chosen representations. */
export type ChosenRepresentations = Record<ContentType, (string | number)[]>

/** One fragment of a representation: where it comes from and where it goes. */
export interface Link {
  /** The representation's id. */
  id: string
  /** Bits per second; not a number when the manifest gives none. */
  bandwidth: number
  contentType: ContentType
  /** Absolute address, query included. */
  remoteUrl: string
  /** Absolute path of the fragment's file. */
  localUrl: string
  /** Position in the representation, the initialisation segment being 0 when there is one. */
  index: number
}

/** Byte counts of a fragment's transfer. */
export interface TransferStats {
  /** On disk. */
  available: number
  /** Received. */
  downloaded: number
  /** As the server announced it. */
  file_size: number
  /** 1 once the file is complete. */
  writeProgress: number
}

/** A fragment as `downloaded.json` keeps it. */
export interface LinkSave {
  id: string
  contentType: ContentType
  /** Null in the file when it was not a number. */
  bandwidth: number | null
  remoteUrl: string
  stats?: TransferStats
  localUrl: string
}

/** `manifest.json` */
export interface ManifestRecord {
  /** When the download was last started or resumed, in milliseconds since the epoch. */
  ts: number
  url: string
  /** The manifest's file name, the same in the settings folder and beside the fragments. */
  name: string
  video: (string | number)[]
  audio: (string | number)[]
  text: (string | number)[]
  /** Every fragment of the chosen representations. */
  files: Link[]
  /** Absolute path of the folder that holds the download's own folder. */
  folder: string
  /** Where the disk with that folder is mounted: `diskOf`. Downloads of earlier versions have none. */
  disk?: string
}

/** Why a download stopped by itself. */
export interface StopReason {
  /** How a fragment failed. */
  details?: string
  /** With which status a host refused it. Absent when it was not reached, or broke off. */
  httpStatus?: number
}

/** `status.json` */
export interface StatusRecord extends StopReason {
  status: Status
  /** Fragments neither on disk nor in transfer. */
  left: number
}

/** What is known of a download from its files. */
export interface DownloadInfo extends StopReason {
  status: Status
  manifest: Partial<ManifestRecord> & { totalFiles?: number }
  left: number
  /** The persistent-licence session record, or the empty text. */
  persistent: unknown
  /** Fragments on disk. */
  downloaded: number
  downloadedFiles?: LinkSave[]
  /** The caller's own data, or the empty text. */
  data: unknown
  manifestInfo: ManifestObject
}

export interface FolderInfo {
  /** The download's own folder. */
  folder: string
  /** Bytes of everything below it. */
  size: number
}

/** Exactly the fields that are saved of a fragment, in the order of the file. */
export function toLinkSave({ id, contentType, bandwidth, remoteUrl, stats, localUrl }: LinkSave): LinkSave {
  return { id, contentType, bandwidth, remoteUrl, stats, localUrl }
}
