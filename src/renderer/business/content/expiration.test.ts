/*
 * Checks the renewal decision for licences, the time left of a rental, and the timer that
 * announces an end. Each test runs on a fake clock that starts at day 1000 and moves only when
 * told to, so ends given in days compare exactly. `bought` builds the videos for the first two
 * tests; the last drives an `ExpirationChecker` through a movable `end`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CommercializationUsage } from '@/constants'
import { Video } from '@/renderer/model/contents/Video'
import { ExpirationChecker } from './ExpirationChecker'
import { renewableDays, rentalRemaining, renewalOf } from './renewal-rules'

const DAY = 86_400_000

beforeEach(() => void vi.useFakeTimers({ now: 1_000 * DAY }))
afterEach(() => void vi.useRealTimers())

/** `licence` and `ticket` end so many days from now; `NaN` is a licence without end. */
function bought({
  licence,
  ticket = 0,
  usage = CommercializationUsage.Sell as string,
}: Record<string, unknown>) {
  const video = Object.assign(new Video('v1'), { ticketId: 't1', commercializationUsage: usage })
  // Zero stays zero instead of becoming the present moment, and `NaN` stays `NaN` through the sum.
  const inDays = (days: unknown) => (days === 0 ? 0 : Date.now() + Number(days) * DAY)
  video.maxWatchingDate = inDays(ticket)
  video.offline.licenseExpirationDate = licence === undefined ? -1 : inDays(licence)
  return video as Video
}

test.each([
  ['ends soon', { licence: 30, ticket: 90 }, true, 'now'],
  ['ends later', { licence: 30.01, ticket: 90 }, true, 'none'],
  ['ends soon, without a connection', { licence: 10, ticket: 90 }, false, 'needsConnection'],
  ['ends with its ticket', { licence: 5, ticket: 5 }, true, 'none'],
  ['ends, though its ticket never does', { licence: 5 }, true, 'now'],
  ['never ends', { licence: NaN, ticket: 90 }, true, 'none'],
  ['is not known, of a ticket without an end', {}, true, 'none'],
  ['is of a rental', { licence: 1, ticket: 2, usage: CommercializationUsage.Rent }, true, 'none'],
])('a licence that %s', (_, fields, isConnected, renewal) => {
  // The rows sit on these limits: 30 days still renews and 30.01 does not.
  const config = { OFFLINE_RENEW_LICENSE_INFORMATION_DAYS: 10, RENEW_LICENSE_DAYS: 30 }
  expect(renewalOf(renewableDays(bought(fields)), isConnected, config)).toBe(renewal)
})

test('a rental whose end nobody knows has not ended', () => {
  const usage = CommercializationUsage.Rent
  expect(rentalRemaining(bought({ usage }))).toBeUndefined()
  expect(rentalRemaining(bought({ usage, ticket: 2 }))).toBe(2 * DAY)
  expect(rentalRemaining(bought({ usage, licence: 0, ticket: 2 }))).toBe(0)
})

test('an end beyond the longest timer is announced when it comes, also after it has moved', () => {
  let end = Date.now() + 40 * DAY
  const onEnd = vi.fn()
  const checker = new ExpirationChecker(() => Math.max(0, end - Date.now()), onEnd)
  checker.check()
  // The second call replaces the first timer, so the end is still announced once.
  checker.check()
  vi.advanceTimersByTime(39 * DAY)
  end += DAY
  // Day 40.5: the timer set for day 40 has fired, found a day left and started anew.
  vi.advanceTimersByTime(1.5 * DAY)
  expect(onEnd).not.toHaveBeenCalled()
  vi.advanceTimersByTime(DAY)
  expect(onEnd).toHaveBeenCalledOnce()

  end = Date.now() + 30 * DAY
  checker.check()
  end -= 20 * DAY
  // Needed because the running timer would fire only after about 25 days, not after the 10 now
  // left.
  checker.check()
  vi.advanceTimersByTime(11 * DAY)
  expect(onEnd).toHaveBeenCalledTimes(2)

  checker.check()
  // The end has passed, so a timer without delay is pending; cancelling it prevents a third
  // announcement.
  checker.cancel()
  vi.advanceTimersByTime(DAY)
  expect(onEnd).toHaveBeenCalledTimes(2)
})
