/** A season and a pack with made-up contents; all of them play the same film. */
import { CsaLevel, type Playlist, PlaylistType } from '..'
import { picture } from './pictures'

/**
 * Split at the commas, so no title here can contain one; the films below have such titles and are
 * therefore written as pairs. The order gives the episode numbers.
 */
const episodes =
  'Le barrage se vide,La voiture,Trois clés pour une maison,Le silo,Ce que savait le facteur,La messe du dimanche,Un été de trop,La lettre au préfet,Sous le préau,Les Morgast à table,L’eau revient,La dernière rive'.split(
    ',',
  )
/**
 * Title and motif of the cover; `as const` keeps each entry a pair.
 */
const films = [
  ['Corbeval, la promesse', 'mountain'],
  ['Corbeval, le retour', 'keyhole'],
  ['Le Bal des formes', 'shapes'],
  ['Trois trains pour Valmorel', 'train'],
  ['Les corsaires du lavoir', 'lighthouse'],
  ['Minuit, rue des Serrures', 'city'],
  ['La nuit des comètes', 'planet'],
  ['Petite Lune', 'moon'],
] as const

const stream = { url: '/media/shapes/manifest.mpd' }

/**
 * The entries vary so that different cases show: indexes 3 and 8, which are episodes 4 and 9, get
 * an age rating, the first two episodes start later than 0, and the banners alternate between two
 * motifs.
 */
export const season: Playlist = {
  type: PlaylistType.SEASON,
  title: 'Les Rives de Morgast - Saison 1',
  items: episodes.map((title, at) => ({
    content: {
      id: `episode-${at + 1}`,
      title,
      genre: 'Drame',
      duration: 52,
      csa: at % 5 === 3 ? CsaLevel.CSA12 : CsaLevel.ALL,
      episodeNumber: at + 1,
      season: { number: 1, serieTitle: 'Les Rives de Morgast' },
      covers: [{ format: 'BANNER_1', url: picture('banner', title, at % 2 ? 'wave' : 'house', at) }],
    },
    startTime: at === 0 ? 3120 : at === 1 ? 1400 : 0,
    stream,
  })),
}

/**
 * Unlike the season, its entries have neither start time, rating nor episode number. The index is
 * also the seed of the cover.
 */
export const pack: Playlist = {
  type: PlaylistType.PACK,
  title: 'Huit films pour l’hiver',
  items: films.map(([title, motif], at) => ({
    content: {
      id: `film-${at + 1}`,
      title,
      duration: 95,
      covers: [{ format: 'COVER', url: picture('cover', title, motif, at) }],
    },
    stream,
  })),
}
