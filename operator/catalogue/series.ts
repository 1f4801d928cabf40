/*
 * Builds three series with their seasons and episodes from short tables of text. Each series has a
 * template that is used twice: spread into the series itself, and handed to `season`, which copies
 * it into every episode and replaces the title, duration and texts. Numbers are not written per
 * episode but computed from series, season and place in the table, so the order of the rows
 * decides the ids that orders, videos and posters go by.
 */
import type { Film, Season, Series, Work } from './works'

/**
 * Title and synopsis are both strings, so the compiler does not notice when they are swapped; the
 * order within a row has to be kept by hand. A null duration is passed on to the film and left out
 * of its platform item.
 */
type EpisodeText = readonly [title: string, minutes: number | null, synopsis: string]

/** A season whose episodes take everything but title, duration and text from their series. */
function season(
  of: Work,
  series: number,
  number: number,
  browsable: boolean,
  texts: readonly EpisodeText[],
): Season {
  // The place in the table counts: a row put in the middle renumbers those after it, and orders
  // that name episodes by their number in the season would then mean others. New rows belong at
  // the end.
  const episodes = texts.map(([title, minutes, synopsis], index): Film => {
    // The template comes first so that the episode's own values replace those of the series.
    // Genres, age rating, date, countries, people and picture stay as they are, and their lists
    // are shared, not copied.
    const seriesPart = { ...of, title, minutes, synopsis, summary: '' }
    // Series 2, season 1, third row: 200 + 10 + 2 + 1 = 213, hence `A213` and `V213`. A season has
    // room for ten episodes: season 1 ends at 220 and season 2 starts at 221, so an eleventh row
    // would take a number of the next season.
    return { ...seriesPart, number: series * 100 + number * 10 + index + 1 }
  })
  // The title is unique only within its series. It stands in for the series' title in the season's
  // platform item, and goes under that title as the tagline in the catalogue's index.
  return { number, title: `Saison ${number}`, browsable, episodes }
}

/**
 * The template has no number, as a `Work` knows none; series and episodes add theirs. Its one date
 * holds for all three seasons, so later seasons carry the date of the first.
 */
const morgast: Work = {
  title: 'Les Rives de Morgast',
  genres: ['Drame', 'Mystère'],
  superGenres: ['Drame', 'Suspense'],
  csa: 3,
  date: '2023-09-14',
  countries: ['FRA', 'BEL'],
  directors: ['Yann Kervadoual', 'Perrine Hautecloque'],
  cast: {
    'Gaëtane Morvilliers': 'Élise Morgast',
    'Ambroise Valdecourt': 'Henri',
    'Aïssatou Diakharé': 'Capitaine Sy',
  },
  synopsis:
    'Un lac de barrage se vide pour travaux. Au fond, le village noyé réapparaît, et avec lui une voiture qui n’aurait pas dû s’y trouver.',
  summary:
    'En 1971, on a noyé Morgast pour éclairer la ville. Un demi-siècle plus tard, le barrage se vide, les toits ressortent de l’eau et les anciens reviennent voir leur cuisine. Au milieu de la place, une voiture : elle est de 1994. La famille qui a donné son nom au lac a quatre mois, avant la remise en eau, pour choisir ce qu’elle veut savoir.',
  picture: ['wave', 'dusk'],
}

/**
 * Dates are compared as text: '2022-02-02' is longer than '2022' and so not below it, which keeps
 * this series and its episodes among the titles whose cover stands in the ordinary image list. A
 * date in 2021 would move them all.
 */
const lostProperty: Work = {
  title: 'Brigade des objets perdus',
  genres: ['Comédie policière'],
  superGenres: ['Comédie', 'Suspense'],
  csa: 1,
  date: '2022-02-02',
  countries: ['FRA'],
  directors: ['Honoré Bastelicane'],
  cast: {
    'Philippine Harcoulet': 'Brigadière Colombe',
    'Moussa Tiékoroba': 'Gardien Diop',
    'Lucien Barbazange': 'Le commissaire',
  },
  synopsis:
    'Deux policiers punis pour excès de zèle sont mutés aux objets trouvés. Ils décident d’enquêter sur chaque parapluie.',
  summary:
    'Au troisième sous-sol de la préfecture dorment onze mille parapluies, une jambe de bois et un violon sans étui. La brigadière Colombe y voit onze mille affaires non classées. Avec Diop, gardien de la paix allergique à la poussière, elle rend chaque objet en main propre, et tombe chaque fois sur une histoire que quelqu’un voulait perdre.',
  picture: ['keyhole', 'citrus'],
}

/**
 * The picture passes to all six episodes, so they share motif and palette on their artwork; of the
 * texts there, the title is what tells them apart.
 */
