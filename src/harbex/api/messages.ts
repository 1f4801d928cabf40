/** What travels between the engine's two halves: a window's page and the main process. */
import type { DownloadStatsRecord } from '../controllers/DownloadStats'
import type { ManifestObject } from '../parser/records'
import type { ContentType, DownloadInfo, FolderInfo } from '../storage/records'
import type { LibraryError } from '../translation'

/** Requests of a window. */
export const HARBEX_BACK_END = 'harbexBackEnd'
/** Replies and pushes to one window. */
export const HARBEX_FRONT_END = 'harbexFrontEnd'

/** Ids from the `ManifestObject`: lists, single ids, or nothing of a kind. */
export type Representations = Partial<Record<ContentType, (string | number)[] | string | number>>

/** The licence session of a download, as the page's plug-in made it. */
export interface SessionRecord {
  sessionId: string
  /** Milliseconds since the epoch. */
  expirationDate: number
}

/** The operations of the back end, with their arguments and results. */
export interface BackEndOperations {
  create(manifestUrl: string, customManifestId?: string | number | null, manifestStr?: string): ManifestObject
  createPersistent(manifestId: string): void
  getFolderInfo(manifestId: string): FolderInfo
  getList(): string[]
  getListWithInfo(full?: boolean): DownloadInfo[]
  getOfflineLink(manifestId: string): { offlineLink: string; persistent: SessionRecord | '' }
  info(manifestId: string, full?: boolean): DownloadInfo | undefined
  /** Whether none of the files that have come is missing or cut short. */
  isIntact(manifestId: string): boolean
  remove(manifestId: string): DownloadInfo | undefined
  removeAll(): DownloadInfo[]
  removeAllUnfinished(): string[]
  removePersistent(manifestId: string): DownloadInfo | undefined
  resume(manifestId: string, representations?: Representations): void
  saveData(manifestId: string, data: unknown): void
  savePersistent(manifestId: string, persistent: SessionRecord): void
  start(manifestId: string, representations: Representations, downloadFolder?: string): void
  stop(manifestId: string): void
  stopAll(): string[]
  subscribe(manifestIds: string | string[], interval: number): ManifestObject | null
  unsubscribe(manifestIds: string | string[]): void
  /** Moves the download's own folder into another one. */
  moveDownloadFolder(manifestId: string, downloadFolder: string): void
  updateDownloadFolder(manifestId: string, downloadFolder: string): void
}
export type OperationName = keyof BackEndOperations

export interface Request {
  /** Pairs the reply with the call. */
  promiseId: string
  /** "downloads." and the operation's name. */
  method: string
  windowId: number | undefined
  /** JSON of the arguments by position: `{"0": ..., "1": ...}`. Those that JSON cannot carry are left out. */
  args: string
}

/** A page's last message: nobody listens to these subscribers any more. */
export interface UnloadNotice {
  method: 'removeSubscribers'
  args: string
}

export interface Reply {
  promiseId: string
  status: 'OK' | 'ERROR'
  result?: unknown
  /** Only from `subscribe`: the ids of the progress subscriber and of the end subscriber. */
  subscribersId?: string[]
  /** The request's first argument. */
  manifestId?: unknown
  error?: LibraryError | string
}

/** A piece of a long result. All pieces come before their reply or push, which then has no `result` itself. */
export interface ResultPiece {
  /** The reply's `promiseId`, or the push's `subscriberId`. */
  resultOf: string
  /** JSON, to be joined with the other pieces. */
  piece: string
}

export interface SubscriberPush {
  subscriberId: string
  status: 'OK' | 'ERROR'
  err: unknown
  result?: DownloadStatsRecord | DownloadStatsRecord[] | DownloadInfo | DownloadInfo[]
  /** The subscription's last message. */
  subscriberFinished?: true
}
