/**
 * The state files as typed records. A file that is missing or damaged reads as nothing, and so does a field that is not
 * what it should be: an earlier version, a full disk or a curious user may have left anything there.
 */
import path from 'node:path'
import { STATUSES, type Status } from '../constants'
import { inParts } from '../in-parts'
import { readItem } from './files'
import { FragmentLog } from './FragmentLog'
import type { LinkSave, ManifestRecord, StatusRecord } from './records'

export async function readManifestRecord(id: string): Promise<Partial<ManifestRecord> | undefined> {
  const record = await readItem(id, 'manifest')
  if (!isObject(record)) return undefined
  const { ts, url, name, video, audio, text, files, folder, disk } = record
  return {
    ...(typeof ts === 'number' && { ts }),
    ...(typeof url === 'string' && { url }),
    ...(typeof name === 'string' && { name: path.basename(name) }),
    ...(Array.isArray(video) && { video }),
    ...(Array.isArray(audio) && { audio }),
    ...(Array.isArray(text) && { text }),
    ...(Array.isArray(files) && { files }),
    ...(typeof folder === 'string' && path.isAbsolute(folder) && { folder }),
    ...(typeof disk === 'string' && { disk }),
  }
}

export async function readStatusRecord(id: string): Promise<Partial<StatusRecord>> {
  const record = await readItem(id, 'status')
  if (!isObject(record)) return {}
  const { status, left, details, httpStatus } = record
  return {
    ...(isStatus(status) && { status }),
    ...(typeof left === 'number' && { left }),
    ...(typeof details === 'string' && { details }),
    ...(typeof httpStatus === 'number' && { httpStatus }),
  }
}

/** The fragments on disk, those included that were recorded just before the process was killed. */
export async function readDownloaded(id: string): Promise<LinkSave[]> {
  const log = new FragmentLog(id)
  const [listed, logged] = await Promise.all([readItem(id, 'downloaded'), log.read()])
  const records = new Map<string, LinkSave>()
  for (const list of [Array.isArray(listed) ? (listed as unknown[]) : [], logged]) {
    for await (const part of inParts(list)) {
      for (const record of part.filter(isFragment)) records.set(record.localUrl, record)
    }
  }
  return [...records.values()]
}

function isFragment(record: unknown): record is LinkSave {
  return isObject(record) && typeof record['localUrl'] === 'string'
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

function isStatus(value: unknown): value is Status {
  return typeof value === 'string' && Object.hasOwn(STATUSES, value)
}
