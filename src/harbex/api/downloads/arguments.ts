/** Arguments come from a page: whatever does not fit counts as absent. */
import type { Representations } from '../messages'

/** A download's id. Anything else becomes the empty text, which every operation refuses. */
export function toId(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : ''
}

export function toText(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined
}

export function toFlag(value: unknown): boolean | undefined {
  return typeof value === 'boolean' ? value : undefined
}

export function toRepresentations(value: unknown): Representations {
  const given = (typeof value === 'object' && value !== null ? value : {}) as Record<string, unknown>
  const ids = (kind: string) =>
    [given[kind]].flat().filter((id) => typeof id === 'string' || typeof id === 'number')
  return { video: ids('video'), audio: ids('audio'), text: ids('text') }
}
