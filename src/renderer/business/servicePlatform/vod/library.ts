import { VideoType } from '@/constants'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { Category } from '@/renderer/model/contents/Category'
import type { Pack } from '@/renderer/model/contents/Pack'
import type { Season } from '@/renderer/model/contents/Season'
import type { Serie } from '@/renderer/model/contents/Serie'
import type { Video } from '@/renderer/model/contents/Video'
import { firstBy } from '@/renderer/utils/first-by'
import { isForThisTerminal, ofType, type CatalogueMapping, type CategoryContents } from './CatalogueMapping'
import type { ArticleItem } from './platform-items'

/**
 * Joins the contents of the user's categories with the list of all his articles, which alone has the films of packs and
 * the episodes. A film can appear twice, by itself and in a pack.
 */
export function assembleLibrary(
  mapping: CatalogueMapping,
  categories: Category[],
  contents: CategoryContents[],
  articles: ArticleItem[],
): ContentStore {
  const videos = contents.flatMap((category) => category.videos)
  const series = contents.flatMap((category) => category.series)
  const packs = contents.flatMap((category) => category.packs)

  const known = new Set(videos.map(({ id }) => id))
  const furtherFilms = ofType(articles, 'VIDEO').filter((item) => {
    const id = mapping.getInternalVideoId(item)
    return isForThisTerminal(item) && !known.has(id) && known.add(id)
  })
  const films = mapping.getVideos(furtherFilms)
  const inPacks = mapping.getPackages(ofType(articles, 'PACKAGE'))
  const ordered = mapping.getSeasons(ofType(articles, 'SEASON'))

  const furtherPacks = placePacks(inPacks, packs)
  placeSeasons(ordered, series)

  const store = new ContentStore(
    [...videos, ...films, ...inPacks.videos, ...ordered.episodes],
    ordered.seasons,
    series,
    [...packs, ...furtherPacks],
  )
  store.categories = categories
  return store
}

/** Adds the films to the categories' packs, and gives them the packs' category. Returns the packs without one. */
function placePacks({ packs, videos }: { packs: Pack[]; videos: Video[] }, categorised: Pack[]): Pack[] {
  const places = firstBy(categorised, ({ id }) => id)
  const films = firstBy(videos, ({ videoId }) => videoId)
  return packs.filter((pack) => {
    const place = places.get(pack.id)
    if (!place) return true
    for (const videoId of pack.videos) {
      place.addVideoId(videoId)
      const film = films.get(videoId)
      if (!film) continue
      film.parentId = place.id
      film.categoryId = place.categoryId
      film.videoType = VideoType.Movie
    }
    return false
  })
}

/** Puts the seasons and their episodes into the category of their series. */
function placeSeasons(
  { seasons, episodes }: { seasons: Season[]; episodes: Video[] },
  series: Serie[],
): void {
  const places = firstBy(series, ({ id }) => id)
  const videos = firstBy(episodes, ({ videoId }) => videoId)
  for (const season of seasons) {
    const serie = places.get(season.parentId ?? '')
    if (!serie) continue
    season.categoryId = serie.categoryId
    for (const videoId of season.videos) {
      const episode = videos.get(videoId)
      if (episode) Object.assign(episode, { categoryId: serie.categoryId, parentId: season.id })
    }
    if (!serie.seasons.includes(season.id)) serie.addSeasonId(season.id)
  }
}
