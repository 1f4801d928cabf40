/*
 * Plays evenings of downloads on a fake clock and checks when Patience gives a title up and when
 * it holds on. A small model of a queue drives most tests: a title takes one of two places, makes
 * its requests, reports to Patience, and after a failure returns to the queue or is lost. The
 * later tests call Patience directly to pin down its pauses and who still waits.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Patience } from './Patience'

beforeEach(() => vi.useFakeTimers())

const SECOND = 1000
const MINUTE = 60 * SECOND
const REQUESTS = ['film', 'manifest', 'licence']

interface Evening {
  /** Whether a request of a title fails at this time. */
  fails(time: number, title: number, request: number): boolean
  titles?: number
  filmLength?: number
  /** With `withheld` the films run already, and each request is for a part. */
  verdict?: 'passing' | 'failing' | 'doubtful' | 'withheld'
}

/** Two of the wished films are prepared or come at a time. Tells when which one was given up, and who has come. */
function spend({ fails, titles = 10, filmLength = MINUTE, verdict = 'passing' }: Evening, duration: number) {
  const patience = new Patience()
  const begin = Date.now()
  const time = () => Date.now() - begin
  const waiting = new Set(Array.from({ length: titles }, (_, title) => title))
  const preparing = new Set<number>()
  const givenUp: Record<number, number> = {}
  const here: number[] = []
  let places = 2
  const isRunning = verdict === 'withheld'
  // A request takes 200 ms, so a running film of one minute asks for 60000 / 200 = 300 parts.
  const requests = isRunning ? filmLength / 200 : REQUESTS.length

  const startNext = () => {
    // A failed title comes back at the end of the set; sorting lets the lowest number go first
    // again.
    for (const title of [...waiting].sort((a, b) => a - b)) {
      if (places === 0) return
      // A title in its pause takes no place, so those behind it move up.
      if (patience.isWaiting(`${title}`)) continue
      places--
      waiting.delete(title)
      preparing.add(title)
      patience.begin(`${title}`)
      ask(title, 0)
    }
  }
  const ask = (title: number, request: number) =>
    setTimeout(() => {
      // A higher step wipes out the weight of earlier failures, so a running film reports 0
      // whichever part it lacks.
      if (fails(time(), title, request)) return fail(title, isRunning ? 0 : request)
      const isLast = request + 1 === requests
      if (isRunning || isLast) patience.pass(`${title}`)
      if (!isLast) return ask(title, request + 1)
      preparing.delete(title)
      const end = () => {
        here.push(title)
        places++
        startNext()
      }
      setTimeout(end, isRunning ? 0 : filmLength)
    }, 200)
  const fail = (title: number, step: number) => {
    preparing.delete(title)
    places++
    // The failed title is in neither set by now, and with both empty it counts as alone. A
    // prepared film that is on its way has left both sets, too.
    const isAlone = [...waiting, ...preparing].every((other) => patience.isSuspect(`${other}`))
    const outcome = patience.fail(`${title}`, { verdict, isAlone, step }, startNext)
    if (outcome === 'given up') givenUp[title] = time()
    else waiting.add(title)
    startNext()
  }
  startNext()
  vi.advanceTimersByTime(duration)
  return { givenUp, here: here.length }
}

const within = (time: number, from: number, length: number) => time >= from && time < from + length

// With 'passing', a failure weighs nothing until another title gets through, so even an hour of
// silence adds 0 to a weight of 0.
test.each<[string, Evening]>([
  ['two bad seconds, four minutes apart', { fails: (time) => time % (4 * MINUTE) < SECOND }],
  [
    'a bad second, and an hour without an answer when the next turn comes',
    { fails: (time) => time < SECOND || within(time, 4 * MINUTE, 60 * MINUTE) },
  ],
  [
    'a bad second, and half an hour without an answer when only the last is left',
    { titles: 3, fails: (time) => time < SECOND || within(time, MINUTE, 30 * MINUTE) },
  ],
  [
    'an hour without an answer that began when the first film was on its way',
    { titles: 2, fails: (time, title) => title > 0 && time < 60 * MINUTE },
  ],
  [
    'a quarter of an hour in which their host withholds all parts',
    { verdict: 'withheld', fails: (time) => within(time, MINUTE / 2, 15 * MINUTE) },
  ],
])('%s: no wish is lost', (_, evening) => {
  expect(spend(evening, 120 * MINUTE)).toEqual({ givenUp: {}, here: evening.titles ?? 10 })
})

