/*
 * Checks the texts that name what plays and tell how it was made: titles, episodes, channels, the
 * production line, credits and the summary. Most cases are tables of an input and the exact French
 * text expected. The functions under test take plain data and return text, so no player is needed,
 * and the cases dwell on missing, empty and zero values, which must leave no stray separators.
 */
import { describe, expect, test } from 'vitest'
import type { ContentData, InfoDisplay } from '../../types'
import { countryName } from './country-name'
import { credits, productionLine, summaryOf } from './details'
import { episodeOf, liveTitleOf, titleOf } from './titles'

const season = { serieTitle: 'Marée haute', number: 2 }

// A number already in the title is not written twice, an episode number of 0 counts as none, and a
// season's number is filled up to two digits, so 2 becomes "02" while 10 stays.
test.each<[content: ContentData | null, title: string, episode: string]>([
  [{ title: 'Le retour' }, 'Le retour', ''],
  [{ title: 'Le retour', season, episodeNumber: 3 }, 'Marée haute - S02', '03. Le retour'],
  [{ title: '03.Le retour', season, episodeNumber: 3 }, 'Marée haute - S02', '03.Le retour'],
  [
    { title: 'Le retour', season: { ...season, number: 10 }, episodeNumber: 0 },
    'Marée haute - S10',
    'Le retour',
  ],
  [{}, '', ''],
  [null, '', ''],
])('%j is called "%s", its episode "%s"', (content, title, episode) => {
  expect([titleOf(content), episodeOf(content)]).toEqual([title, episode])
})

// The dash needs a channel name before it: with a number only, the programme follows the dot.
test.each([
  [{ zappingNumber: 5, name: 'Alpha' }, 'Journal', '5. Alpha - Journal'],
  [{ zappingNumber: 5, name: 'Alpha' }, undefined, '5. Alpha'],
  [{ zappingNumber: 5 }, 'Journal', '5. Journal'],
  [{ name: 'Alpha' }, 'Journal', 'Alpha - Journal'],
  [{}, undefined, ''],
])('channel %j with %s is "%s"', (channel, title, expected) => {
  expect(liveTitleOf({ id: 'a', ...channel }, title ? { title } : null)).toBe(expected)
})

// The first row loses its third genre and second country. Codes of countries may be in small
// letters, and one that is not known, such as XYZ, shows as it came.
test.each<[content: ContentData, line: string]>([
  [
    {
      genre: ['Drame', 'Policier', 'Noir'],
      productionDate: '1994',
      productionCountries: ['HKG', 'FRA'],
      duration: 5430,
    },
    'Drame, Policier, 1994, Hong Kong, 1h30mn',
  ],
  [
    { genre: [], productionDate: '2019-04-30', productionCountries: ['fra'], duration: 3900 },
    '2019, France, 1h05mn',
  ],
  [{ genre: 'Drame', productionCountries: ['XYZ'], duration: 59 }, 'Drame, XYZ, 0mn'],
  [{ duration: 0 }, ''],
])('%j was made: "%s"', (content, line) => {
  expect(productionLine(content)).toBe(line)
})

test('the name of a country begins with a capital letter', () => {
  // TWN is found in the table of territories and named by `Intl`; the other two come from
  // `brisol`.
  expect(['USA', 'GBR', 'TWN'].map(countryName)).toEqual(['États-Unis', 'Royaume-Uni', 'Taïwan'])
})

describe('credits', () => {
  // The empty person between two actors must leave no extra comma, and the producers, who have no
  // names at all, no line.
  const content: ContentData = {
    contributors: {
      actors: [{ firstName: 'Noé', lastName: 'Vaucresson' }, {}, { lastName: 'Irma' }],
      directors: [{ firstName: 'Maud', lastName: 'Estrelin' }],
      producers: [{}],
    },
  }
  // Without a display setting the order is that of `ContributorsType`: directors come first
  // although the content lists actors first.
  test.each<[display: InfoDisplay | null, lines: string[]]>([
    [null, ['Réalisateur : Maud Estrelin', 'Avec : Noé Vaucresson, Irma']],
    [{ contributorMaxPerson: { actors: 1 }, contributorOrder: ['actors'] }, ['Avec : Noé Vaucresson']],
    // A category without names counts, too.
    [{ contributorMaxCategory: 1, contributorOrder: ['producers', 'actors'] }, []],
  ])('%j shows %j', (display, lines) => {
    expect(credits(content, display).map(({ text }) => text)).toEqual(lines)
  })
})

// The preference alone is not enough: in the last case there is no short text, so the long one
// shows.
test('the short summary shows where the host prefers it and gives one', () => {
  const short = { displayShortSummary: true }
  expect([
    summaryOf({ summary: 'Long', shortSummary: 'Court' }, null),
    summaryOf({ summary: 'Long', shortSummary: 'Court' }, short),
    summaryOf({ summary: 'Long' }, short),
  ]).toEqual(['Long', 'Court', 'Long'])
})
