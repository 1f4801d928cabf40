import { createHash } from 'node:crypto'
import { films } from './films'

const digest = (text: string) => createHash('sha256').update(text).digest().subarray(0, 16)

/** 32 hex digits, the same for every fragment of a title. */
export const keyIdOf = (title: string) => digest(`key id of the sample film ${title}`).toString('hex')

/** The sample films are free to see: their keys only exercise the licences and may be computed by anybody. */
export const keyOf = (keyId: string) => digest(`key of the sample film ${keyId}`)

/** A key id whose first three groups are read as little-endian numbers, the way a GUID is stored. */
function swapGroups(id: string): string {
  const reversed = (from: number, to: number) => id.slice(from, to).match(/../g)!.reverse().join('')
  return reversed(0, 8) + reversed(8, 12) + reversed(12, 16) + id.slice(16)
}

const known = new Map(
  films
    .filter((film) => film.isProtected)
    .map((film) => keyIdOf(film.name))
    .flatMap((id) => [
      [id, id],
      [swapGroups(id), id],
    ]),
)

/** The id as the fragments have it, or null when no title has such a key. */
export const titleKeyId = (id: string): string | null => known.get(id) ?? null
