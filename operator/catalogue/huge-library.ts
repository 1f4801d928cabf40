/** A made-up library of any size, the same at every start: for measuring speed. */
import { motifs, palettes } from '../artwork'
import type { Category } from './categories'
import type { Film } from './works'

/** Film numbers from here on belong to it. */
const firstNumber = 10_001

const things = [
  'Le Phare',
  'La Lettre',
  'Le Jardin',
  'La Rivière',
  'Le Manège',
  'L’Escalier',
  'La Fenêtre',
  'Le Bal',
]
const owners = [
  'des brumes',
  'du notaire',
  'de minuit',
  'des oubliés',
  'de Clémence',
  'du bout du quai',
  'sans retour',
]
const genres = ['Drame', 'Comédie', 'Suspense', 'Aventure', 'Documentaire', 'Animation']
const people = [
  'Maëlle Orvanche',
  'Firmin Tressignac',
  'Odile Marquefave',
  'Ambroise Valdecourt',
  'Noémie Brancelieu',
]

/**
 * Wraps round the list, so an index of any size fits. It must be a whole number from 0 up and the
 * list must not be empty, or the result is undefined in spite of the type.
 */
const pick = <T>(list: readonly T[], index: number): T => list[index % list.length]!

/**
 * Everything derives from the index alone, so the same place gives an equal film at each call,
 * though a new object. People are taken at index, index + 1 and index + 3: with five names these
 * differ, so the two cast keys never merge into one.
 */
function film(index: number): Film {
  const number = firstNumber + index
  // The owner moves on once all eight things have had a turn: index 9 gives « La Lettre du notaire
  // n° 10 ». The pairs repeat after 56 films, and the number keeps the titles apart.
  const title = `${pick(things, index)} ${pick(owners, Math.floor(index / things.length))} n° ${index + 1}`
  return {
    number,
    title,
    minutes: 60 + (index % 90),
    genres: [pick(genres, index)],
    superGenres: [pick(genres, index), pick(genres, index + 2)],
    csa: 1 + (index % 5),
    date: String(1960 + (index % 65)),
    countries: ['FRA'],
    directors: [pick(people, index)],
    cast: { [pick(people, index + 1)]: 'Le premier rôle', [pick(people, index + 3)]: 'Le second rôle' },
    synopsis: `${title} : une bobine retrouvée au grenier, dans une boîte sans étiquette.`,
    summary: `${title} a été retrouvé au grenier, dans une boîte sans étiquette. Personne ne se souvient de l’avoir tourné, mais tout le village s’y reconnaît.`,
    picture: [pick(motifs, index), pick(palettes, Math.floor(index / motifs.length))],
  }
}

let last: { size: string; categories: readonly Category[] } | undefined

export function hugeLibrary(size: { titles: number; categories: number }): readonly Category[] {
  const name = `${size.titles}/${size.categories}`
  // Just the latest size is kept. While it stays the same the same array comes back; two sizes
  // asked for in turn are built anew each time.
  if (last?.size !== name) {
    const films = Array.from({ length: size.titles }, (_, index) => film(index))
    // Films are dealt out in turn: of 10 titles on 3 shelves the first gets n° 1, 4, 7 and 10.
    // With more shelves than titles the last ones stay empty.
    const categories = Array.from({ length: size.categories }, (_, index) => ({
      id: `G${index + 1}`,
      title: `Étagère ${index + 1}`,
      films: films.filter((_film, place) => place % size.categories === index),
      packs: [],
      series: [],
    }))
    last = { size: name, categories }
  }
  return last.categories
}

/** A film of the library by its number, whatever the library's size. */
export function hugeLibraryFilm(number: number): Film | undefined {
  // There is no upper bound: 10 001 gives index 0, and a number beyond the size last built still
  // gives a film. NaN fails the comparison and gives undefined.
  return number >= firstNumber ? film(number - firstNumber) : undefined
}