const boreal: Work = {
  title: 'Station Boréale',
  genres: ['Science-fiction'],
  superGenres: ['Science-fiction', 'Suspense'],
  csa: 3,
  date: '2024-01-11',
  countries: ['CAN', 'FRA', 'NOR'],
  directors: ['Isaure Lindenvoll'],
  cast: {
    'Yuna Takemishi': 'Sanna Lie',
    'Zacharie Aldembert': 'Marc-Antoine',
    'Ludmila Grosvenoir': 'Directrice Hagen',
  },
  synopsis:
    'Neuf chercheurs hivernent sur la banquise. Le dixième couvert est mis chaque soir, et chaque matin, l’assiette est vide.',
  summary:
    'La nuit polaire dure cent quatre jours. Au quinzième, l’équipe de la station Boréale constate qu’elle consomme dix rations pour neuf personnes. Au vingtième, les capteurs comptent dix respirations. Sanna Lie, venue étudier le sommeil, est la seule à tenir un journal, et la première à ne plus reconnaître son écriture.',
  picture: ['planet', 'ice'],
}

/**
 * The series number is written in two places that must agree: the `number` field makes the season
 * ids, such as `S11`, and the second argument of `season` makes the episode numbers, such as 111.
 * Season ids join both numbers without a separator, so they stay distinct while each number has
 * one digit. A season with `false` can no longer be ordered but keeps its episodes, and is still
 * listed among the seasons of its series.
 */
export const allSeries: readonly Series[] = [
  {
    ...morgast,
    number: 1,
    seasons: [
      season(morgast, 1, 1, true, [
        [
          'La place du marché',
          52,
          'L’eau baisse d’un mètre par jour. Élise revient voir la maison de sa grand-mère et trouve la porte fermée de l’intérieur.',
        ],
        [
          'Quatre portières',
          null,
          'La voiture est immatriculée au nom d’un homme que tout le monde dit avoir accompagné au train.',
        ],
        [
          'Le plan du géomètre',
          55,
          'Sur le plan de 1971, il manque une maison. Le capitaine Sy en retrouve les fondations, et une cave sèche.',
        ],
      ]),
      season(morgast, 1, 2, true, [
        [
          'La remise en eau',
          54,
          'Le barrage se referme dans neuf jours. Quelqu’un a déjà ouvert les vannes.',
        ],
        [
          'Henri ne dort plus',
          51,
          'Henri reconnaît enfin la montre. Il est le seul à savoir pourquoi elle retarde.',
        ],
      ]),
      season(morgast, 1, 3, false, [
        ['Après le lac', 58, 'Dix ans plus tard, la sécheresse rend Morgast à ses habitants.'],
      ]),
    ],
  },
  {
    ...lostProperty,
    number: 2,
    seasons: [
      season(lostProperty, 2, 1, true, [
        [
          'Le parapluie rouge',
          44,
          'Il a été oublié onze fois dans le même autobus. Colombe prend la ligne 38.',
        ],
        [
          'Une jambe en gare de Dijon',
          46,
          'On ne perd pas une jambe de bois par distraction. Diop mène l’interrogatoire debout.',
        ],
        ['Violon sans étui', 45, 'Le violon vaut une fortune, son propriétaire assure qu’il n’en joue pas.'],
      ]),
      season(lostProperty, 2, 2, true, [
        ['La clé de personne', 47, 'Une clé sans serrure, étiquetée par un collègue qui n’a jamais existé.'],
        ['Douze gants gauches', 45, 'Douze gants, douze inconnus et une patinoire fermée depuis l’hiver.'],
        [
          'L’inventaire',
          61,
          'Le troisième sous-sol va être vidé. La brigade a une nuit pour rendre onze mille objets.',
        ],
      ]),
    ],
  },
  {
    ...boreal,
    number: 3,
    seasons: [
      season(boreal, 3, 1, true, [
        [
          'Cent quatre nuits',
          49,
          'Le soleil se couche pour la dernière fois de l’année. On compte les rations, puis on recompte.',
        ],
        [
          'Dix respirations',
          48,
          'Les capteurs de sommeil ne se trompent jamais. C’est justement ce qui inquiète Sanna.',
        ],
        ['Le journal de bord', 50, 'Une page a été ajoutée. Elle raconte la soirée de demain.'],
        [
          'Aurore',
          57,
          'Une lumière verte éclaire la piste d’atterrissage, et la neige garde la trace de dix paires de bottes.',
        ],
      ]),
      season(boreal, 3, 2, true, [
        ['Relève', 51, 'L’avion de relève se pose avec neuf passagers. La station en attendait huit.'],
        [
          'Sous la glace',
          53,
          'Une carotte de glace vieille de trois mille ans contient une étiquette de la station.',
        ],
      ]),
    ],
  },
]
