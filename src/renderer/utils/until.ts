import { watch } from 'vue'

/** Resolves as soon as the condition, which reads reactive values, is true. */
export function until(condition: () => boolean): Promise<void> {
  if (condition()) return Promise.resolve()
  return new Promise((resolve) => watch(condition, () => resolve(), { once: true }))
}
