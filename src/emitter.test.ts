/*
 * Checks what callers of `Emitter` may rely on: the order of the calls, what a change of the
 * subscriptions does during an emission, and where errors go. The last test replaces the
 * process-wide error handlers for its duration, because the emitter hands failures to them instead
 * of to the caller of `emit`.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { Emitter } from './emitter'

type Table = { opened: [id: string]; closed: [] }

test('listeners are called in the order of their subscription, before the emit returns', () => {
  const emitter = new Emitter<Table>()
  const calls: string[] = []
  const first = (id: string) => calls.push(`first ${id}`)
  emitter.on('opened', first)
  emitter.on('opened', (id) => calls.push(`second ${id}`))
  emitter.on('opened', first)
  emitter.once('opened', (id) => calls.push(`once ${id}`))

  emitter.emit('opened', 'v1')
  expect(calls).toEqual(['first v1', 'second v1', 'first v1', 'once v1'])

  // Only the earlier of the two subscriptions of `first` goes, so "second" now comes before it.
  emitter.off('opened', first)
  // An equal-looking function is not the one subscribed, so this call removes nothing.
  emitter.off('opened', () => 'never subscribed')
  emitter.emit('opened', 'v2')
  expect(calls.slice(4)).toEqual(['second v2', 'first v2'])
})

test('changes during an emission hold from the next one on', () => {
  const emitter = new Emitter<Table>()
  const calls: string[] = []
  const leaving = () => calls.push('leaving')
  const late = () => calls.push('late')
  // `on` and `off` store a new array, while the running emission still walks the old one:
  // `leaving` is called once more and `late` must wait.
  emitter.on('closed', () => {
    emitter.off('closed', leaving)
    emitter.on('closed', late)
  })
  emitter.on('closed', leaving)

  emitter.emit('closed')
  expect(calls).toEqual(['leaving'])
  emitter.emit('closed')
  expect(calls).toEqual(['leaving', 'late'])
})

test('a listener that fails, at once or later, is reported and stops nobody', async () => {
  const reported = uncaughtErrors()
  const emitter = new Emitter<Table>()
  const reached = vi.fn()
  emitter.on('closed', () => {
    throw new Error('at once')
  })
  emitter.on('closed', () => Promise.reject(new Error('later')))
  emitter.on('closed', reached)

  emitter.emit('closed')
  expect(reached).toHaveBeenCalledOnce()
  await expect.poll(() => reported).toEqual(['at once', 'later'])
})

/** Takes them from the test runner, which would count each as a failed test. */
function uncaughtErrors(): string[] {
  const messages: string[] = []
  const note = (error: unknown) => void messages.push((error as Error).message)
  for (const event of ['uncaughtException', 'unhandledRejection']) {
    // Kept so that the runner's own handlers can be put back when the test ends.
    const runners = process.rawListeners(event) as ((...values: unknown[]) => void)[]
    process.removeAllListeners(event).on(event, note)
    onTestFinished(() => {
      process.removeAllListeners(event)
      for (const listener of runners) process.on(event, listener)
    })
  }
  return messages
}
