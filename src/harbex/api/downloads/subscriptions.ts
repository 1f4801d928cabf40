import { Subscriber } from '../../controllers/Subscriber'
import { LibraryFailure } from '../../LibraryFailure'
import type { ManifestObject } from '../../parser/records'
import { translationErrors } from '../../translation'
import { toId } from './arguments'
import type { Call, Engine } from './Engine'

/** The key of a subscription to several downloads. */
const keyOf = (sortedIds: string[]) => sortedIds.join(',')

/**
 * Sends the window the progress of one or several downloads at every interval, and their information once none of them
 * runs any more. If none runs from the start, that comes after one interval.
 */
export async function subscribe(
  engine: Engine,
  call: Call,
  manifestIds: unknown,
  interval: unknown,
): Promise<ManifestObject | null> {
  const { downloadsController, offlineController, subscribersController } = engine
  const ids = Array.isArray(manifestIds) ? manifestIds.map(toId).sort() : undefined
  const id = toId(manifestIds)
  const manifest = ids ? undefined : requireManifest(engine, id)

  const common = {
    push: engine.processSubscriber,
    windowId: call.windowId,
    manifestId: ids ? keyOf(ids) : id,
    interval: Number(interval),
  }
  const { downloadStats } = downloadsController
  const progress = new Subscriber({
    ...common,
    poll: () => (ids ? downloadStats.getStats(ids) : downloadStats.getStats(id)),
  })
  const end = new Subscriber({
    ...common,
    poll: () => (ids ?? [id]).every((each) => downloadsController.isDownloadFinishedAndSynced(each)),
    companion: progress,
    finish: () =>
      ids
        ? Promise.all(ids.map((each) => offlineController.getManifestInfo(each)))
        : offlineController.getManifestInfo(id),
  })
  call.subscribersId = [progress, end].map((subscriber) => subscribersController.addSubscriber(subscriber))
  return manifest?.info ?? null
}

export async function unsubscribe(engine: Engine, _call: Call, manifestIds: unknown): Promise<void> {
  if (Array.isArray(manifestIds)) {
    const ids = manifestIds.map(toId).sort()
    engine.subscribersController.unsubscribe([...ids, keyOf(ids)])
  } else {
    const id = toId(manifestIds)
    requireManifest(engine, id)
    engine.subscribersController.unsubscribe(id)
  }
}

/** Called by a page that is being left. */
export async function removeSubscribers(
  { subscribersController }: Engine,
  _call: Call,
  subscriberIds: unknown,
): Promise<void> {
  if (Array.isArray(subscriberIds)) subscribersController.removeSubscribersById(subscriberIds.map(toId))
}

function requireManifest({ manifestController }: Engine, id: string) {
  const manifest = manifestController.getManifestById(id)
  if (!manifest) throw new LibraryFailure(translationErrors.manifests.NOT_FOUND, id)
  return manifest
}
