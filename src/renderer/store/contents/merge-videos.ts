/** Joins the videos on this machine with those that the platform lists, so that no film counts twice. */
import { OfflineStatus } from '@/constants'
import { isRented } from '@/renderer/business/content/renewal-rules'
import type { Video } from '@/renderer/model/contents/Video'

/** A video whose stored record is outdated. */
export interface RecordChange {
  video: Video
  /** The stored record is still under the `id` of this video, whose download `video` has taken over. */
  replaced?: Video
  reloadImages: boolean
}

/**
 * `known` are the state's videos, `listed` the platform's answer. An `id` names an order, a `videoId` a film, which
 * several orders can share. A video on this machine stays, whether it is listed or not, and takes only its category,
 * its parent and its images' addresses from the platform; any other is replaced by the listed one. An order that can't
 * take over a lent film is listed beside it. The given videos are changed. `isUnderWay` tells whether something is
 * being done with the download of the video with this `id`.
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
      // The stored licence ends with the last rental: the new rental gets one of its own.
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

/** Whether the video must keep its `id`, under which its download or the player still reports. */
function isBusy({ offline, playParameters }: Video): boolean {
  return underWay.has(offline.status) || playParameters.isPlaying
}

/** Whether the user has bought a film that he had only rented: its download must not end with the rental. */
function isBoughtSince(video: Video, entry: Video): boolean {
  return video.isPurchased && !entry.isPurchased
}

/** Takes over the platform's new values, and returns whether there were any. */
function take(
  listed: Video,
  entry: Video,
  fields: ('categoryId' | 'parentId' | 'coverUrl' | 'bannerUrl')[],
): boolean {
  const changed = fields.filter((field) => listed[field] && listed[field] !== entry[field])
  for (const field of changed) entry[field] = listed[field]!
  return changed.length > 0
}
