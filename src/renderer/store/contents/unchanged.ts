import { toRaw } from 'vue'
import { takingTurns } from '@/renderer/utils/turns'

/**
 * A refresh makes a new object for every title. Where nothing has changed, the earlier object stays, so that the
 * screens are only updated for the few titles that have changed.
 */
export async function keepUnchanged<Title extends { id: string }>(
  titles: readonly Title[],
  earlier: readonly Title[],
): Promise<Title[]> {
  const known = new Map(earlier.map((title) => [toRaw(title).id, title]))
  const turn = takingTurns()
  const kept: Title[] = []
  for (const title of titles) {
    await turn()
    const before = known.get(title.id)
    kept.push(before && isAlike(toRaw(before), title) ? before : title)
  }
  return kept
}

/** Compares plain values, lists and records, with all that they contain. */
function isAlike(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true
  if (!isObject(one) || !isObject(other)) return false
  const names = Object.keys(one)
  return (
    Object.getPrototypeOf(one) === Object.getPrototypeOf(other) &&
    names.length === Object.keys(other).length &&
    names.every((name) => isAlike(one[name], other[name]))
  )
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null
}
