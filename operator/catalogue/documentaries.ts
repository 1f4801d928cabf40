/*
 * Lists the documentaries of the catalogue as plain records, without any logic. The category K4
 * takes the array as it is, so a record added here belongs to that category at once. A customer
 * still sees it only if he has a running order for its article and it is not withdrawn. The
 * library filters the list but never sorts it, so the order here is the order on his shelf.
 */
import type { Film } from './works'

/**
 * `number` tells the films apart and must not be used twice; for films in packs and seasons it
 * also becomes the end of the ticket id. `superGenres` may be missing, as in number 44, so whoever
 * reads it must allow for that. `cast` maps a name to the part, here the narration or the person
 * as themselves. `picture` names a motif and then a palette, and the second must be a key of
 * `colours`. The texts use the curly apostrophe, which can stand in a single-quoted string without
 * an escape; a straight one would end the string.
 */
export const documentaries: readonly Film[] = [
  {
    number: 41,
    title: 'Sel, mémoire blanche',
    minutes: 92,
    genres: ['Documentaire'],
    superGenres: ['Nature', 'Société'],
    csa: 1,
    date: '2023-05-10',
    countries: ['FRA'],
    directors: ['Théodora Paludelle'],
    cast: { 'Hyacinthe Guérandot': 'Narration' },
    synopsis:
      'Une saison dans les marais, au ras de l’eau, avec trois générations de paludiers et un été qui ne vient pas.',
    summary:
      'Il faut du soleil, du vent et de la patience ; cette année, il ne reste que la patience. La caméra suit la famille Aubinais de mars à octobre, du premier coup de lousse au dernier tas de sel. On y apprend à lire le ciel, à marcher sur l’argile et à ne rien dire quand il pleut.',
    picture: ['dunes', 'ice'],
  },
  {
    number: 42,
    title: 'Quatre hivers au refuge d’Arvandine',
    minutes: 104,
    genres: ['Documentaire'],
    superGenres: ['Nature', 'Aventure'],
    csa: 1,
    date: '2022-01-19',
    countries: ['FRA', 'ITA'],
    directors: ['Lubin Chamoussey'],
    cast: { 'Perpétue Arvandin': 'Elle-même' },
    synopsis:
      'À 2 740 mètres, Perpétue Arvandin tient un refuge où, six mois par an, il ne passe personne. Ou presque.',
    summary:
      'Une gardienne, un poêle, quatre hivers. Lubin Chamoussey est monté pour une semaine et n’est redescendu qu’au quatrième printemps. Il a filmé les avalanches au loin, la radio du soir, une hermine pensionnaire et un alpiniste qui avait oublié quel jour on était. Le silence y est un personnage à part entière.',
    picture: ['mountain', 'dusk'],
  },
  {
    number: 43,
    title: 'Quarante ruches en ville',
    minutes: 58,
    genres: ['Documentaire'],
    superGenres: ['Nature', 'Société'],
    csa: 1,
    date: '2024-04-24',
    countries: ['FRA'],
    directors: ['Rokhaya Ndiambour'],
    cast: { 'Rokhaya Ndiambour': 'Narration' },
    synopsis:
      'Sur les toits d’une tour de bureaux, un agent de sécurité élève quarante ruches. Les cadres du douzième ont peur, puis faim.',
    summary:
      'Le miel a goût de tilleul, de balcon et d’un peu de périphérique. Pendant un an, la réalisatrice suit Désiré, agent de nuit et apiculteur de jour, qui apprend aux occupants d’une tour à vivre au-dessus de deux millions de voisines. Un film court et piquant.',
    picture: ['shapes', 'citrus'],
  },
  {
    number: 44,
    title: 'Aiguilleurs de nuit',
    minutes: 83,
    genres: ['Documentaire'],
    csa: 1,
    date: '2021-03-03',
    countries: ['FRA'],
    directors: ['Séverin Voiemont'],
    cast: { 'Colette Traversine': 'Elle-même', 'Aurélien Ballastre': 'Lui-même' },
    synopsis:
      'De 22 heures à 6 heures, ils décident où vont les trains. Portrait d’un poste d’aiguillage qui fermera au printemps.',
    summary:
      'Cent quarante leviers, deux thermos et une règle : ne jamais se fier à sa mémoire. Au poste 3, Colette forme Aurélien à un métier qui n’existera plus dans cinq mois. Entre deux convois de céréales, ils parlent de leurs enfants, de la brume et de ce que l’on transmet quand il n’y a plus rien à transmettre.',
    picture: ['train', 'noir'],
  },
  {
    number: 45,
    title: 'Profondeur moins mille',
    minutes: 88,
    genres: ['Documentaire'],
    superGenres: ['Nature', 'Science'],
    csa: 1,
    date: '2025-06-04',
    countries: ['FRA', 'NOR'],
    directors: ['Astrid Fjellanger'],
    cast: { 'Côme Abyssard': 'Narration' },
    synopsis:
      'Un robot grand comme une valise descend là où la lumière ne va pas. Ce qu’il rapporte tient du feu d’artifice.',
    summary:
      'À mille mètres, tout brille pour manger ou pour ne pas l’être. L’équipe de la « Pérégrine » a mis trois ans à fabriquer une caméra assez lente pour voir ces éclats sans les éblouir. Méduses en guirlande, calmars de verre, et un bruit régulier que personne à bord ne sait expliquer.',
    picture: ['wave', 'noir'],
  },
]
