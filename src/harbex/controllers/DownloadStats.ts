import type { Status } from '../constants'
import type { DownloadsStorageController } from '../storage/DownloadsStorageController'
import type { LinkSave, StopReason, TransferStats } from '../storage/records'
import type { Download } from '../transfer/Download'

/** How far a download is. Percentages and sizes are texts, ready to be shown. */
export interface DownloadStatsRecord extends StopReason {
  /** 0 to 1 */
  progress: number
  progressPercentage: string
  /** By representation id, 0 to 1. */
  progressById: Record<string, number>
  progressByIdPercent: Record<string, string>
  downloadedBytesTotal: string
  /** Fragments on disk. */
  downloaded: number
  /** Fragments not yet started. */
  left: number
  /** Fragments that failed for good. */
  errors: number
  /** Bytes per second. */
  speed: number
  speedBytes: string
  status: Status | undefined
}

/** The share of the progress that counts writing; the rest counts receiving. */
const writeProgressUsage = 0.1
const STATS_TIME_GENERATION = 1000

/** Figures of every download that runs, once a second. The last record of a download stays when it has ended. */
export class DownloadStats {
  private readonly storage: DownloadsStorageController<Download>
  private readonly stats = new Map<string, DownloadStatsRecord>()
  /** Bytes that each download had at the last tick, or when it was first seen: speed is measured from there. */
  private previousBytes = new Map<string, number>()
  private previousTime: number | undefined
  private timer: NodeJS.Timeout | undefined

  constructor(storage: DownloadsStorageController<Download>) {
    this.storage = storage
  }

  start(): void {
    if (this.timer) return this.refresh()
    this.timer = setInterval(() => this.generate(true), STATS_TIME_GENERATION)
    this.generate(true)
  }

  stop(): void {
    clearInterval(this.timer)
    this.timer = undefined
    this.generate(true)
    this.previousBytes.clear()
  }

  /** Updates the figures between two ticks. The next tick still measures the speed since the tick before. */
  refresh(): void {
    this.generate(false)
  }

  getStats(id: string): DownloadStatsRecord | undefined
  getStats(ids: string[]): DownloadStatsRecord[]
  getStats(ids: string | string[]): DownloadStatsRecord | DownloadStatsRecord[] | undefined {
    if (!Array.isArray(ids)) return this.stats.get(ids)
    return ids.flatMap((id) => this.stats.get(id) ?? [])
  }

  /** Bytes that a running download has on disk: its whole fragments at the last tick, and what has come of others. */
  getSize(id: string): number | undefined {
    const whole = this.previousBytes.get(id)
    if (whole === undefined) return undefined
    const inTransfer = Object.values(this.storage.getItem(id)?.downloading.getItems() ?? {})
    return inTransfer.reduce((size, fragment) => size + (fragment?.onDisk ?? 0), whole)
  }

  private generate(isTick: boolean): void {
    for (const [id, record] of this.stats) {
      if (!this.storage.keyExists(id) && record.speed !== 0) {
        this.stats.set(id, { ...record, speed: 0, speedBytes: sizeText(0, 3, 2, 3) })
      }
    }
    const now = Date.now()
    const elapsed = now - (this.previousTime ??= now) || 1
    const bytes = new Map<string, number>()
    for (const id of this.storage.getKeys()) {
      const stores = this.storage.getItem(id)
      if (!stores) continue
      const { status, details, httpStatus } = stores.status.getItems()
      const fragments = {
        left: stores.left.getItems(),
        inTransfer: Object.values(stores.downloading.getItems()).filter((item) => item !== undefined),
        downloaded: stores.downloaded.getItems(),
        errors: stores.errors.getItems(),
      }
      const figures = progressOf(fragments)
      bytes.set(id, figures.receivedBytes)
      const previous = this.previousBytes.get(id) ?? figures.receivedBytes
      this.previousBytes.set(id, previous)
      const speed = ((figures.receivedBytes - previous) * 1000) / elapsed
      this.stats.set(id, toRecord(figures, fragments, Math.max(0, speed), status, { details, httpStatus }))
    }
    if (!isTick) return
    this.previousTime = now
    this.previousBytes = bytes
  }
}

