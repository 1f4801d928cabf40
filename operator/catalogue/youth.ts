/*
 * Holds six films for children as plain data, each written out in full without a shared template,
 * so an edit to one leaves the others as they are. The catalogue's other code derives the rest
 * from these fields: the number makes the article and video ids, the date decides where the cover
 * is listed, and the picture, directors and cast go into the artwork. All six have the lowest age
 * rating and a known duration.
 */
import type { Film } from './works'

/**
 * Numbers 31 to 36 are written by hand and must stay unique among all films: the index in
 * `find-work.ts` keeps one film per number, and a later one replaces an earlier one silently. The
 * full library of orders names each of them, `A31` to `A36`, so a changed number breaks that link.
 * Dates are compared as text with '2022': numbers 34 (2021) and 36 (2020) count as older titles
 * with their cover in a list of its own, while 33 (October 2022) does not. Number 34 alone lacks
 * 'Animation' among its broad genres.
 */
export const youthFilms: readonly Film[] = [
  {
    number: 31,
    title: 'Pimprelune et la montagne qui ronfle',
    minutes: 81,
    genres: ['Animation'],
    superGenres: ['Animation', 'Aventure'],
    csa: 1,
    date: '2024-12-11',
    countries: ['FRA', 'LUX'],
    directors: ['Blandine Oursival'],
    cast: { 'Capucine Aubrepierre': 'Pimprelune (voix)', 'Gustave Rondelier': 'La montagne (voix)' },
    synopsis:
      'La montagne ronfle si fort que plus personne ne dort. Pimprelune, sept ans et demi, part lui chanter une berceuse.',
    summary:
      'Au village de Haut-Perchoir, les bols tremblent et les chèvres ont des cernes. Les grands veulent boucher la grotte ; Pimprelune, elle, pense qu’on ronfle quand on fait de mauvais rêves. Armée d’un ukulélé à trois cordes et d’un bouquetin susceptible, elle grimpe jusqu’à l’oreille de la montagne. Une aventure douce et drôle, à partir de 4 ans.',
    picture: ['mountain', 'violet'],
  },
  {
    number: 32,
    title: 'Barnabulle, ballon sans ficelle',
    minutes: 68,
    genres: ['Animation'],
    superGenres: ['Animation'],
    csa: 1,
    date: '2023-04-05',
    countries: ['BEL', 'FRA'],
    directors: ['Joris Vandermolle'],
    cast: { 'Siméon Patachaud': 'Barnabulle (voix)', 'Élise Coquelicot-Roy': 'La pie (voix)' },
    synopsis: 'Barnabulle a le vertige. Pour un ballon, c’est un métier difficile.',
    summary:
      'Tous les ballons de la fête rêvent du ciel, sauf Barnabulle, qui préfère les trottoirs. Le jour où sa ficelle se dénoue, il monte malgré lui et rencontre une pie qui, elle, n’ose plus voler. À deux, ils ont juste assez de courage pour un. Des dessins à la craie, une musique de fanfare et pas une seule leçon de morale.',
    picture: ['balloon', 'citrus'],
  },
  {
    number: 33,
    title: 'La Forêt à l’endroit',
    minutes: 77,
    genres: ['Animation', 'Fantastique'],
    superGenres: ['Animation', 'Aventure'],
    csa: 1,
    date: '2022-10-19',
    countries: ['FRA'],
    directors: ['Mélusine Arbaudie'],
    cast: { 'Ninon Feuillantine': 'Lou (voix)', 'Hector Brindacier': 'Le blaireau (voix)' },
    synopsis:
      'Dans cette forêt, les racines sont en l’air et les étoiles poussent par terre. Lou doit tout remettre à l’endroit avant le goûter.',
    summary:
      'Lou a marché sur la tête une seconde de trop, et la forêt l’a imitée. Le blaireau vend des parapluies pour la pluie qui monte, les hiboux se lèvent tôt, et personne ne se souvient du bon sens. Sauf que, vue d’en bas, la forêt est peut-être plus jolie. Un conte à lire dans les deux sens.',
    picture: ['forest', 'pine'],
  },
  {
    number: 34,
    title: 'Les Corsaires du lavoir',
    minutes: 89,
    genres: ['Comédie', 'Jeunesse'],
    superGenres: ['Famille', 'Aventure'],
    csa: 1,
    date: '2021-07-07',
    countries: ['FRA'],
    directors: ['Armand Flibustel'],
    cast: {
      'Lilou Saint-Bernazat': 'Capitaine Margot',
      'Amine Zerkaoui': 'Sardine',
      'Odile Marquefave': 'La veuve Crochet',
    },
    synopsis:
      'Six enfants, une baignoire sabot et un lavoir abandonné. La flotte de la veuve Crochet n’a qu’à bien se tenir.',
    summary:
      'La mer est à quatre cents kilomètres, mais le lavoir des Trois-Fontaines fait très bien l’affaire. Quand la mairie veut le combler pour y garer des voitures, la capitaine Margot hisse une taie d’oreiller noire et déclare la guerre à l’été qui finit. Abordages, confiture et trahisons, pour toute la famille.',
    picture: ['wave', 'mint'],
  },
  {
    number: 35,
    title: 'Zéphyrin, renard facteur',
    minutes: 72,
    genres: ['Animation'],
    superGenres: ['Animation'],
    csa: 1,
    date: '2025-03-26',
    countries: ['FRA', 'CAN'],
    directors: ['Ombeline Tournepluie'],
    cast: { 'Tobie Renardeau': 'Zéphyrin (voix)', 'Marceline Grisemotte': 'La taupe (voix)' },
    synopsis:
      'Chez les poules, on n’ouvre pas à un renard, même en uniforme. Zéphyrin a pourtant une lettre urgente.',
    summary:
      'Premier renard de l’histoire des Postes, Zéphyrin a réussi l’examen, le vélo et l’épreuve des chiens. Reste le poulailler. La lettre est urgente, la porte est fermée et l’hiver arrive. Il faudra toute une tournée, et l’aide d’une taupe qui lit à l’envers, pour que l’on regarde enfin le facteur plutôt que le renard.',
    picture: ['road', 'ember'],
  },
  {
    number: 36,
    title: 'La Lune a perdu un bouton',
    minutes: 52,
    genres: ['Animation'],
    superGenres: ['Animation'],
    csa: 1,
    date: '2020-11-04',
    countries: ['FRA'],
    directors: ['Blandine Oursival'],
    cast: { 'Lucette Ambrelin': 'La Lune (voix)', 'Gustave Rondelier': 'Le tailleur (voix)' },
    synopsis:
      'Son manteau de nuit ne ferme plus et le jour s’enrhume. Un petit tailleur monte là-haut, fil et aiguille en poche.',
    summary:
      'Quand la Lune perd un bouton, la nuit bâille et un bout de jour dépasse. Les coqs n’y comprennent rien. Un tailleur minuscule, spécialiste des grandes tailles, entreprend la réparation la plus haute de sa carrière. Un moyen métrage en papier découpé, idéal pour le soir.',
    picture: ['moon', 'ice'],
  },
]
