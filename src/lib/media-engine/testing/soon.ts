import { vi } from 'vitest'

/** Repeats the check until it holds. The limit is for a busy machine. */
export const soon = <Found>(check: () => Found) => vi.waitFor(check, { timeout: 180_000, interval: 20 })
