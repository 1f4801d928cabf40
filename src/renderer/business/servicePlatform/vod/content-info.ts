import { toCsaLevel } from '@/constants'
import type { Content } from '@/renderer/model/contents/Content'
import { addBaseUrl } from '@/renderer/utils/url'
import { listOf, type ArticleItem, type ImageFormat } from './platform-items'

/** What describes a title. A field that the platform does not give is there without a value. */
export type ContentMetadata = {
  [
    Field in
      | 'genres'
      | 'superGenres'
      | 'duration'
      | 'csa'
      | 'productionDate'
      | 'productionCountries'
      | 'actors'
      | 'directors'
      | 'synopsis'
      | 'summary'
      | 'coverUrl'
      | 'bannerUrl'
  ]?: Content[Field]
}

/** `imageBase` is the address of the image proxy, which completes the paths. */
export function toContentInfo(item: ArticleItem | undefined, imageBase?: string): ContentMetadata {
  if (!item) return {}
  return {
    genres: item.genres,
    superGenres: item.superGenres,
    duration: item.duration,
    csa: toCsaLevel(item.csa),
    productionDate: item.productionDate || item.productionYear,
    productionCountries: item.productionCountries,
    actors: item.actors,
    directors: item.directors,
    synopsis: item.synopsis,
    summary: item.longSummary || item.synopsis,
    coverUrl: getImageUrl(item, 'COVER', imageBase),
    bannerUrl: getImageUrl(item, 'BANNER_1', imageBase),
  }
}

function getImageUrl(item: ArticleItem, format: ImageFormat, imageBase?: string): string | undefined {
  const isWanted = (image: { format?: ImageFormat }) => image.format === format
  const image = listOf(item.images).find(isWanted) ?? listOf(item.covers).find(isWanted)
  return image?.url ? addBaseUrl(image.url, imageBase) : undefined
}
