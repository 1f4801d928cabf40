/*
 * Pins down what subscribers may rely on: the order of calls, the effect of subscribing or leaving
 * in the middle of an emission, and the isolation of failures. Each test of these uses its own
 * `Bus`, so no handlers leak between them. The last test compares the names of events and
 * messages.
 */
import { expect, test, vi } from 'vitest'
import { IPCEvents } from '@/ipcevents'
import { Events } from '@/renderer/events'
import { Bus } from './bus'

test('handlers are called in the order of their subscription, before the emit returns', () => {
  const bus = new Bus()
  const calls: string[] = []
  const first = (id: string) => calls.push(`first ${id}`)
  bus.$on(Events.PLAYER_DISPLAY, first)
  bus.$on(Events.PLAYER_DISPLAY, (id) => calls.push(`second ${id}`))
  // The same handler may subscribe twice and is then called twice.
  bus.$on(Events.PLAYER_DISPLAY, first)

  bus.$emit(Events.PLAYER_DISPLAY, 'v1')
  expect(calls).toEqual(['first v1', 'second v1', 'first v1'])

  // Takes away one subscription, the earliest: first, second, first becomes second, first.
  bus.$off(Events.PLAYER_DISPLAY, first)
  bus.$off(Events.PLAYER_DISPLAY, () => 'never subscribed')
  bus.$emit(Events.PLAYER_DISPLAY, 'v2')
  expect(calls.slice(3)).toEqual(['second v2', 'first v2'])
})

test('changes during an emission hold from the next one on', () => {
  const bus = new Bus()
  const calls: string[] = []
  const leaving = () => calls.push('leaving')
  const late = () => calls.push('late')
  // Runs before `leaving`, yet cannot keep it from being called in this emission, nor bring `late`
  // into it.
  bus.$on(Events.SIGNOUT, () => {
    bus.$off(Events.SIGNOUT, leaving)
    bus.$on(Events.SIGNOUT, late)
  })
  bus.$on(Events.SIGNOUT, leaving)

  bus.$emit(Events.SIGNOUT)
  expect(calls).toEqual(['leaving'])
  // The handler subscribes `late` once more during this emission, but only the subscription from
  // the first one counts, so it is called once.
  bus.$emit(Events.SIGNOUT)
  expect(calls).toEqual(['leaving', 'late'])
})

test('a handler that fails, at once or later, is reported and stops nobody', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const bus = new Bus()
  const reached = vi.fn()
  bus.$on(Events.PLAYER_CLOSE, () => {
    throw new Error('at once')
  })
  bus.$on(Events.PLAYER_CLOSE, () => Promise.reject(new Error('later')))
  bus.$on(Events.PLAYER_CLOSE, reached)

  bus.$emit(Events.PLAYER_CLOSE, { ticketExpired: 'v1' })
  expect(reached).toHaveBeenCalledWith({ ticketExpired: 'v1' })
  // The rejection is reported only after `$emit` has returned, hence the wait: one report for the
  // throw, one for the rejection.
  await vi.waitFor(() => expect(errors).toHaveBeenCalledTimes(2))
  errors.mockRestore()
})

// Messages of the main process travel on the bus under their own names, so an equal name would
// call the handlers of both.
test('no two events, and no event and message of the main process, share a name', () => {
  const names = [...Object.values(Events), ...Object.values(IPCEvents)]
  expect(new Set(names).size).toBe(names.length)
})
