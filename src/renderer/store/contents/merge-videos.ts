/** Joins the videos on this machine with those that the platform lists, so that no film counts twice. */
import { OfflineStatus } from '@/constants'
import { isRented } from '@/renderer/business/content/renewal-rules'
import type { Video } from '@/renderer/model/contents/Video'

/** A stored record that is no longer as the video is. */
export interface RecordChange {
  video: Video
  /** The record of this one, of another `id`, makes room for it. */
  replaced?: Video
  reloadImages: boolean
}

/**
 * `known` are the state's videos, `listed` the platform's answer. An order is known by its `id`, a film by its `videoId`,
 * which all orders of it share. What is on this machine stays, whether it is listed or not, and takes from the platform
 * only its place in the library and its images; of everything else the platform's own counts. A film that another
 * household lends stands for no order that cannot take it over. The videos themselves are changed. `isUnderWay` tells of
 * a download, by its video, whether something is being done with it.
 */
export function mergeVideos(
  known: Video[],
  listed: Video[],
  isUnderWay: (id: string) => boolean = () => false,
): { videos: Video[]; changes: RecordChange[] } {
  const videos: Video[] = []
  const orders = new Map<string, number>()
  const films = new Map<string, number>()
  const put = (video: Video, place = videos.length) => {
    videos[place] = video
    if (!orders.has(video.id)) orders.set(video.id, place)
    const film = films.get(video.videoId)
    if (video.videoId && (film === undefined || videos[film]!.lent)) films.set(video.videoId, place)
  }
  const changes = new Map<Video, RecordChange>()
  const change = (video: Video, reloadImages: boolean, replaced = changes.get(video)?.replaced) =>
    changes.set(video, {
      video,
      replaced,
      reloadImages: reloadImages || changes.get(video)?.reloadImages === true,
    })

  const onThisMachine = new Set(known.filter((video) => video.isOffline))
  for (const video of onThisMachine) put(video)
  const listedOrders = new Set(listed.map(({ id }) => id))

  for (const video of listed) {
    const place = orders.get(video.id) ?? films.get(video.videoId)
    const entry = place === undefined ? undefined : videos[place]!
    if (!entry) {
      put(video)
    } else if (entry.id === video.id) {
      const isMoved = take(video, entry, ['categoryId', 'parentId'])
      const reloadImages = take(video, entry, ['coverUrl', 'bannerUrl'])
      if (onThisMachine.has(entry) && (isMoved || reloadImages)) change(entry, reloadImages)
    } else if (!onThisMachine.has(entry)) {
      // A film that comes both alone and in a pack is shown in the pack.
      if (video.parentId && !entry.parentId) put(video, place)
    } else if (
      !isUnderWay(entry.id) &&
      !isBusy(entry) &&
      entry.lent !== 'meanwhile' &&
      (!listedOrders.has(entry.id) || isBoughtSince(video, entry))
    ) {
      video.copyMetadata(entry)
      video.copyOfflineParameters(entry)
      // The end of the last rental is not that of this one, which gets a licence of its own.
      if (isRented(video)) Object.assign(video.offline, { licenseSessionId: '', licenseExpirationDate: -1 })
      put(video, place)
      onThisMachine.add(video)
      change(video, true, changes.get(entry)?.replaced ?? entry)
      changes.delete(entry)
    } else if (entry.lent) {
      put(video)
    }
  }
  return { videos, changes: [...changes.values()] }
}

const underWay = new Set<OfflineStatus>([
  OfflineStatus.Creating,
  OfflineStatus.Created,
  OfflineStatus.Started,
])

/** The news of a download and of the player comes under the `id` with which they began. */
function isBusy({ offline, playParameters }: Video): boolean {
  return underWay.has(offline.status) || playParameters.isPlaying
}

/** A rental must not end what the user has bought. */
function isBoughtSince(video: Video, entry: Video): boolean {
  return video.isPurchased && !entry.isPurchased
}

/** Says whether anything was new. */
function take(
  listed: Video,
  entry: Video,
  fields: ('categoryId' | 'parentId' | 'coverUrl' | 'bannerUrl')[],
): boolean {
  const changed = fields.filter((field) => listed[field] && listed[field] !== entry[field])
  for (const field of changed) entry[field] = listed[field]!
  return changed.length > 0
}
