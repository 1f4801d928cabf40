/** A live service with made-up channels, whose programmes began before the page was opened. */
import type { ChannelData, ContentData } from '..'
import { picture } from './pictures'

/**
 * The length is in minutes, and `more` holds whatever only some programmes have.
 */
type Programme = readonly [title: string, genre: string, minutes: number, motif: string, more?: ContentData]
const programmes: readonly Programme[] = [
  ['Le journal de treize heures', 'Information', 40, 'city'],
  ['Les phares du bout du monde', 'Documentaire', 52, 'lighthouse'],
  [
    'Le silo',
    'Drame',
    55,
    'wave',
    {
      season: { number: 2, serieTitle: 'Les Rives de Morgast' },
      episodeNumber: 4,
      csa: 3,
      audioDescription: true,
      hearingImpaired: true,
    },
  ],
  ['À table, les voisins', 'Magazine', 26, 'house'],
  ['La nuit des comètes', 'Science', 95, 'planet'],
  ['Trois trains pour Valmorel', 'Film', 118, 'train', { csa: 2 }],
  ['Petite Lune', 'Jeunesse', 12, 'moon'],
  ['Au-delà de la dernière dune, la route continue encore', 'Aventure', 90, 'dunes'],
  ['Le col du vent', 'Sport', 180, 'mountain'],
  ['Minuit, rue des Serrures', 'Suspense', 105, 'keyhole', { csa: 4 }],
  ['Sous la canopée', 'Nature', 50, 'forest'],
]
const names =
  'Alba Un,Canal du Lac,Terre et Mer,Rivage,Septentrion,Grand Angle,Pivoine,Télé Ardoise,Ciné Lampion,Boussole,Mistral,La Petite Ourse'.split(
    ',',
  )
/**
 * In seconds, and read once, so that all programmes are placed around the same moment.
 */
const now = Date.now() / 1000

function programme(at: number, start: number): ContentData {
  // `at` may run past the list and then starts over: with 11 programmes, 13 gives the one at 2.
  // The id keeps the full number.
  const [title, genre, minutes, motif, more] = programmes[at % programmes.length]!
  const covers = [{ format: 'RATIO_16_9', url: picture('banner', title, motif, at) }]
  return {
    id: `programme-${at}`,
    title,
    genre,
    duration: minutes * 60,
    diffusionDate: start,
    covers,
    ...more,
  }
}

/**
 * Draws the capitals and digits of a name: "Canal du Lac" gives CL, and "Alba Un 2" gives AU2,
 * which is set smaller to fit. The SVG has to be encoded, as the `#` of its colour would otherwise
 * cut the data URL short.
 */
function logo(name: string, hue: number): string {
  const letters = name.replace(/[^A-ZÀ-Ý0-9]/g, '')
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 60 60"><rect width="60" height="60" rx="12" fill="hsl(${hue} 55% 38%)"/><text x="30" y="40" font-family="sans-serif" font-size="${letters.length > 2 ? 22 : 28}" font-weight="700" fill="#fff" text-anchor="middle">${letters}</text></svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}

/** Their numbers have gaps, as those of a real service. */
export const channels: ChannelData[] = Array.from({ length: 48 }, (_, at) => {
  // The 12 names are used four times, with a number from the second round on: 13 becomes "Canal du
  // Lac 2".
  const round = Math.floor(at / names.length)
  const name = names[at % names.length]! + (round ? ` ${round + 1}` : '')
  const length = programmes[at % programmes.length]![2] * 60
  // Between no and nine tenths of the programme have passed, so none is over when the page opens.
  // For 3, 21 % 10 is 1: a tenth of 1560 seconds, so it began 156 seconds ago.
  const start = now - (length * ((at * 7) % 10)) / 10
  // Numbers run from 1 to 20, then go on at 100, 102, 104. The next programme starts exactly where
  // the current one ends.
  return {
    id: `channel-${at}`,
    name,
    zappingNumber: at < 20 ? at + 1 : 2 * at + 60,
    logos: { square: logo(name, at * 47) },
    hasAccess: at % 9 !== 7,
    // Some channels do not tell their programme.
    ...(at % 13 !== 12 && {
      currentProgram: programme(at, start),
      nextProgram: programme(at + 5, start + length),
    }),
  }
})
