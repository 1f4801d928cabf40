/** Joins the collections and categories stored on this machine with those that the platform lists. */
import type { Category } from '@/renderer/model/contents/Category'
import type { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { Pack } from '@/renderer/model/contents/Pack'
import type { Season } from '@/renderer/model/contents/Season'
import type { Serie } from '@/renderer/model/contents/Serie'
import type { Video } from '@/renderer/model/contents/Video'
import { firstBy } from '@/renderer/utils/first-by'

/**
 * Takes the platform's collections, with the images and texts of the known ones, since its lists have no texts. Of two
 * with the same `id` the later counts: a season can come first empty with its series, then with its episodes.
 * `refreshed` are those that were known before.
 */
export function mergeCollections<Kind extends Season | Serie | Pack>(
  known: Kind[],
  listed: Kind[],
): { collections: Kind[]; refreshed: Kind[] } {
  const latest = new Map(listed.map((collection) => [collection.id, collection]))
  const refreshed = new Set<Kind>()
  for (const { id, coverData, bannerData, synopsis, summary } of known) {
    const collection = latest.get(id)
    if (!collection) continue
    Object.assign(collection, { coverData, bannerData })
    if (!collection.hasDetailedInfo) Object.assign(collection, { synopsis, summary })
    refreshed.add(collection)
  }
  const others = known.filter(({ id }) => !latest.has(id))
  return { collections: [...others, ...latest.values()], refreshed: [...refreshed] }
}

/** The platform's categories, then the stored ones without which a downloaded video would be shown nowhere. */
export function mergeCategories(known: Category[], listed: Category[], downloaded: Video[]): Category[] {
  const listedIds = new Set(listed.map(({ id }) => id))
  const needed = new Set(downloaded.map(({ categoryId }) => categoryId))
  return [...listed, ...known.filter(({ id }) => needed.has(id) && !listedIds.has(id))]
}

/** Moves episodes into the category of their season, and returns those that were in another. */
export function joinSeasons(downloaded: Video[], seasons: Season[]): Video[] {
  const known = firstBy(seasons, idOf)
  return downloaded.filter((video) => {
    const categoryId = video.isEpisode ? known.get(video.parentId ?? '')?.categoryId : undefined
    if (!categoryId || categoryId === video.categoryId) return false
    video.categoryId = categoryId
    return true
  })
}

type Ids = ReadonlySet<string>

/**
 * What has to be stored so that the downloaded videos can be shown in their place without a network. A series brings its
 * ordered seasons with it.
 */
export function missingCollections(
  contents: Pick<ContentStore, 'seasons' | 'series' | 'packs'>,
  downloaded: Video[],
  stored: { seasons: Ids; series: Ids; packs: Ids },
): { series: Serie[]; seasons: Season[]; packs: Pack[] } {
  const allSeasons = firstBy(contents.seasons, idOf)
  const allSeries = firstBy(contents.series, idOf)
  const allPacks = firstBy(contents.packs, idOf)
  const missing = { series: new Set<Serie>(), seasons: new Set<Season>(), packs: new Set<Pack>() }
  for (const { isEpisode, parentId = '' } of downloaded) {
    const season = isEpisode ? allSeasons.get(parentId) : undefined
    const serie = season && allSeries.get(season.parentId ?? '')
    const pack = isEpisode ? undefined : allPacks.get(parentId)
    if (serie && !stored.series.has(serie.id)) missing.series.add(serie)
    else if (season && !stored.seasons.has(season.id)) missing.seasons.add(season)
    if (pack && !stored.packs.has(pack.id)) missing.packs.add(pack)
  }
  return { series: [...missing.series], seasons: [...missing.seasons], packs: [...missing.packs] }
}

function idOf({ id }: { id: string }): string {
  return id
}
