import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SplashScreen } from './SplashScreen'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the bar moves on by itself, follows the launch, and never moves back', () => {
  const fill = document.createElement('div')
  const splash = new SplashScreen(fill)

  splash.progress = 10
  vi.advanceTimersByTime(45 * 200)
  expect(fill.style.width).toBe('55%')

  splash.progress = 50
  vi.advanceTimersByTime(3 * 200)
  expect(fill.style.width, 'it waits until the counter has caught up').toBe('55%')
  vi.advanceTimersByTime(3 * 200)
  expect(fill.style.width).toBe('56%')

  splash.progress = 100
  vi.advanceTimersByTime(5 * 200)
  expect(fill.style.width).toBe('100%')
  expect(vi.getTimerCount(), 'nothing runs on').toBe(0)
})
