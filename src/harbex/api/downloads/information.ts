/** What is known of downloads, and what the caller wants kept with them. */
import { LibraryFailure } from '../../LibraryFailure'
import { flushItem } from '../../storage/files'
import type { DownloadInfo, FolderInfo } from '../../storage/records'
import { translationErrors, type MessageEntry } from '../../translation'
import type { SessionRecord } from '../messages'
import { toFlag, toId, toText } from './arguments'
import type { Call, Engine } from './Engine'

const { downloads, manifests } = translationErrors

export async function info(
  { offlineController }: Engine,
  _call: Call,
  manifestId: unknown,
  full: unknown,
): Promise<DownloadInfo | undefined> {
  const id = toId(manifestId)
  // A `full` that is not a boolean is passed on as undefined, which leaves the choice to
  // `getManifestInfo`.
  return offlineController.getManifestInfo(id, toFlag(full)).catch(failWith(downloads.INFO_FAILED, id))
}

export async function isIntact(
  { offlineController }: Engine,
  _call: Call,
  manifestId: unknown,
): Promise<boolean> {
  const id = toId(manifestId)
  return offlineController.isIntact(id).catch(failWith(downloads.INFO_FAILED, id))
}

export async function getFolderInfo(
  { offlineController }: Engine,
  _call: Call,
  manifestId: unknown,
): Promise<FolderInfo> {
  const id = toId(manifestId)
  return offlineController.getManifestFolderInfo(id).catch(failWith(downloads.INFO_FAILED, id))
}

export async function getList({ offlineController }: Engine): Promise<string[]> {
  // No single download is concerned, so the failure carries no id.
  return offlineController.getManifestsList().catch(failWith(manifests.LIST_LOADING_FAILED))
}

export async function getListWithInfo(
  { offlineController }: Engine,
  _call: Call,
  full: unknown,
): Promise<DownloadInfo[]> {
  return offlineController
    .getManifestsListWithInfo(toFlag(full))
    .catch(failWith(manifests.LIST_LOADING_FAILED))
}

/** Where the player finds the download's manifest. */
export async function getOfflineLink(
  { offlineController, getOfflinePath }: Engine,
  _call: Call,
  manifestId: unknown,
): Promise<{ offlineLink: string; persistent: SessionRecord | '' }> {
  const id = toId(manifestId)
  // Two ways to fail: a rejection keeps its cause, while an empty answer is refused on the next
  // line without one.
  const known = await offlineController.getPlayable(id).catch(failWith(downloads._GENERAL))
  if (!known) throw new LibraryFailure(downloads._GENERAL)
  // Waits until the fragment server listens. The address ends with a slash, so the manifest's name
  // can follow directly.
  const folder = await getOfflinePath(id).catch(failWith(downloads._GENERAL))
  // A percent sign in the file name is escaped so that decoding the link once gives the name back:
  // "a%20b.mpd" becomes "a%2520b.mpd", which decodes to "a%20b.mpd" and not to "a b.mpd".
  return {
    offlineLink: folder + known.name.replaceAll('%', '%25'),
    persistent: known.persistent as SessionRecord | '',
  }
}

export async function saveData(engine: Engine, _call: Call, id: unknown, data: unknown): Promise<void> {
  await save(engine, toId(id), 'data', data, downloads.SAVING_DATA_FAILED)
}

export async function savePersistent(
  engine: Engine,
  _call: Call,
  id: unknown,
  persistent: unknown,
): Promise<void> {
  await save(engine, toId(id), 'persistent', persistent, downloads.SAVING_PERSISTENT_FAILED)
}

/**
 * Shared by `saveData` and `savePersistent`, which differ in the item that they write and in the
 * failure that they report.
 */
async function save(
  { offlineController }: Engine,
  id: string,
  file: 'data' | 'persistent',
  value: unknown,
  failure: MessageEntry,
): Promise<void> {
  // Only the success of this lookup matters, its result is dropped. A rejection is reported as an
  // unknown download before anything is written.
  await offlineController.getManifestInfo(id, false).catch(failWith(manifests.NOT_FOUND, id))
  // An absent value is stored as null, since JSON has no undefined. Other empty values such as 0,
  // false or an empty text are kept as they are.
  await flushItem(id, file, value ?? null).catch(failWith(failure, id))
}

export async function updateDownloadFolder(
  { downloadsController }: Engine,
  _call: Call,
  id: unknown,
  folder: unknown,
): Promise<void> {
  // An empty folder or one that is not a text is passed on as undefined. Failures of the
  // controller reach the caller without a new wrapping, here and in `moveDownloadFolder`.
  await downloadsController.updateDownloadFolder(toId(id), toText(folder))
}

export async function moveDownloadFolder(
  { downloadsController }: Engine,
  _call: Call,
  id: unknown,
  folder: unknown,
): Promise<void> {
  await downloadsController.moveDownloadFolder(toId(id), toText(folder))
}

/**
 * Makes a handler for `catch` that always throws, so the awaited type stays that of the success.
 * The original failure is kept as the cause.
 */
const failWith = (entry: MessageEntry, value?: string) => (cause: unknown) => {
  throw new LibraryFailure(entry, value, cause)
}
