import { CsaLevel } from '@/constants'
import type { AnyContent } from '@/renderer/model/contents/ContentStore'

/** The filter "for all audiences"; all other filters are genres. */
export const ALL_AUDIENCES = 'csa'

/** The titles that pass the filters. Of several genres one is enough; a title without genres counts as having any. */
export function filterContents(contents: AnyContent[], activeFilters: readonly string[]): AnyContent[] {
  const forAll = activeFilters.includes(ALL_AUDIENCES)
  const genres = activeFilters.filter((name) => name !== ALL_AUDIENCES)
  return contents.filter(
    ({ csa, superGenres }) =>
      (!forAll || csa === CsaLevel.All) &&
      (!genres.length || !superGenres?.length || superGenres.some((genre) => genres.includes(genre))),
  )
}

/** The category's genres that at least one of the titles has. */
export function availableGenres(superGenres: readonly string[], contents: AnyContent[]): string[] {
  const present = new Set(contents.flatMap((content) => content.superGenres ?? []))
  return superGenres.filter((genre) => present.has(genre))
}
