/*
 * Builds one pack of two films from a common template. The template holds what the pack and its
 * films share, such as genres, age rating, countries, directors and cast; each film spreads it
 * first and then puts its own title, date, texts and picture over it. The pack spreads the same
 * template unchanged, so an edit there shows in all three unless a film overrides the field.
 */
import type { Film, Pack, Work } from './works'

/**
 * The date is the year alone, so the platform item of the pack gets a `productionYear` of 2024 and
 * no `productionDate`; the two films state full dates and get both.
 */
const corbeval: Work = {
  title: 'Corbeval, le diptyque',
  genres: ['Historique', 'Aventure'],
  superGenres: ['Aventure', 'Drame'],
  csa: 3,
  date: '2024',
  countries: ['FRA', 'CZE'],
  directors: ['Aldegonde Marsillane'],
  cast: {
    'Lancelin Brévaudan': 'Thibault de Corbeval',
    'Ysoline Carmontal': 'Aude',
    'Marcellin Outrevaux': 'Le sénéchal',
  },
  synopsis:
    'Les deux films de la fresque : une promesse faite à quinze ans, et ce qu’il en coûte de la tenir à quarante.',
  summary:
    'En 1348, deux enfants jurent de rebâtir un pont que la guerre a coupé. L’un devient soldat, l’autre charpentière. « La promesse » raconte le départ, « Le retour » la dernière pierre. Quatre heures d’aventure réunies, avec leurs neiges, leurs sièges et leurs chevaux têtus.',
  picture: ['keyhole', 'ember'],
}

/** The platform gives no duration for this one. */
const promise: Film = {
  ...corbeval,
  number: 16,
  title: 'Corbeval, la promesse',
  minutes: null,
  date: '2024-03-13',
  synopsis:
    'Aude sait tailler une poutre, Thibault sait tenir une parole. Entre eux, un pont coupé en deux par la guerre.',
  summary:
    'Le pont de Corbeval a sauté un soir de vendanges, avec la moitié du village de l’autre côté. Deux enfants se font une promesse par-dessus l’eau, et l’écho la leur renvoie. Dix ans plus tard, Thibault porte l’épée d’un seigneur qu’il méprise, et Aude dessine en secret des arches que nul ne sait bâtir.',
  picture: ['mountain', 'ember'],
}

/**
 * The overrides must stay below the spread, or the pack's title and texts would win. Number 17
 * becomes the article `A17` and has to be unique among all films, episodes included.
 */
const homecoming: Film = {
  ...corbeval,
  number: 17,
  title: 'Corbeval, le retour',
  minutes: 124,
  date: '2024-11-27',
  synopsis:
    'Vingt-cinq ans après, Thibault revient assiéger la vallée qu’il avait juré de réunir. Sur le chantier, quelqu’un l’attend.',
  summary:
    'Il revient avec trois mille hommes et un ordre : détruire le pont que toute la vallée achève enfin. Elle n’a que des charpentiers, de la corde et une mémoire intacte. Il manque une pierre à la clé de voûte, et chacun des deux sait où elle se trouve. Suite et fin d’une histoire commencée par-dessus une rivière.',
  picture: ['house', 'ember'],
}

/**
 * Number 1 gives the id `PK1`, under which the orders refer to the pack. Films and packs are
 * numbered apart, as their ids start differently.
 */
export const packs: readonly Pack[] = [{ ...corbeval, number: 1, films: [promise, homecoming] }]
