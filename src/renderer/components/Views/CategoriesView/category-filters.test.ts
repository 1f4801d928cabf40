/*
 * Runs a small set of films through the category filters and compares the ids that remain, in
 * order. The films combine two properties, audience level and genres, so that each filter can be
 * seen to drop some and keep others.
 */
import { expect, test } from 'vitest'
import { CsaLevel } from '@/constants'
import { Video } from '@/renderer/model/contents/Video'
import { ALL_AUDIENCES, availableGenres, filterContents } from './category-filters'

test('titles are for all audiences and of one of the genres; one without genres has any', () => {
  // Genres that are left out stay undefined, while "dark unknown" has an empty list; both count as
  // having no genres.
  const film = (id: string, csa: CsaLevel, superGenres?: string[]) =>
    Object.assign(new Video(id, id), { csa, superGenres })
  const films = [
    film('drama', CsaLevel.All, ['Drame']),
    film('dark drama', CsaLevel.Csa16, ['Drame', 'Policier']),
    film('comedy', CsaLevel.All, ['Comédie']),
    film('unknown', CsaLevel.All),
    film('dark unknown', CsaLevel.Csa12, []),
  ]
  const cases: [filters: string[], kept: string[]][] = [
    [[], ['drama', 'dark drama', 'comedy', 'unknown', 'dark unknown']],
    [[ALL_AUDIENCES], ['drama', 'comedy', 'unknown']],
    [['Policier'], ['dark drama', 'unknown', 'dark unknown']],
    [
      ['Comédie', 'Drame'],
      ['drama', 'dark drama', 'comedy', 'unknown', 'dark unknown'],
    ],
    [
      ['Drame', ALL_AUDIENCES],
      ['drama', 'unknown'],
    ],
  ]
  for (const [filters, kept] of cases) {
    expect(filterContents(films, filters).map(({ id }) => id)).toEqual(kept)
  }
  // No film has "Western", so it is dropped. The order is that of the first argument: the films
  // themselves would give "Drame" first.
  expect(availableGenres(['Policier', 'Western', 'Drame'], films)).toEqual(['Policier', 'Drame'])
})
