import { setImmediate as others } from 'node:timers/promises'

/** Gives a long list part by part. Between two parts the process handles its other events. */
export async function* inParts<Item>(items: readonly Item[], size = 2000): AsyncGenerator<readonly Item[]> {
  for (let start = 0; start < items.length; start += size) {
    if (start > 0) await others()
    yield items.slice(start, start + size)
  }
}
