/** What a load of the stored records makes of the videos that the state already holds. */
import { DigitalCopyBackupStatus } from '@/constants'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { Pack } from '@/renderer/model/contents/Pack'
import type { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import type { Video } from '@/renderer/model/contents/Video'
import { firstBy } from '@/renderer/utils/first-by'

/** The household's own, then the digital copies that others left for films which are not there yet. */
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

/** The collections to which these videos belong, with all seasons of their series; others have stored the rest. */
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
 * Households share the records of collections: whose one is, and how it was paid, its videos tell. Of several, one of the
 * user's own counts, and one that he has bought.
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

/** What the platform listed last stays until it answers anew, and in place of an answer that fails. */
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
 * Downloads go on while their records are read: of a video that is in both, what the state holds is newer. `before` are
 * the ids of the offline videos when the reading began, `now` those videos as they are at its end.
 */
export function withoutStaleRecords(read: Video[], before: ReadonlySet<string>, now: Video[]): Video[] {
  const held = new Map(now.map((video) => [video.id, video]))
  const isRemoved = ({ id }: Video) => before.has(id) && !held.has(id)
  const videos = read.filter((video) => !isRemoved(video)).map((video) => held.get(video.id) ?? video)
  const known = new Set(read.map(({ id }) => id))
  return [...videos, ...now.filter(({ id }) => !before.has(id) && !known.has(id))]
}

/**
 * The backup of a video can be asked for again: it failed, or nobody goes on with it. A conversion ends with the
 * application, so that one found in a record is none any more.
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
