/*
 * Puts all names of both lists into a `Set`, which drops repeats, so a smaller size betrays a
 * shared name.
 */
import { expect, test } from 'vitest'
import { IPCEvents } from '@/ipcevents'
import { Events } from './events'

test('no two events, and no event and message of the main process, share a name', () => {
  const names = [...Object.values(Events), ...Object.values(IPCEvents)]
  expect(new Set(names).size).toBe(names.length)
})
