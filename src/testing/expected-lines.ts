import { expect, onTestFinished } from 'vitest'

/**
 * Keeps warnings and errors that a test provokes out of the log of the tests, by a part of their text; all others are
 * shown there. Called outside a test it holds for the whole file.
 */
export function expectLines(...expected: string[]): void {
  for (const level of ['warn', 'error'] as const) {
    const show = console[level]
    console[level] = (...values: unknown[]) => {
      if (!expected.some((text) => values.join(' ').includes(text))) show(...values)
    }
    if (expect.getState().currentTestName) onTestFinished(() => void (console[level] = show))
  }
}
