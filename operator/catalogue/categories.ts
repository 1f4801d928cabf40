/** How the platform sorts its titles. A customer sees the categories in which he has something. */
import { documentaries } from './documentaries'
import { featureFilms } from './feature-films'
import { packs } from './packs'
import { allSeries } from './series'
import type { Film, Pack, Series } from './works'
import { youthFilms } from './youth'

export interface Category {
  id: string
  title: string
  films: readonly Film[]
  packs: readonly Pack[]
  series: readonly Series[]
}

/** In no category: the customer finds it in his list of articles alone. */
const uncategorised = 18
/** Sold in a pack and on its own. */
const soldAlone = 17

const films = [
  ...featureFilms,
  ...packs.flatMap((pack) => pack.films.filter((film) => film.number === soldAlone)),
]

export const categories: readonly Category[] = [
  {
    id: 'K1',
    title: 'Films',
    films: films.filter((film) => film.number !== uncategorised),
    packs,
    series: [],
  },
  { id: 'K2', title: 'Séries', films: [], packs: [], series: allSeries },
  { id: 'K3', title: 'Jeunesse', films: youthFilms, packs: [], series: [] },
  { id: 'K4', title: 'Documentaires', films: documentaries, packs: [], series: [] },
]

export const uncategorisedFilms = films.filter((film) => film.number === uncategorised)
