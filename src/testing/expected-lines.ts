import { onTestFinished, vi } from 'vitest'

/**
 * Keeps warnings and errors that the test provokes out of the log of the tests, by a part of their text. All others are
 * shown there.
 */
export function expectLines(...expected: string[]): void {
  for (const level of ['warn', 'error'] as const) {
    const show = console[level]
    const spy = vi.spyOn(console, level).mockImplementation((...values: unknown[]) => {
      if (!expected.some((text) => String(values[0]).includes(text))) show(...values)
    })
    onTestFinished(() => spy.mockRestore())
  }
}
