/*
 * Checks how a season's genres, year, countries and persons are shortened to a few words.
 */
import { expect, test } from 'vitest'
import { Season } from '@/renderer/model/contents/Season'
import { formatCountries, formatGenres, formatListPerson, formatYear } from './collection-texts'

test('a title is described in few words', () => {
  const season = Object.assign(new Season('S'), {
    genres: ['thriller'],
    productionCountries: ['FRA', 'xyz', 'BEL'],
    productionDate: '2024-01-11',
  })
  expect(formatGenres(season)).toBe('Thriller')
  // These now win over `genres`, and the third is cut, as 'BEL' is.
  season.superGenres = ['drame', 'comédie', 'policier']
  const texts = [formatGenres(season), formatYear(season), formatCountries(season)]
  expect(texts).toEqual(['Drame/Comédie', '2024', 'France/xyz'])
  // An empty list is still not nullish, so 'thriller' does not come back.
  season.superGenres = []
  expect(formatGenres(season)).toBe('')

  // Eight persons, of whom the last two are cut.
  const persons = [
    { firstName: 'Zoé', lastName: 'Larmor' },
    { lastName: 'Ulric' },
    ...Array(6).fill({ firstName: 'A' }),
  ]
  expect(formatListPerson(persons)).toBe('Zoé Larmor, Ulric, A, A, A, A')
})
