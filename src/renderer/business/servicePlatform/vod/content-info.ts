import { toCsaLevel } from '@/constants'
import type { Content, Person } from '@/renderer/model/contents/Content'
import { addBaseUrl } from '@/renderer/utils/url'
import { numberOf, recordsOf, textOf, textsOf, type ArticleItem, type ImageFormat } from './platform-items'

/** What describes a title. Fields that the platform does not give are absent, so that a title keeps its own. */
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
  const info = {
    genres: texts(item.genres),
    superGenres: texts(item.superGenres),
    duration: numberOf(item.duration),
    csa: item.csa === undefined ? undefined : toCsaLevel(numberOf(item.csa)),
    productionDate: textOf(item.productionDate) || textOf(item.productionYear),
    productionCountries: texts(item.productionCountries),
    actors: persons(item.actors),
    directors: persons(item.directors),
    synopsis: textOf(item.synopsis),
    summary: textOf(item.longSummary) || textOf(item.synopsis),
    coverUrl: getImageUrl(item, 'COVER', imageBase),
    bannerUrl: getImageUrl(item, 'BANNER_1', imageBase),
  }
  return withoutGaps(info)
}

/** A plain loop, since it runs for thousands of titles at once. */
function withoutGaps(info: Record<string, unknown>): object {
  const known: Record<string, unknown> = {}
  for (const name of Object.keys(info)) {
    if (info[name] !== undefined && info[name] !== null) known[name] = info[name]
  }
  return known
}

function getImageUrl(item: ArticleItem, format: ImageFormat, imageBase?: string): string | undefined {
  const isWanted = (image: { format?: ImageFormat }) => image.format === format
  const image = recordsOf(item.images).find(isWanted) ?? recordsOf(item.covers).find(isWanted)
  const url = textOf(image?.url)
  return url ? addBaseUrl(url, imageBase) : undefined
}

function texts(list: string[] | undefined): string[] | undefined {
  return Array.isArray(list) ? unobserved(textsOf(list)) : undefined
}

function persons(list: Person[] | undefined): Person[] | undefined {
  const known = ({ firstName, lastName, character }: Person): Person => ({
    firstName: textOf(firstName),
    lastName: textOf(lastName),
    character: textOf(character),
  })
  return Array.isArray(list) ? unobserved(recordsOf(list).map(known)) : undefined
}

/** Frozen lists are not observed by Vue, which makes a search through thousands of titles quicker. */
function unobserved<Item>(list: Item[]): Item[] {
  return Object.freeze(list) as Item[]
}