test('in an hour in which every third request fails, hardly any wish is lost', () => {
  // Seeds start at 1, because the sequence would stay at 0 for seed 0.
  const losses = Array.from({ length: 30 }, (_, seed) => {
    const random = sequence(seed + 1)
    return Object.keys(spend({ fails: () => random() < 1 / 3 }, 60 * MINUTE).givenUp).length
  })
  expect(losses.reduce((sum, lost) => sum + lost)).toBeLessThanOrEqual(1)
})

// The number is an upper limit in minutes. All by itself, a doubtful title fails after 0.2, 2.4,
// 6.6, 14.8, 31, 63.2, 127.4 and 247.6 seconds. The sixth failure brings enough weight, but only
// the eighth lies three minutes after the first.
test.each<[string, Partial<Evening>, number]>([
  ['among ten', {}, 7],
  ['among ten short ones', { filmLength: 2 * SECOND }, 6],
  ['all by itself, with an answer that makes no sense', { titles: 1, verdict: 'doubtful' }, 5],
  ['beside one other, when a service fails at it', { titles: 2, verdict: 'failing' }, 65],
  [
    'beside a long film, for a part that its host withholds, after ten minutes in which nobody got any',
    {
      titles: 2,
      filmLength: 60 * MINUTE,
      verdict: 'withheld',
      fails: (time, title) => title === 0 || time < 10 * MINUTE,
    },
    15,
  ],
])('a title that is broken for good is given up: %s', (_, evening, minutes) => {
  const { givenUp, here } = spend({ fails: (_time, title) => title === 0, ...evening }, 120 * MINUTE)
  expect(Object.keys(givenUp)).toEqual(['0'])
  expect(givenUp[0]).toBeLessThan(minutes * MINUTE)
  expect(here).toBe((evening.titles ?? 10) - 1)
})

test('films that each lack a part for good, with no other left to tell, are given up within half an hour', () => {
  // Each failure weighs 1/4 until the twelfth brings title 0 to 3, which makes it suspect. From
  // then on each title counts as alone and gains 1 a try, so both go at the fifteenth, after some
  // 18 minutes.
  const { givenUp } = spend({ titles: 2, verdict: 'withheld', fails: () => true }, 30 * MINUTE)
  expect(Object.keys(givenUp)).toEqual(['0', '1'])
})

test('a film whose folder is away, or whose host withholds a part, stands still for an hour, or for minutes', () => {
  const givenUpAfter = (verdict: 'failing' | 'withheld') => {
    const patience = new Patience()
    const begin = Date.now()
    let end = NaN
    const fail = () => {
      const outcome = patience.fail('a', { verdict, isAlone: true }, fail)
      if (outcome === 'given up') end = Date.now() - begin
    }
    fail()
    vi.advanceTimersByTime(120 * MINUTE)
    return Math.round(end / MINUTE)
  }
  // A withheld part weighs 1 each time and ends at the eighth failure, after 246 seconds. A
  // failing service adds 1/12 until the weight is 1, then a twelfth of the weight: 35 failures, or
  // 3486 seconds.
  expect([givenUpAfter('failing'), givenUpAfter('withheld')]).toEqual([58, 4])
})

const failure = { verdict: 'passing', isAlone: false } as const

/** Tells in which seconds a title tries that always fails. */
function failing(patience: Patience) {
  const begin = Date.now()
  const tries: number[] = []
  const fail = () => {
    tries.push((Date.now() - begin) / SECOND)
    patience.fail('a', failure, fail)
  }
  fail()
  return tries
}

test('pauses grow, but when another title gets through, the next try comes at once', () => {
  const patience = new Patience()
  const tries = failing(patience)
  vi.advanceTimersByTime(400 * SECOND)
  // The try of 'b' must begin after the last failure of 'a', at 366, or its success would tell
  // nothing. Without it 'a' would wait until 486.
  patience.begin('b')
  patience.pass('b')
  expect(tries).toEqual([0, 2, 6, 14, 30, 62, 126, 246, 366, 400])
})

test('nobody waits any longer once he has been forgotten, or has got through himself', () => {
  const patience = new Patience()
  const again = vi.fn()
  for (const id of ['a', 'b', 'c']) patience.fail(id, failure, again)
  patience.forget('a')
  expect([patience.isWaiting('a'), patience.isWaiting('b')]).toEqual([false, true])
  // No try of 'b' was begun, so its success doesn't wake 'c', which is left for `clear`.
  patience.pass('b')
  patience.clear()
  vi.advanceTimersByTime(500 * SECOND)
  expect(again).not.toHaveBeenCalled()
})

/** Numbers from 0 to 1, the same for the same seed. */
function sequence(seed: number) {
  // The product stays below 2 ** 53, so the remainder is exact.
  let state = seed
  return () => (state = (state * 48271) % 2147483647) / 2147483647
}
