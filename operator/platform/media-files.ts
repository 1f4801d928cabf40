/** Which file holds a video today, and which sample title stands behind a file. */
import type { Film } from '../catalogue/works'
import { sampleTitles } from '../media'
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

/** The sample title behind a folder. Folders of any other name are sample titles themselves. */
export function titleInFolder(memory: Memory, folder: string): string {
  const number = filmNumber(folder)
  if (number === undefined) return folder
  const { title } = memory.data.files[number] ?? {}
  if (title) return title
  const candidates = sampleTitles.filter(({ keyId }) => (keyId === null) === clearFilms.includes(number))
  return candidates[number % candidates.length]?.name ?? ''
}
