import { watch } from 'vue'

/** Resolves as soon as what is observed makes the condition true. */
export function until(condition: () => boolean): Promise<void> {
  if (condition()) return Promise.resolve()
  return new Promise((resolve) => watch(condition, () => resolve(), { once: true }))
}
