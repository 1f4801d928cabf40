/** Stops downloads, and removes them with their files. */
import path from 'node:path'
import { removeFile } from '@/remove-dir'
import { LibraryFailure } from '../../LibraryFailure'
import { settingsFolderOf } from '../../storage/folders'
import type { DownloadInfo } from '../../storage/records'
import { translationErrors, type MessageEntry } from '../../translation'
import { toId } from './arguments'
import type { Call, Engine } from './Engine'

const { downloads, manifests } = translationErrors

/** Returns the download's information: the window needs it to remove the licence. */
export async function remove(
  engine: Engine,
  _call: Call,
  manifestId: unknown,
): Promise<DownloadInfo | undefined> {
  const id = toId(manifestId)
  // Read first, because the removal deletes what it is read from. If it can't be read, the removal
  // goes on and the window gets undefined.
  const info = await engine.offlineController.getManifestInfo(id, false).catch(() => undefined)
  try {
    // The download is ended before its files go, so that it does not go on writing into a folder
    // that is being removed.
    await end(engine, id)
    await engine.offlineController.remove(id)
  } catch (cause) {
    throw new LibraryFailure(downloads.REMOVING_FAILED, id, cause)
  }
  // Reached only after a successful removal: if that fails, the subscribers and the cached
  // manifest stay.
  engine.subscribersController.unsubscribe(id)
  engine.manifestController.removeFromCache(id)
  return info
}

export async function removeAll(engine: Engine): Promise<DownloadInfo[]> {
  return failingWith(downloads.REMOVING_ALL_FAILED, async () => {
    const infos = await engine.offlineController.getManifestsListWithInfo(false)
    // All downloads are ended before the first file is removed.
    await Promise.all(infos.map((info) => end(engine, info.manifestInfo.id)))
    await engine.offlineController.removeAll()
    engine.subscribersController.unsubscribeAll()
    engine.manifestController.removeFromCacheAll()
    return infos
  })
}

export async function removeAllUnfinished(engine: Engine): Promise<string[]> {
  const { ids, count } = await failingWith(downloads.REMOVING_ALL_UNFINISHED_FAILED, () => unfinished(engine))
  // Refused only if there are no downloads at all. With three finished ones `count` is 3 and `ids`
  // is empty, so nothing is removed and the answer is an empty list. The throw stands between the
  // two `failingWith` calls so that it keeps its own message.
  if (count === 0) throw new LibraryFailure(downloads.ALREADY_REMOVED_ALL_UNFINISHED)
  await failingWith(downloads.REMOVING_ALL_UNFINISHED_FAILED, async () => {
    await Promise.all(ids.map((id) => end(engine, id)))
    // One failed removal fails the whole request, and then no subscriber or cached manifest is
    // dropped, even for downloads whose files are already gone.
    await Promise.all(ids.map((id) => engine.offlineController.remove(id)))
  })
  engine.subscribersController.unsubscribe(ids)
  engine.manifestController.removeFromCache(ids)
  return ids
}

export async function removePersistent(
  { offlineController }: Engine,
  _call: Call,
  manifestId: unknown,
): Promise<DownloadInfo | undefined> {
  const id = toId(manifestId)
  // Read before the file is deleted: the window takes from this information the session that it
  // has to remove.
  const info = await offlineController.getManifestInfo(id, false).catch((cause: unknown) => {
    throw new LibraryFailure(manifests.NOT_FOUND, id, cause)
  })
  await failingWith(undefined, () => removeFile(path.join(settingsFolderOf(id), 'persistent.json')))
  return info
}

export async function stop({ downloadsController }: Engine, _call: Call, manifestId: unknown): Promise<void> {
  // Unlike `stopAll`, this calls `stop` and lets its failures through unchanged.
  await downloadsController.stop(toId(manifestId))
}

export async function stopAll(engine: Engine): Promise<string[]> {
  const { ids } = await failingWith(downloads.STOPPING_ALL_FAILED, () => unfinished(engine))
  // Here having only finished downloads is refused too, not just having none.
  if (ids.length === 0) throw new LibraryFailure(downloads.ALREADY_STOPPED_ALL)
  await failingWith(downloads.STOPPING_ALL_FAILED, () =>
    Promise.all(ids.map((id) => engine.downloadsController.stopIfRunning(id))),
  )
  // These are all the unfinished downloads, including those that were not running when the request
  // came.
  return ids
}

/** Stops a download before its removal, even if a full disk can't take its state: the removal makes room. */
async function end({ downloadsController }: Engine, id: string): Promise<void> {
  await downloadsController.stopIfRunning(id).catch(() => undefined)
}

/** `count` is that of all downloads. */
async function unfinished({ offlineController }: Engine): Promise<{ ids: string[]; count: number }> {
  const all = await offlineController.getManifestsList()
  const areFinished = await Promise.all(all.map((id) => offlineController.isFinished(id)))
  // For downloads a, b and c of which a and c are finished, `ids` is [b] and `count` is 3. The
  // answers of `Promise.all` keep the order of the list, so the index pairs them.
  return { ids: all.filter((_, index) => !areFinished[index]), count: all.length }
}

/**
 * Takes a function instead of a promise, so that a failure thrown before the first promise exists
 * is wrapped as well.
 */
async function failingWith<Result>(
  entry: MessageEntry | undefined,
  work: () => Promise<Result>,
): Promise<Result> {
  try {
    // The `await` is needed: without it a rejection would leave this function without passing
    // through the `catch`.
    return await work()
  } catch (cause) {
    throw new LibraryFailure(entry, undefined, cause)
  }
}
