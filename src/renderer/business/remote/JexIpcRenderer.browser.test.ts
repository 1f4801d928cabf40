/*
 * Checks the bridge from the main process's channels to the window's bus. A fake shell keeps the
 * subscriptions in `listeners`, `receive` plays a message to those of its channel, and `emitted`
 * collects what the bus was given. Both are renewed before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { IPCEvents, mainToWindowChannels } from '@/ipcevents'
import { Events } from '@/renderer/events'
import { bus } from '@/renderer/utils/bus'
import { JexIpcRenderer } from './JexIpcRenderer'

let listeners: [channel: string, listener: (...args: unknown[]) => void][]
let emitted: unknown[][]

/** The main process sends a message. */
const receive = (channel: string, ...args: unknown[]) => {
  for (const [name, listener] of listeners) if (name === channel) listener(...args)
}

beforeEach(() => {
  listeners = []
  // This is the spy's own array, which grows with later calls, so it can be taken before anything
  // is sent.
  emitted = vi.spyOn(bus, '$emit').mock.calls
  const shell = {
    on: (...subscription: (typeof listeners)[number]) => listeners.push(subscription),
    removeAllListeners: (channel: string) => (listeners = listeners.filter(([name]) => name !== channel)),
  }
  // Without `configurable`, the second test could not define the property again.
  Object.defineProperty(window, 'shell', { value: shell, configurable: true })
})
afterEach(() => void vi.restoreAllMocks())

test('messages come onto the bus, the menu commands under the names that the screens know', () => {
  JexIpcRenderer.init()
  // This channel has no entry in the translation table, so its values pass unchanged, whereas
  // `APP_READY` wraps 1234 as `{ time: 1234 }`.
  receive(IPCEvents.UPDATE_PROGRESS, true, 42.5)
  receive(IPCEvents.APP_READY, 1234)
  receive(IPCEvents.QUIT_PLAYER)
  receive(IPCEvents.CONTENTS_FILTER_BY, { filter: 'rent' })
  expect(emitted).toEqual([
    [IPCEvents.UPDATE_PROGRESS, true, 42.5],
    [IPCEvents.APP_READY, { time: 1234 }],
    [Events.PLAYER_CLOSE],
    [Events.CONTENTS_FILTER_BY, { filter: 'rent' }],
  ])
})

test('a released bridge hears nothing, and a new one hears each message once', () => {
  JexIpcRenderer.init()
  JexIpcRenderer.release()
  for (const channel of mainToWindowChannels) receive(channel)
  expect(emitted).toEqual([])

  JexIpcRenderer.init()
  for (const channel of mainToWindowChannels) receive(channel)
  expect(emitted).toHaveLength(mainToWindowChannels.length)
  // Equal counts show that no two channels end up under one bus name.
  expect(new Set(emitted.map(([name]) => name)).size).toBe(mainToWindowChannels.length)
})
