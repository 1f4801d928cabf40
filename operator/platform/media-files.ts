/** Which file holds a video today, and which sample title stands behind a file. */
import type { Motif } from '../artwork'
import { findFilm } from '../catalogue/find-work'
import type { Film } from '../catalogue/works'
import type { Memory } from '../memory'

export interface MediaFile {
  /** Folder in the manifest's address. */
  folder: string
  mediaId: string
  /** Served in the clear, without a licence. */
  clear: boolean
}

/** Sold without protection. */
const clearFilms = [36]
const clearSample = 'shapes'

/** The sample film that fits each kind of poster best. */
const samples: Readonly<Record<Motif, string>> = {
  lighthouse: 'lighthouse',
  wave: 'lighthouse',
  mountain: 'lighthouse',
  forest: 'lighthouse',
  dunes: 'lighthouse',
  balloon: 'lighthouse',
  planet: 'orbits',
  spiral: 'orbits',
  eye: 'orbits',
  shapes: 'orbits',
  keyhole: 'orbits',
  city: 'midnight',
  train: 'midnight',
  moon: 'midnight',
  road: 'midnight',
  house: 'midnight',
}

/** `A7` lies in the folder `file-1007` under the media id `M1007`; provided anew, both get the suffix `-2`. */
export function mediaFile(memory: Memory, film: Film): MediaFile {
  const { revision, title } = memory.data.files[film.number] ?? { revision: 1 }
  const name = `${1000 + film.number}${revision > 1 ? `-${revision}` : ''}`
  return {
    folder: `file-${name}`,
    mediaId: `M${name}`,
    clear: title !== undefined || clearFilms.includes(film.number),
  }
}

/** Number of the film in a folder's name or a media id. */
export function filmNumber(name: string): number | undefined {
  const [, number] = /^(?:file-|M)(\d+)(?:-\d+)?$/.exec(name) ?? []
  return number === undefined ? undefined : Number(number) - 1000
}

/** The sample title behind a folder. A folder of any other name is itself a sample title. */
export function titleInFolder(memory: Memory, folder: string): string {
  const film = findFilm(filmNumber(folder) ?? 0)
  if (!film) return folder
  const sample = clearFilms.includes(film.number) ? clearSample : samples[film.picture[0]]
  return memory.data.files[film.number]?.title ?? sample
}
