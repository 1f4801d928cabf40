/*
 * Checks the search itself and the suggestions made while typing on the same three films. They
 * treat accents differently, which the cases bring out.
 */
import { expect, test } from 'vitest'
import { Video } from '@/renderer/model/contents/Video'
import { filterResults, searchable, searchContents, suggestionsOf } from './search-rules'

const films = [
  Object.assign(new Video('1', 'Été à Port-Sélune'), {
    superGenres: ['Comédie'],
    actors: [{ firstName: 'Zoé', lastName: 'Larmor', character: 'Le gardien' }],
  }),
  new Video('2', 'Le gardien'),
  new Video('3', 'Zoé et Port-Marin'),
]

test('a search looks for its text in titles, genres and names, as they are written', () => {
  const titles = films.map(searchable)
  // Only spaces at the end are cut: " gardien" matches within "Le gardien", but two leading spaces
  // match nothing. "comédielarmor" would span two tags, and "comedie" fails because genres keep
  // their accents.
  const cases: [text: string, found: string][] = [
    ['', '123'],
    ['ETE A PORT', '1'],
    ['été', '1'],
    ['larmor zoé', '1'],
    ['LE GARDIEN  ', '12'],
    [' gardien', '12'],
    ['  gardien', ''],
    ['comedie', ''],
    ['comédielarmor', ''],
  ]
  const found = (text: string) => searchContents(titles, text).map(({ id }) => id)
  expect(cases.map(([text]) => [text, found(text).join('')])).toEqual(cases)
})

test('suggestions come in alphabetical order, whatever the accents', () => {
  // Sorting by character code would put "Été" after "Zoé".
  expect(filterResults(suggestionsOf(films), 'PÔRT')).toEqual(['Été à Port-Sélune', 'Zoé et Port-Marin'])
})
