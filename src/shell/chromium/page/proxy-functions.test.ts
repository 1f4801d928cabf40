/*
 * Checks the proxy script functions against a fixed clock and a stubbed name lookup. Each row of
 * the table holds one expected answer and the calls that must all give it, so true and false cases
 * of related functions stand side by side. The test builds the functions anew for each row and
 * runs its calls in turn.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { proxyFunctions } from './proxy-functions'

afterEach(() => vi.useRealTimers())

/**
 * A union of tuples, one for each function: its name followed by its own parameters. A row with a
 * misspelt name or an argument of the wrong type therefore doesn't compile.
 */
type Functions = ReturnType<typeof proxyFunctions>
type Call = { [Name in keyof Functions]: [Name, ...Parameters<Functions[Name]>] }[keyof Functions]

/** On Friday, the first of January 2027, at 10:30 in the evening. */
test.each<[expected: unknown, ...calls: Call[]]>([
  [true, ['isPlainHostName', 'nas'], ['dnsDomainIs', 'vod.test', '.test'], ['isResolvable', 'vod.test']],
  [false, ['isPlainHostName', 'vod.test'], ['dnsDomainIs', 'vod.test', '.org'], ['isResolvable', 'no.test']],
  [true, ['localHostOrDomainIs', 'vod', 'vod.test'], ['localHostOrDomainIs', 'vod.test', 'vod.test']],
  [false, ['localHostOrDomainIs', 'vod.other', 'vod.test']],
  [true, ['shExpMatch', 'a.vod.test', '*.vod.t?st'], ['shExpMatch', 'a(b)', 'a(b)']],
  [false, ['shExpMatch', 'vodxtest', 'vod.test'], ['shExpMatch', 'vod.test.other', '*.test']],
  [
    true,
    ['isInNet', 'vod.test', '200.1.0.0', '255.255.0.0'],
    ['isInNet', '10.9.8.7', '10.0.0.0', '255.0.0.0'],
  ],
  [false, ['isInNet', 'vod.test', '200.2.0.0', '255.255.0.0'], ['isInNet', 'no.test', '0.0.0.0', '0.0.0.0']],
  [2, ['dnsDomainLevels', 'a.vod.test']],

  [true, ['weekdayRange', 'FRI'], ['weekdayRange', 'MON', 'FRI'], ['weekdayRange', 'THU', 'MON', 'GMT']],
  [false, ['weekdayRange', 'SAT'], ['weekdayRange', 'SAT', 'THU']],
  [
    true,
    ['dateRange', 1],
    ['dateRange', 'DEC', 'FEB'],
    ['dateRange', 2020, 2027],
    ['dateRange', 1, 'JAN', 5, 'MAR'],
  ],
  [true, ['dateRange', 'DEC', 2026, 'JAN', 2027], ['dateRange', 31, 'DEC', 2026, 1, 'JAN', 2027]],
  [false, ['dateRange', 2, 31], ['dateRange', 'FEB'], ['dateRange', 2, 'JAN', 2027, 1, 'JAN', 2028]],
  [
    true,
    ['timeRange', 22],
    ['timeRange', 20, 6],
    ['timeRange', 22, 30, 23, 0],
    ['timeRange', 22, 0, 0, 22, 30, 0],
  ],
  [false, ['timeRange', 23], ['timeRange', 9, 17], ['timeRange', 22, 31, 23, 0]],
])('%s is the answer of %j and its like', (expected, ...calls) => {
  // Month 0 is January, and the time is local, so the rows hold in any time zone. The row with
  // "GMT" does too: its range from THU to MON covers Friday and Saturday, whichever it is in UTC.
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 22, 30) })
  const functions = proxyFunctions((host) => (host === 'vod.test' ? '200.1.2.3' : null), '10.0.0.1')
  for (const [name, ...args] of calls) {
    const call = functions[name] as (...args: unknown[]) => unknown
    // The message names the call, since one row holds several.
    expect(call(...args), `${name}(${args.join()})`).toBe(expected)
  }
})
