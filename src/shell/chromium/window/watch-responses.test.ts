import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PageSession } from './PageSession'
import { watchResponses } from './watch-responses'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const lost = () => Promise.reject(new Error('Inspected target navigated or closed'))

test.each([
  ['a page that stands still is reported', () => new Promise(() => undefined), [false]],
  ['a question lost with its document is asked anew', lost, []],
])('%s', async (_, firstAnswer, told) => {
  const send = vi.fn().mockResolvedValue({}).mockImplementationOnce(firstAnswer)
  const changes: boolean[] = []
  const stop = watchResponses({ devTools: { send } } as unknown as PageSession, (on) => changes.push(on))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(changes).toEqual(told)
  stop()
})
