/** Joins the stored records, when they are read, with the videos that the state already holds. */
import { DigitalCopyBackupStatus } from '@/constants'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { Pack } from '@/renderer/model/contents/Pack'
import type { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import type { Video } from '@/renderer/model/contents/Video'
import { firstBy } from '@/renderer/utils/first-by'

/** The household's own videos, then other households' digital copies of films that it lacks. */
export function withCopies(own: Video[], copies: Video[]): Video[] {
  const videos = [...own]
  const known = new Set(own.flatMap(({ id, videoId }) => [id, videoId]))
  for (const copy of copies) {
    if (known.has(copy.id) || (copy.videoId && known.has(copy.videoId))) continue
    videos.push(copy)
    known.add(copy.id).add(copy.videoId)
  }
  return videos
}

interface Collections {
  seasons: Season[]
  series: Serie[]
  packs: Pack[]
}

/** The collections of these videos, with all seasons of their series. Other households have stored the rest. */
export function collectionsOf(videos: Video[], { seasons, series, packs }: Collections): Collections {
  const parents = new Set(videos.map(({ parentId }) => parentId))
  const isParent = ({ id }: Season | Pack) => parents.has(id)
  const shown = new Set(seasons.filter(isParent).map(({ parentId }) => parentId || undefined))
  return {
    seasons: seasons.filter((season) => isParent(season) || (season.parentId && shown.has(season.parentId))),
    series: series.filter(({ id }) => shown.has(id)),
    packs: packs.filter(isParent),
  }
}

/**
 * Households share the records of collections, so a collection's household and purchase are taken from its videos: from
 * the user's own before a lent one, and from a bought one before a rented one.
 */
export function takeOrders(videos: Video[], { seasons, series, packs }: Collections): void {
  const worth = ({ lent, isPurchased }: Video) => (lent ? 0 : 2) + (isPurchased ? 1 : 0)
  const ordered = [...videos].sort((a, b) => worth(b) - worth(a))
  const parents = new Map(seasons.map(({ id, parentId }) => [id, parentId]))
  const members = firstBy(ordered, ({ parentId = '' }) => parentId)
  const episodes = firstBy(ordered, ({ parentId = '' }) => parents.get(parentId) ?? '')
  for (const collection of [...seasons, ...series, ...packs]) {
    const video = (collection instanceof Serie ? episodes : members).get(collection.id)
    if (!video) continue
    collection.householdId = video.householdId
    collection.commercializationUsage = video.commercializationUsage
  }
}

/** Adds the titles that the platform listed last, which are shown until it answers again, and also if that fails. */
export function withListed(local: ContentStore, state: ContentStore): ContentStore {
  const contents = new ContentStore(
    joined(
      local.videos,
      state.videos.filter((video) => !video.isOffline && !video.lent),
    ),
    joined(state.seasons, local.seasons),
    joined(state.series, local.series),
    joined(state.packs, local.packs),
  )
  contents.categories = joined(state.categories, local.categories)
  return contents
}

function joined<Title extends { id: string }>(titles: Title[], others: Title[]): Title[] {
  const known = new Set(titles.map(({ id }) => id))
  return [...titles, ...others.filter(({ id }) => !known.has(id))]
}

/**
 * Downloads go on while their records are read: where both have a video, the state's is newer. `before` are the ids of
 * the offline videos when the reading began, `now` those videos as they are at its end.
 */
export function withoutStaleRecords(read: Video[], before: ReadonlySet<string>, now: Video[]): Video[] {
  const held = new Map(now.map((video) => [video.id, video]))
  const isRemoved = ({ id }: Video) => before.has(id) && !held.has(id)
  const videos = read.filter((video) => !isRemoved(video)).map((video) => held.get(video.id) ?? video)
  const known = new Set(read.map(({ id }) => id))
  return [...videos, ...now.filter(({ id }) => !before.has(id) && !known.has(id))]
}

/**
 * Whether the user can ask for the video's backup again, because it has failed or nothing continues it. A conversion
 * ends with the application, so that one named by a record has been interrupted.
 */
export function hasLostBackup(
  { offline, isDownloaded, isDownloading }: Video,
  isFromRecord: boolean,
): boolean {
  if (offline.backupStatus === DigitalCopyBackupStatus.Turning) {
    return isFromRecord ? !isDownloading : !isDownloaded
  }
  return offline.backupStatus === DigitalCopyBackupStatus.Error && !isFromRecord
}
