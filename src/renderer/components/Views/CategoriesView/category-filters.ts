import { CsaLevel } from '@/constants'
import type { AnyContent } from '@/renderer/model/contents/ContentStore'

/** Among the chosen filters it stands for "for all audiences"; the others are genres. */
export const ALL_AUDIENCES = 'csa'

/** Titles for all audiences and of one of the genres, as far as either is asked for. One without genres has any. */
export function filterContents(contents: AnyContent[], activeFilters: readonly string[]): AnyContent[] {
  const forAll = activeFilters.includes(ALL_AUDIENCES)
  const genres = activeFilters.filter((name) => name !== ALL_AUDIENCES)
  return contents.filter(
    ({ csa, superGenres }) =>
      (!forAll || csa === CsaLevel.All) &&
      (!genres.length || !superGenres?.length || superGenres.some((genre) => genres.includes(genre))),
  )
}

/** Those of the category that one of the titles has. */
export function availableGenres(superGenres: readonly string[], contents: AnyContent[]): string[] {
  const present = new Set(contents.flatMap((content) => content.superGenres ?? []))
  return superGenres.filter((genre) => present.has(genre))
}