export type Fragment = Pick<LinkSave, 'id' | 'bandwidth' | 'stats'>

export interface Fragments {
  left: readonly Fragment[]
  inTransfer: readonly Fragment[]
  downloaded: readonly Fragment[]
  errors: readonly Fragment[]
}

/** Fragments weigh as much as their representation's bandwidth: their sizes are unknown before they are fetched. */
export function progressOf({ left, inTransfer, downloaded, errors }: Fragments) {
  const received = sumStats(downloaded)
  const underWay = sumStats(inTransfer)

  let done = 0
  let all = 0
  const byId = new Map<string, { done: number; all: number }>()
  for (const [list, doneShare] of [
    [left, () => 0],
    [inTransfer, shareReceived],
    [downloaded, () => 1],
    [errors, () => 0],
  ] as const) {
    for (const fragment of list) {
      const weight = fragment.bandwidth || 1
      let sums = byId.get(fragment.id)
      if (!sums) byId.set(fragment.id, (sums = { done: 0, all: 0 }))
      sums.all += weight
      if (list === downloaded) sums.done += weight
      all += weight
      done += weight * doneShare(fragment)
    }
  }

  const expected = received.downloaded + underWay.file_size
  const written =
    (underWay.writeProgress * (underWay.available / expected || 1)) / (inTransfer.length || 1) +
    (received.writeProgress * (received.downloaded / expected || 1)) / (downloaded.length || 1)
  return {
    progress: (done / (all || 1)) * (1 - writeProgressUsage) + written * writeProgressUsage,
    progressById: Object.fromEntries([...byId].map(([id, sums]) => [id, sums.done / sums.all])),
    receivedBytes: received.downloaded + underWay.downloaded,
    bytesOnDisk: received.downloaded + underWay.available,
  }
}

function toRecord(
  { progress, progressById, bytesOnDisk }: ReturnType<typeof progressOf>,
  { downloaded, left, errors }: Fragments,
  speed: number,
  status: Status | undefined,
  { details, httpStatus }: StopReason,
): DownloadStatsRecord {
  return {
    progress,
    progressPercentage: percentText(progress),
    progressById,
    progressByIdPercent: Object.fromEntries(
      Object.entries(progressById).map(([id, share]) => [id, percentText(share)]),
    ),
    downloadedBytesTotal: sizeText(bytesOnDisk, 1, 2, 2),
    downloaded: downloaded.length,
    left: left.length,
    errors: errors.length,
    speed,
    speedBytes: sizeText(speed, 3, 2, 3),
    status,
    ...(details !== undefined && { details }),
    ...(httpStatus !== undefined && { httpStatus }),
  }
}

/** Nothing while the size is unknown. */
const shareReceived = ({ stats }: Fragment) => (stats?.file_size ? stats.available / stats.file_size : 0)

function sumStats(fragments: readonly Fragment[]): TransferStats {
  const sum = { available: 0, downloaded: 0, file_size: 0, writeProgress: 0 }
  for (const { stats } of fragments) {
    if (!stats) continue
    sum.available += stats.available
    sum.downloaded += stats.downloaded
    sum.file_size += stats.file_size
    sum.writeProgress += stats.writeProgress
  }
  return sum
}

const round = (value: number, decimals: number) => Math.round(value * 10 ** decimals) / 10 ** decimals

const percentText = (share: number) => `${round(share * 100, 2)}%`

/** Kilobytes end at 100,000 bytes. The other arguments are the decimals of each unit. */
export function sizeText(bytes: number, kB: number, MB: number, GB: number): string {
  if (bytes < 100_000) return `${round(bytes / 1024, kB)}kB`
  if (bytes < 1024 ** 3) return `${round(bytes / 1024 ** 2, MB)}MB`
  return `${round(bytes / 1024 ** 3, GB)}GB`
}
