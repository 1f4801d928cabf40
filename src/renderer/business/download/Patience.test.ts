import { beforeEach, expect, test, vi } from 'vitest'
import { Patience } from './Patience'

beforeEach(() => vi.useFakeTimers())

/** Titles that fail whenever they try, until they are given up. */
function failing(patience: Patience, isSuspect = false) {
  const tries: string[] = []
  const start = Date.now()
  const fail = (id: string) => {
    const isGivenUp = !patience.wait(id, () => fail(id), isSuspect)
    tries.push(`${id} ${(Date.now() - start) / 1000}${isGivenUp ? ' given up' : ''}`)
  }
  return { tries, fail }
}

test('while nobody gets through, all wait, with ever longer pauses', () => {
  const { tries, fail } = failing(new Patience())
  fail('a')
  vi.advanceTimersByTime(500_000)
  expect(tries).toEqual(['a 0', 'a 2', 'a 6', 'a 14', 'a 30', 'a 62', 'a 126', 'a 246', 'a 366', 'a 486'])
})

test('as soon as one title gets through, the others try at once, and have minutes to follow', () => {
  const patience = new Patience()
  const { tries, fail } = failing(patience)
  fail('a')
  vi.advanceTimersByTime(200_000)
  tries.length = 0
  patience.hasPassed('b')
  patience.hasPassed('c')
  expect(tries).toEqual(['a 200'])
  vi.advanceTimersByTime(500_000)
  expect(tries).toEqual(['a 200', 'a 320', 'a 440 given up'])
})

test('a title that fails alone, and for a reason of its own, is given up, too', () => {
  const { tries, fail } = failing(new Patience(60_000), true)
  fail('a')
  vi.advanceTimersByTime(500_000)
  expect(tries.at(-1)).toBe('a 62 given up')
})

test('nobody waits any longer once he has been forgotten, or has got through himself', () => {
  const patience = new Patience()
  const again = vi.fn()
  for (const id of ['a', 'b', 'c']) patience.wait(id, again, false)
  patience.forget('a')
  expect([patience.isWaiting('a'), patience.isWaiting('b')]).toEqual([false, true])
  patience.clear()
  vi.advanceTimersByTime(500_000)
  expect(again).not.toHaveBeenCalled()
})
