/*
 * Checks how time left is rounded into text, then, on a fake clock, that computed texts follow it
 * through one shared timer.
 */
import { computed } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { countdown, timeLeft } from './countdown'

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR
const firstDay = 48 * HOUR

afterEach(() => void vi.useRealTimers())

test('a countdown is rounded up, in minutes, hours or days', () => {
  // Hours begin at 59 minutes, so 59.5 minutes give '1h'; days begin at `firstDay`, and one second
  // more gives '3j'.
  const cases: [left: number, text: string][] = [
    [0, '0m'],
    [30 * SECOND, '1m'],
    [58 * MINUTE + 10 * SECOND, '59m'],
    [59 * MINUTE + 30 * SECOND, '1h'],
    [47 * HOUR + 10 * MINUTE, '48h'],
    [48 * HOUR, '2j'],
    [48 * HOUR + SECOND, '3j'],
    [5 * DAY + 3 * HOUR, '6j'],
  ]
  expect(cases.map(([left]) => countdown(left, firstDay))).toEqual(cases.map(([, text]) => text))
})

test('one timer brings all countdowns up to date, and ends with the last of them', () => {
  vi.useFakeTimers()
  const texts = [90 * SECOND, HOUR + 30 * SECOND, 49 * HOUR, 30 * DAY, -DAY].map((left) => {
    const end = Date.now() + left
    return computed(() => countdown(timeLeft(end, firstDay), firstDay))
  })
  const read = () => texts.map((text) => text.value).join(' ')
  expect(read()).toBe('2m 2h 3j 30j 0m')
  expect(vi.getTimerCount()).toBe(1)

  // 90 seconds change text after 30, and the timer adds one: it fires at 31.
  vi.advanceTimersByTime(31 * SECOND)
  expect(read()).toBe('1m 1h 3j 30j 0m')
  vi.advanceTimersByTime(MINUTE + SECOND)
  expect(read()).toBe('0m 59m 3j 30j 0m')
  // Only computing a text sets the timer again, hence a read after each hour.
  for (let hour = 0; hour < 49; hour++, read()) vi.advanceTimersByTime(HOUR)
  expect(read()).toBe('0m 0m 0m 28j 0m')

  // Nothing is read after this last tick, so no timer follows.
  vi.advanceTimersByTime(DAY + SECOND)
  expect(vi.getTimerCount()).toBe(0)
})
